/*
 * Holds the patterns for what is worn on the legs: trousers, shorts and a skirt. Each pattern
 * pairs a solid, mostly the trunk and the legs made a little thicker, with openings that cut it
 * off at waist and hem, a paint function and a weight function. The helpers in front shape long
 * legs where they meet the shoe. The solids, openings and paints are functions that run after
 * their maker has returned, so they hold copies of the colors and sizes that they use. Bottoms
 * gathers all of them and marks them as lying under other clothes.
 */
#include "tools/make-content/figure/Clothes.h"

#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Cloth.h"
#include "tools/make-content/figure/Tailor.h"

using engine::Color;
using namespace field;
using namespace cloth;

namespace {

/// Trouser legs that break over the shoe: pushed in above the instep, and out again where they lie on it.
float Broken(float legs, Vector3 p, float hem, float deep) {
    // The highest fold is centered at 0.062 above the hem, so up here nothing is left of it.
    if (p.y > 0.20F) return legs;
    auto fold = [&](float above) {
        // Each fold is a bell around its height above the hem; 0.012 away from there about a third
        // of it is left.
        float gap = (p.y - hem - above) / 0.012F;
        return std::exp(-gap * gap);
    };
    // Out, in, and out again more weakly. With a hem of 0.046 the cloth stands out at y = 0.060 by
    // about 0.98 * deep, since the neighbouring bell takes off a little, and is pushed in at 0.084
    // by about 0.97 * deep.
    float out = fold(0.014F) - fold(0.038F) + 0.7F * fold(0.062F);
    // Subtracting from a field thickens the solid. Only the front gets folds; behind z = -0.030
    // the leg hangs straight.
    legs -= deep * Smooth(-0.030F, 0.020F, p.z) * out;
    // They never melt into one.
    return std::max(legs, Left(p).x + 0.0046F);
}
/// Heels turn with the foot, and the cloth behind them doesn't: so much room they need below a narrow leg.
float HeelRoom(Vector3 p) {
    // Full from y = 0.062 down and from z = -0.025 back, and gone above 0.120 or in front of
    // 0.020. The caller subtracts it to widen the leg.
    return 0.0090F * Smooth(0.120F, 0.062F, p.y) * Smooth(0.020F, -0.025F, p.z);
}
/// Behind, it hangs lower than on the instep.
Field OverTheShoe(float front, float back) {
    return [=](Vector3 p) {
        // No tip hangs from the instep when the foot points down.
        const float ahead = 1.6F * std::max(p.z - 0.040F, 0.0F);
        // Cloth stays where this is above 0. With front at 0.044, the hem lies at 0.044 at z =
        // 0.040, and at 0.044 + 0.032 = 0.076 at z = 0.060.
        return p.y - glm::mix(back, front, Smooth(-0.045F, 0.025F, p.z)) - ahead;
    };
}

// Long legs, narrowing from thigh to ankle, with the cuff and the seams only painted on. The hem
// is cut at 0.094 and the cuff's color reaches up to 0.118.
Pattern Jeans() {
    const Color light{0.62F, 0.72F, 0.88F, 1};
    return {
        .name = "BTM_00",
        .solid =
            [](Vector3 p) {
                // Subtracting 0.0065 makes the trunk that much thicker all around, so that the
                // cloth clears the skin. The legs bring their own widths.
                return Join(TrunkAt(p) - 0.0065F, LegsCloth(p, 0.0530F, 0.0420F, 0.0382F), 0.014F);
            },
        .openings = {Below(0.585F), Above(0.094F)},
        .least = bottomLeast,
        .most = bottomMost,
        .paint =
            [=](Vector3 p, Vector3) {
                Vector3 l = Left(p);
                // Washed out along the front of the legs, with seams and a turned-up cuff.
                float worn = Smooth(0.036F, 0.0F, std::abs(l.x + 0.054F)) *
                             Smooth(0.0F, 0.04F, p.z) * Smooth(0.12F, 0.30F, p.y) *
                             Smooth(0.52F, 0.38F, p.y);
                Color denim = Mix({0.33F, 0.43F, 0.62F, 1}, {0.49F, 0.60F, 0.78F, 1}, 0.6F * worn);
                const Color thread{0.85F, 0.70F, 0.47F, 1};
                if (p.y > 0.49F && p.z > 0) {
                    // The pocket's seam is an arc of radius 0.034 around this point. It is
                    // measured on the mirrored point, so both sides get one.
                    float pocket = glm::length(engine::Vector2(l.x + 0.075F, p.y - 0.572F));
                    denim = Mix(denim, thread, 0.7F * Line(pocket - 0.034F, 0.0018F));
                    denim = Mix(denim, Dark(denim, 0.25F), Line(p.x, 0.0020F));
                }
                // The cuff is light, with a thin line of denim where it ends.
                return p.y < 0.118F ? Mix(light, denim, Line(p.y - 0.118F, 0.002F)) : denim;
            },
        .hemColor = light,
        .corners = 1400,
        .lining = 0.05F,
        .shows = 0.06F,
        .hasShortLegs = true,
        .hasArms = false,
        .weightsAt = TrouserWeights};
}

Pattern PleatedSkirt() {
    const Color navy{0.30F, 0.34F, 0.50F, 1};
    // The 22 folds return as the factor of turn in the paint below, which shades them. The two
    // must stay equal.
    const Skirt skirt{0.590F, 0.358F, 0.0690F, 0.1210F, 22, 0.0042F, 1.15F};
    return {.name = "BTM_01",
            .solid =
                [=](Vector3 p) {
                    // The waist follows the body, but only above y = 0.53; below, the second term
                    // is above 0 and leaves the skirt alone to hang free.
                    float waist = std::max(TrunkAt(p) - 0.0070F, 0.53F - p.y);
                    return Join(SkirtAt(p, skirt), waist, 0.008F);
                },
            .openings = {Below(0.583F), Above(0.363F)},
            .least = bottomLeast,
            .most = bottomMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    // Checked, with light lines.
                    float turn = std::atan2(p.x, p.z) * 22;
                    // SkirtAt waves its width by the same sine of the same angle, so below 0 is
                    // where the cloth goes in. Those valleys are darkened, and the shade fades out
                    // towards the waist, where the pleats are flat.
                    Color color = Dark(navy, 0.20F * Smooth(0.0F, -0.9F, std::sin(turn)) *
                                                 Smooth(0.56F, 0.45F, p.y));
                    const Color line{0.86F, 0.62F, 0.60F, 1};
                    color = Mix(color, line, 0.75F * Line(p.y - 0.391F, 0.005F));
                    color = Mix(color, line, 0.55F * Line(p.y - 0.403F, 0.0022F));
                    // The waistband is chosen last and covers pleats and lines alike.
                    return p.y > 0.566F ? Dark(navy, 0.12F) : color;
                },
            .hemColor = Dark(navy, 0.12F),
            .hem = 0.0016F,
            .corners = 2000,
            .lining = 1,
            .marks = {{"IS_skirt", {}}},
            .lowest = legsFree,
            .hasArms = false,
            .weightsAt = SkirtWeights};
}

