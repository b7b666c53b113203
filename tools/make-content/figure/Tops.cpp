/*
 * Describes the tops as fields and paint functions, bundled into the Pattern that Sew() takes. A
 * function here shapes a solid around the trunk, mostly with sleeves, lists the openings that are
 * cut from it, and gives a colour for a point on the cloth. Shape, openings, paint and trims share
 * one set of coordinates: y is the height, the arms reach out along x, and the front has positive
 * z. A height or width that moves in one of them therefore has to move in the others too. Tops()
 * hands out all the patterns as one list.
 */
#include "tools/make-content/figure/Clothes.h"

#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Cloth.h"
#include "tools/make-content/figure/Tailor.h"

using engine::Color;
using namespace field;
using namespace cloth;

namespace {

Pattern Tee() {
    // Fields are below 0 inside the cloth. What is added to one draws the surface in, and what is
    // subtracted swells it, so folds need only a small offset.
    Field solid = [](Vector3 p) {
        return Sleeved(p, TrunkCloth(p, 0.0075F, 0.0200F), SleeveAt(p, 0.0315F, 0.0350F, 0.035F),
                       0.016F) +
               Folds(p, 0.0010F);
    };
    // Named fields have to stay in the order in which Pattern declares them, or this does not
    // compile. Those left out keep their defaults, here for example 1400 corners.
    return {.name = "TOP_00",
            .solid = solid,
            .openings = {Above(0.502F), Neck(0.047F, 0.742F), Below(0.82F), Sleeves(0.080F)},
            .least = topLeast,
            .most = topMost,
            .paint =
                [](Vector3 p, Vector3) {
                    // Stripes go all around, over the sleeves too.
                    float stripes =
                        std::max(Line(p.y - 0.656F, 0.013F), Line(p.y - 0.632F, 0.006F));
                    return Mix(cream, coral, stripes);
                },
            .hemColor = coral,
            .lining = 0.018F,
            .hangs = 0.0150F};
}

Pattern Hoodie() {
    const Color lilac{0.74F, 0.69F, 0.90F, 1};
    Field solid = [](Vector3 p) {
        float cloth = Sleeved(p, TrunkCloth(p, 0.0150F, 0.0250F),
                              SleeveAt(p, 0.0365F, 0.0330F, 0.0285F), 0.022F) +
                      Folds(p, 0.0016F);
        // Ribs hold it at the hem and the wrists.
        float hem = Smooth(0.525F, 0.500F, p.y) * 0.004F;
        // The arms lie along x, so the distance from the middle finds both wrists at once. The
        // field rises by up to 0.006 there, which makes the sleeve narrower.
        float wrist = Smooth(0.198F, 0.214F, std::abs(p.x)) * 0.006F;
        cloth += hem + wrist;
        // The hood lies on the back.
        float hood = NeckRing(p, 0.047F, 0.0215F, 0.0120F, 0.790F, 0.757F);
        hood = Join(hood, Egg(p, {0, 0.762F, -0.062F}, {0.052F, 0.036F, 0.026F}), 0.020F);
        return Join(cloth, hood, 0.010F);
    };
    // The egg reaches down to 0.815 - 0.078 = 0.737, which sets how low the neck is open in front.
    auto neck = [](Vector3 p) { return Egg(p, {0, 0.815F, 0.004F}, {0.0415F, 0.078F, 0.0435F}); };
    Pattern made{
        .name = "TOP_01",
        .solid = solid,
        .openings = {Above(0.494F), neck, Below(0.825F), Sleeves(0.224F)},
        .least = topLeast,
        .most = topMost,
        .paint =
            [=](Vector3 p, Vector3) {
                Color color = lilac;
                engine::Vector2 sleeve = OnSleeve(p);
                bool isSleeve = sleeve.x < 1;
                // A whole number of ribs, 70, goes around the trunk, so they meet where atan2
                // jumps from pi to -pi at the back. On sleeves one rib takes 2 * pi / 900, about
                // 0.007.
                float ribs =
                    0.5F + 0.5F * std::sin(isSleeve ? sleeve.x * 900 : std::atan2(p.x, p.z) * 70);
                if (isSleeve ? sleeve.y > 0.197F : p.y < 0.515F)
                    color = Dark(color, 0.05F + 0.08F * ribs);
                // A pocket on the belly, with slanted openings.
                float wide = 0.052F - 0.45F * std::max(p.y - 0.572F, 0.0F);
                // Below 0 inside the pocket, which spans the heights 0.547 to 0.603. Its half
                // width is 0.052 up to 0.572 and shrinks to about 0.038 at the top, which slants
                // the openings.
                float pocket = std::max(std::abs(p.x) - wide, std::abs(p.y - 0.575F) - 0.028F);
                // The pocket is measured in x and y alone, so without this test it would show on
                // the back as well.
                if (p.z > 0) {
                    color = Dark(color, 0.05F * Smooth(0.0012F, -0.0012F, pocket));
                    color = Mix(color, Dark(lilac, 0.24F), Line(pocket, 0.0024F));
                }
                return color;
            },
        .hemColor = Dark(lilac, 0.08F),
        .corners = 1900,
        .lining = 0.075F,
        .hangs = 0.0150F};
    // The pattern holds a copy of the solid, so the cords can still be laid along the same one.
    // Their lower ends differ, 0.680 and 0.690, so that they do not hang evenly.
    made.trims = {{Cord(solid, {-0.017F, 0.742F, 0}, {-0.020F, 0.680F, 0}, 0.0020F), white},
                  {Cord(solid, {0.017F, 0.742F, 0}, {0.019F, 0.690F, 0}, 0.0020F), white}};
    return made;
}

Pattern Shirt() {
    const Color blue{0.66F, 0.80F, 0.94F, 1};
    // How far a point is from the collar, which lies on the shoulders and ends in two tips.
    auto collar = [](Vector3 p) {
        float far = NeckRing(p, 0.0385F, 0, 0, 0.789F, 0.766F);
        float tip = Smooth(0.045F, 0.018F, std::abs(p.x)) * Smooth(0.01F, 0.03F, p.z);
        // Half the width of the gap between the tips: it grows downwards, from 0.0005 at height
        // 0.764 to 0.0095 at 0.744. It counts only in front; the -1 further back leaves the collar
        // whole there.
        float gap = 0.45F * (0.764F - p.y) + 0.0005F - std::abs(p.x);
        return std::max(far - glm::mix(0.023F, 0.034F, tip), p.z > 0.01F ? gap : -1);
    };
    // Where collar() is below 0 the cloth swells by 0.0020, so the collar stands out. The paint
    // asks the same function, which keeps the white on the raised part.
    Field solid = [=](Vector3 p) {
        float cloth = Sleeved(p, TrunkCloth(p, 0.0095F, 0.0180F),
                              SleeveAt(p, 0.0325F, 0.0290F, 0.0240F), 0.016F) +
                      Folds(p, 0.0011F) - 0.0020F * Smooth(0.0015F, -0.0015F, collar(p));
        return Join(cloth, NeckRing(p, 0.0385F, 0.0095F, 0.0090F, 0.789F, 0.766F), 0.007F);
    };
    // The ring and collar() use the same 0.0385. Change all of them together, or the opening no
    // longer fits the collar around it.
    auto neck = [](Vector3 p) { return Collar(p, 0.0385F); };
    Pattern made{
        .name = "TOP_02",
        .solid = solid,
        .openings = {Above(0.500F), neck, Sleeves(0.226F)},
        .least = topLeast,
        .most = topMost,
        .paint =
            [=](Vector3 p, Vector3) {
                engine::Vector2 sleeve = OnSleeve(p);
                // 45 stripes go around the trunk, and straight up over the shoulders.
                constexpr float wide = 0.0752F;
                // Turns an angle into a length: 2 * pi * 0.0752 is about 0.4725, which is 45 times
                // the stripe width of 0.0105. Only a whole number lets the stripes meet at the
                // back, so both values change together.
                float side = std::abs(p.x);
                float straight = std::copysign(p.z > -0.004F ? side : pi * wide - side, p.x);
                // Behind, lengths count back from pi * wide, about 0.236, so the middle of the
                // back gets the same value from both ways of measuring. Between the heights 0.655
                // and 0.735 one fades into the other.
                float across = glm::mix(std::atan2(p.x, p.z + 0.004F) * wide, straight,
                                        Smooth(0.655F, 0.735F, p.y));
                // Sleeves begin on the shoulders, with a seam.
                const float seam = side - 0.082F - 0.12F * std::max(0.745F - p.y, 0.0F);
                // Above 0 is the arm's side of the seam. At height 0.695 the seam lies 0.082 +
                // 0.006 = 0.088 from the middle. Beyond it the stripes already follow the arm,
                // even where OnSleeve() does not report a sleeve yet.
                if (sleeve.x < 1 || (seam > 0 && p.y > 0.66F)) across = AroundArm(p);
                float stripe = std::sin(across * 2 * pi / 0.0105F);
                Color color = Mix(white, blue, Smooth(-0.25F, 0.25F, stripe));
                if (p.y > 0.67F) color = Mix(color, Dark(blue, 0.15F), 0.7F * Line(seam, 0.0014F));
                if (sleeve.x < 1 && sleeve.y > 0.205F) color = white;
                // The strip under the buttons, in front and below the collar. It replaces the
                // stripes, so it has to come after them.
                if (p.z > 0 && p.y < 0.762F && std::abs(p.x) < 0.012F) {
                    color = white;
                    color = Mix(color, Dark(blue, 0.15F), Line(std::abs(p.x) - 0.0105F, 0.0016F));
                }
                float edge = collar(p);
                // The collar is painted last, so that it covers stripes, seam and strip where they
                // run beneath it.
                color = Mix(color, white, Smooth(0.0006F, -0.0006F, edge));
                return Mix(color, Dark(white, 0.18F), Line(edge - 0.0004F, 0.0020F));
            },
        .hemColor = white,
        .hem = 0.0018F,
        .corners = 1600,
        .hangs = 0.0150F};
    // The heights are 0.04 apart, and the buttons sit in the middle of the white strip from the
    // paint.
    made.trims = {{Buttons(solid, 0, {0.735F, 0.695F, 0.655F, 0.615F, 0.575F, 0.535F}, 0.0034F),
                   {0.90F, 0.91F, 0.95F, 1}}};
    return made;
}

Pattern Jacket() {
    const Color denim{0.36F, 0.47F, 0.66F, 1};
    Field solid = [](Vector3 p) {
        float cloth = Sleeved(p, TrunkCloth(p, 0.0165F, 0.0235F),
                              SleeveAt(p, 0.0375F, 0.0335F, 0.0280F), 0.020F) +
                      Folds(p, 0.0014F);
        return Join(cloth, NeckRing(p, 0.0450F, 0.0120F, 0.0120F, 0.786F, 0.758F), 0.005F);
    };
    auto neck = [](Vector3 p) { return Collar(p, 0.0440F); };
    auto front = [](Vector3 p) {
        // Half the width of the open front: 0.024 up to height 0.66, then wider, such as 0.034 at
        // 0.76. The 1 for points behind keeps the back closed.
        float open = 0.024F + 0.10F * std::max(p.y - 0.66F, 0.0F);
        return p.z > 0 ? std::abs(p.x) - open : 1;
    };
    Pattern made{.name = "TOP_03",
                 .solid = solid,
                 .openings = {Above(0.501F), neck, Sleeves(0.226F), front},
                 .least = topLeast,
                 .most = topMost,
                 .paint =
                     [=](Vector3 p, Vector3) {
                         // Stays within 0 and 1. The inner sine bends the bands, so that the faded
                         // parts do not look like level stripes.
                         float worn = 0.5F + 0.5F * std::sin(p.y * 60 + 3 * std::sin(p.x * 30));
                         Color color = Mix(denim, {0.50F, 0.61F, 0.78F, 1}, 0.30F * worn);
                         const Color thread{0.87F, 0.72F, 0.48F, 1};
                         float seam = Line(p.y - 0.694F, 0.0022F);
                         // The limit in x keeps this seam off the sleeves, which lie at similar
                         // heights.
                         if (std::abs(p.x) < 0.095F) color = Mix(color, thread, 0.8F * seam);
                         // The seam slants outwards on its way down: 0.047 from the middle at
                         // height 0.69, 0.059 at 0.59.
                         seam = Line(std::abs(p.x) - 0.047F - 0.12F * (0.69F - p.y), 0.0020F);
                         if (p.y < 0.69F && std::abs(p.x) < 0.09F)
                             color = Mix(color, thread, 0.7F * seam);
                         color = Mix(color, thread, 0.7F * Line(p.y - 0.538F, 0.0020F));
                         return color;
                     },
                 .hemColor = Dark(denim, 0.10F),
                 .corners = 1700,
                 .hangs = 0.0150F};
    // At the highest button the front is open to 0.024 + 0.0055 = 0.0295 from the middle, so 0.034
    // still lies on cloth. A wider opening would need the buttons further out.
    made.trims = {{Buttons(solid, -0.034F, {0.715F, 0.665F, 0.615F, 0.565F}, 0.0036F),
                   {0.88F, 0.74F, 0.52F, 1}}};
    return made;
}
/// The shirt that shows under it: only a panel.
Pattern JacketFront() {
    // Narrower towards the shoulders, where it would come through when an arm goes up.
    auto panel = [](Vector3 p) {
        // As an opening it cuts where it is below 0, so cloth stays only where both values are
        // above it: in front, and up to 0.064 from the middle. The jacket is open to 0.024 there,
        // which leaves 0.040 hidden under each side.
        return std::min(0.064F - std::abs(p.x) - std::max(p.y - 0.745F, 0.0F), p.z);
    };
    // And shorter below the jacket, where one would look in at its ends.
    auto hem = [](Vector3 p) {
        // The lower edge is at 0.507 in the middle and rises to 0.552 from 0.048 outwards.
        return p.y - 0.507F - 0.045F * Smooth(0.030F, 0.048F, std::abs(p.x));
    };
    // Has the same name as Jacket(), so a name alone does not tell the two apart; isUnder does.
    return {.name = "TOP_03",
            .solid = [](Vector3 p) { return TrunkCloth(p, 0.0075F, 0.0130F); },
            .openings = {hem, Neck(0.047F, 0.742F), panel},
            .least = topLeast,
            .most = topMost,
            .paint = [](Vector3, Vector3) { return white; },
            .hemColor = white,
            .corners = 300,
            .lining = 0,
            .hangs = 0.0100F,
            .isUnder = true,
            .hasArms = false};
}

Pattern Knit() {
    const Color mustard{0.93F, 0.76F, 0.42F, 1};
    auto around = [](Vector3 p) { return std::atan2(p.x, p.z) * 0.075F; };
    Field solid = [=](Vector3 p) {
        float cloth = Sleeved(p, TrunkCloth(p, 0.0140F, 0.0240F),
                              SleeveAt(p, 0.0380F, 0.0360F, 0.0290F), 0.024F) +
                      Folds(p, 0.0012F);
        // Draws the hem in by up to 0.008, twice as much as on the hoodie.
        cloth += Smooth(0.540F, 0.510F, p.y) * 0.008F;
        // A high, soft collar.
        return Join(cloth, NeckRing(p, 0.0365F, 0.0130F, 0.0130F, 0.793F, 0.780F), 0.012F);
    };
    auto neck = [](Vector3 p) { return Collar(p, 0.0375F); };
    return {.name = "TOP_04",
            .solid = solid,
            .openings = {Above(0.502F), neck, Sleeves(0.224F)},
            .least = topLeast,
            .most = topMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    engine::Vector2 sleeve = OnSleeve(p);
                    // From here on u runs around the arm or trunk and v along it, so one pattern
                    // serves both.
                    float u = sleeve.x < 1 ? sleeve.x : around(p);
                    float v = sleeve.x < 1 ? sleeve.y : p.y;
                    // Ribs at the ends, stitches between: each leans to the middle of its column.
                    bool isRib = sleeve.x < 1 ? v > 0.196F : v < 0.530F || v > 0.772F;
                    float rib = 0.5F + 0.5F * std::sin(u * 2 * pi / 0.0075F);
                    constexpr float wide = 0.0118F;
                    // Distance from the middle of the nearest column, as a share of its width: 0
                    // at u = 0.0118, 0.5 at u = 0.0059.
                    float across = std::abs(std::remainder(u, wide)) / wide;
                    // The shift grows to both sides alike, up to 0.45 of a row at the column's
                    // edge, so the two halves mirror each other and form a V.
                    float stitch = 0.5F + 0.5F * std::sin((v / 0.0092F + 0.9F * across) * 2 * pi);
                    // Darkens the middle line and the edges of a column, which sets the two halves
                    // apart.
                    float between =
                        std::max(Smooth(0.10F, 0.0F, across), Smooth(0.42F, 0.5F, across));
                    float deep = isRib ? 0.13F * rib : 0.075F * std::max(stitch, between);
                    return Dark(mustard, deep);
                },
            .hemColor = Dark(mustard, 0.08F),
            .hem = 0.0032F,
            .corners = 1700,
            .hangs = 0.0150F};
}

}  // namespace

std::vector<Pattern> Tops() { return {Tee(), Hoodie(), Shirt(), Jacket(), JacketFront(), Knit()}; }