// The legs widen from 0.0560 at the thigh towards 0.0600 at the knee, and the hem at 0.368 cuts
// them off on the way.
Pattern Shorts() {
    const Color sand{0.90F, 0.82F, 0.70F, 1};
    return {.name = "BTM_02",
            .solid =
                [](Vector3 p) {
                    return Join(TrunkAt(p) - 0.0075F, LegsCloth(p, 0.0560F, 0.0600F, 0.05F),
                                0.014F);
                },
            .openings = {Below(0.585F), Above(0.368F)},
            .least = bottomLeast,
            .most = bottomMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    Color color = sand;
                    Vector3 l = Left(p);
                    if (p.z > 0) {
                        // The crease runs down the middle of each leg's front, fades in below the
                        // waist, and is full from y = 0.52 down.
                        float crease = Line(l.x + 0.052F, 0.0018F) * Smooth(0.56F, 0.52F, p.y);
                        color = Mix(color, Dark(sand, 0.16F), crease);
                        if (p.y > 0.49F) color = Mix(color, Dark(sand, 0.25F), Line(p.x, 0.0020F));
                    }
                    // Two seams run all around, this one 0.022 above the hem and the next one
                    // 0.023 below the waist's edge.
                    color = Mix(color, Dark(sand, 0.18F), Line(p.y - 0.390F, 0.0018F));
                    return Mix(color, Dark(sand, 0.18F), Line(p.y - 0.562F, 0.0018F));
                },
            .hemColor = Dark(sand, 0.06F),
            .lining = 0.050F,
            .shows = 0.050F,
            .hasShortLegs = true,
            .hasArms = false,
            .weightsAt = TrouserWeights};
}

Pattern WideTrousers() {
    const Color black{0.27F, 0.27F, 0.31F, 1};
    return {.name = "BTM_03",
            .solid =
                [](Vector3 p) {
                    float legs = LegsCloth(p, 0.0535F, 0.0500F, 0.0580F);
                    // The folds are measured from 0.046, close to the front hem of 0.044 in the
                    // openings below. Move one and the other should follow, or the cloth breaks at
                    // the wrong height.
                    return Join(TrunkAt(p) - 0.0070F, Broken(legs, p, 0.046F, 0.0050F), 0.016F);
                },
            .openings = {Below(0.588F), OverTheShoe(0.044F, 0.030F)},
            .least = bottomLeast,
            .most = bottomMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    Vector3 l = Left(p);
                    Color color = black;
                    if (p.z > 0) {
                        // Both legs get their crease from the mirrored point, 0.054 off the
                        // middle.
                        float crease = Line(l.x + 0.054F, 0.0022F) * Smooth(0.55F, 0.50F, p.y);
                        color = Mix(color, {0.40F, 0.40F, 0.45F, 1}, crease);
                    }
                    return Mix(color, Dark(black, 0.3F), Line(p.y - 0.564F, 0.0022F));
                },
            .hemColor = black,
            .hem = 0.0018F,
            .corners = 1400,
            .lining = 0.06F,
            .shows = 0.07F,
            .hasShortLegs = true,
            .hasArms = false,
            .weightsAt = TrouserWeights};
}

/// What goes with the track jacket.
Pattern Joggers() {
    const Color green{0.13F, 0.42F, 0.38F, 1};
    return {.name = "BTM_04",
            .solid =
                [](Vector3 p) {
                    // The cuff is narrow, and lies so far in that boots hide it.
                    const float cuff = Smooth(0.118F, 0.103F, p.y);
                    // Moving the point outwards and forwards moves the cloth the other way,
                    // towards the middle and back. The sign is taken from p.x so that both legs
                    // move alike.
                    const Vector3 in(std::copysign(0.0040F * cuff, p.x), 0, 0.0058F * cuff);
                    // Adding to a field thins the solid: at a full cuff a leg of radius 0.0400
                    // shrinks to about 0.023.
                    float legs = LegsCloth(p + in, 0.0550F, 0.0470F, 0.0400F) + 0.0172F * cuff;
                    // The folds come after the seam, so they run on over hips and legs without a
                    // break.
                    return Join(TrunkAt(p) - 0.0075F, legs, 0.014F) + Folds(p, 0.0008F);
                },
            .openings = {Below(0.585F), Above(0.084F)},
            .least = bottomLeast,
            .most = bottomMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    Vector3 l = Left(p);
                    if (p.y < 0.100F || p.y > 0.568F) {
                        // The angle for the ribs is taken around the body at the waist, and around
                        // the leg's own middle at the cuff. Any height between the two bands would
                        // do to tell them apart.
                        float around = std::atan2(p.y > 0.3F ? p.x : l.x + 0.056F, p.z + 0.004F);
                        // The sine gives 70 ribs around the waist and 40 around each cuff, between
                        // plain white and 0.10 darker.
                        return Dark(white,
                                    0.05F + 0.05F * std::sin(around * (p.y > 0.3F ? 70 : 40)));
                    }
                    // A stripe down the outer sides, so broad that one sees it from afar. It ends where the leg turns in
                    // to the cuff.
                    bool isOuter = l.x < -0.058F && p.y > 0.114F;
                    return Mix(green, white, isOuter ? Line(p.z + 0.002F, 0.0125F) : 0);
                },
            .hemColor = white,
            .hem = 0.0009F,
            .corners = 1400,
            .hasArms = false,
            .weightsAt = TrouserWeights};
}
/// Pressed, with a turned-up end; what goes with the suit jacket.
Pattern SuitTrousers() {
    const Color navy{0.235F, 0.275F, 0.385F, 1};
    return {.name = "BTM_05",
            .solid =
                [](Vector3 p) {
                    // The room for the heel is subtracted, so it widens the leg behind, before
                    // Broken adds its folds in front.
                    float legs = LegsCloth(p, 0.0530F, 0.0430F, 0.0400F) - HeelRoom(p);
                    return Join(TrunkAt(p) - 0.0065F, Broken(legs, p, 0.058F, 0.0060F), 0.014F);
                },
            .openings = {Below(0.588F), OverTheShoe(0.056F, 0.044F)},
            .least = bottomLeast,
            .most = bottomMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    Vector3 l = Left(p);
                    // Two crossed sines make a fine weave that repeats about every 0.0033, as 2 *
                    // pi / 1900.
                    Color color = Dark(navy, 0.05F * std::sin(p.y * 1900) * std::sin(p.x * 1900));
                    float crease = Line(l.x + 0.054F, 0.0020F) * Smooth(0.55F, 0.50F, p.y);
                    // The crease catches light in front and lies in shade behind.
                    color =
                        Mix(color, p.z > 0 ? Mix(navy, white, 0.16F) : Dark(navy, 0.2F), crease);
                    // A leather belt.
                    if (p.y > 0.570F) color = {0.26F, 0.19F, 0.17F, 1};
                    // The buckle lies on the belt, so it must be painted after it.
                    if (p.y > 0.572F && p.z > 0 && std::abs(p.x) < 0.008F)
                        color = {0.84F, 0.76F, 0.58F, 1};
                    return color;
                },
            .hemColor = Dark(navy, 0.1F),
            .hem = 0.0018F,
            .corners = 1400,
            .lining = 0.05F,
            .shows = 0.06F,
            .hasShortLegs = true,
            .hasArms = false,
            .weightsAt = TrouserWeights};
}

}  // namespace

// The plain shorts carry the skirt's name, BTM_01, since they belong to it and are worn below it.
// The others stand alone.
std::vector<Pattern> Bottoms() {
    std::vector<Pattern> bottoms{
        Jeans(),       PleatedSkirt(), ShortsUnder("BTM_01", {0.17F, 0.19F, 0.29F, 1}),
        Shorts(),      WideTrousers(), Joggers(),
        SuitTrousers()};
    for (Pattern& each : bottoms) each.isUnder = true;
    return bottoms;
}
