/*
 * Builds the patterns of three jackets and of what shows beneath two of them, each as a solid to
 * make a mesh from, openings that cut it and a function that paints it. Solids are distances,
 * below 0 inside the cloth, so taking something away thickens it and adding pulls it in. Openings
 * work the other way: cloth stays where they are above 0. Shape and paint are computed apart from
 * the same points in metres, so heights and widths that occur in both must change together. A suit
 * and a coat each give two patterns under one name, the inner one cut down to a front panel and
 * the neck.
 */
#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Cloth.h"
#include "tools/make-content/figure/Clothes.h"
#include "tools/make-content/figure/Tailor.h"

using engine::Color;
using namespace field;
using namespace cloth;

namespace {

/// An open front down to a button: how far a point lies outside of it, to its side.
struct OpenFront {
    // Height at which the opening closes; from here down its half width is 0.
    float button;
    // Half width gained per metre above the button. With 0.36 and a button at 0.618 the widest,
    // 0.0445, is reached about 0.124 higher, near 0.742.
    float spread;
    float At(Vector3 p) const {
        // Above, the collar comes around the neck.
        constexpr float widest = 0.0445F;
        // For the suit at height 0.718 the half width is 0.36 * 0.1 = 0.036, so a point at x =
        // 0.050 gives 0.014 and one at 0.030 gives -0.006, which is cut away. Below the button
        // this is just the distance from the middle, never below 0, so nothing is cut. The 1
        // behind keeps the back whole and also keeps lapels off it.
        return p.z > 0 ? std::abs(p.x) - std::clamp(spread * (p.y - button), 0.0F, widest) : 1;
    }
};
/// A turned-over edge along it, with a notch below the collar: how far it stands off the cloth.
float Lapel(Vector3 p, const OpenFront& front, float notch) {
    float aside = front.At(p);
    // The lapel grows from nothing at the button to its full 2 cm within 5 cm above it.
    float wide = 0.020F * Smooth(front.button, front.button + 0.05F, p.y);
    // The notch climbs outwards: 0.010 from the edge it lies 0.0035 higher than at the edge. It is
    // a mere crease up to 0.008 from the opening and widens to 0.0016 on either side from 0.014
    // on.
    float cut = std::abs(p.y - notch - 0.35F * aside) - 0.0016F * Smooth(0.008F, 0.014F, aside);
    // At most 3.2 mm, for callers to subtract from their solid. Both factors fade over a short
    // way, so that the solid has no sudden step.
    return 0.0032F * Smooth(wide + 0.0012F, wide - 0.0012F, aside) * Smooth(0, 0.0012F, cut);
}

/// Lapels catch the light; a dark notch parts them from the collar.
Color OnLapel(Vector3 p, Color color, const OpenFront& front, float notch) {
    const float aside = front.At(p);
    // Below the button the half width is 0 and the lines would run down the middle; callers draw
    // the closed edge there themselves.
    if (p.z < 0 || p.y < front.button || p.y > 0.775F) return color;
    // Half a millimetre wider than in Lapel, so the dark line falls on the slope at the raised
    // edge. The slant of 0.35 below is Lapel's as well and has to stay equal to it.
    const float wide = 0.0205F * Smooth(front.button, front.button + 0.05F, p.y);
    const Color lit = Mix(color, white, 0.10F);
    color = Mix(color, lit, Smooth(wide + 0.0006F, wide - 0.0006F, aside));
    color = Mix(color, Dark(color, 0.40F), 0.9F * Line(aside - wide, 0.0018F));
    const bool isNotch = aside > 0.006F && aside < wide;
    return isNotch ? Mix(color, Dark(color, 0.45F), Line(p.y - notch - 0.35F * aside, 0.0020F))
                   : color;
}

/// What shows of a shirt above the jacket: above 0 there.
float AroundNeck(Vector3 p) {
    // The smaller of two conditions, so both must hold: higher than 0.735 and within 0.070 of the
    // upright axis.
    return std::min(p.y - 0.735F, 0.070F - glm::length(engine::Vector2(p.x, p.z)));
}

// --- A suit ----------------------------------------------------------------------------------------

constexpr OpenFront suitFront{0.618F, 0.36F};

Pattern SuitJacket() {
    const Color navy{0.235F, 0.275F, 0.385F, 1};
    Field solid = [](Vector3 p) {
        // The sum shapes one surface: folds ripple it, the lapel and a band from 0.735 up thicken
        // it. The last term is added instead, which thins the cloth close to the neck above 0.765
        // and makes room for the collar.
        float cloth = Sleeved(p, TrunkCloth(p, 0.0160F, 0.0225F),
                              SleeveAt(p, 0.0385F, 0.0320F, 0.0270F), 0.012F) +
                      Folds(p, 0.0007F) - Lapel(p, suitFront, 0.722F) -
                      0.0015F * Smooth(0.735F, 0.765F, p.y) +
                      0.0042F *
                          Smooth(0.058F, 0.047F, glm::length(engine::Vector2(p.x, p.z + 0.005F))) *
                          Smooth(0.765F, 0.775F, p.y);
        // The collar is joined last, so that folds and lapels don't reach into its shape.
        return Join(cloth, NeckRing(p, 0.0455F, 0.0105F, 0.0100F, 0.784F, 0.755F), 0.004F);
    };
    auto neck = [](Vector3 p) { return Collar(p, 0.0450F); };
    auto front = [](Vector3 p) { return suitFront.At(p); };
    Pattern made{
        .name = "TOP_05",
        .solid = solid,
        .openings = {Above(0.486F), neck, Sleeves(0.222F), front},
        .least = topLeast,
        .most = topMost,
        .paint =
            [=](Vector3 p, Vector3) {
                Color color = Dark(navy, 0.05F * std::sin(p.y * 1900) * std::sin(p.x * 1900));
                Color line = Dark(navy, 0.35F);
                if (p.z > 0) {
                    // Pockets, the one on the chest with a handkerchief.
                    float pocket = std::abs(std::abs(p.x) - 0.052F) - 0.019F;
                    // Two pockets from one test: below 0 where x is between 0.033 and 0.071 on
                    // either side.
                    color = Mix(color, line, pocket < 0 ? Line(p.y - 0.560F, 0.0022F) : 0);
                    bool isChest = std::abs(p.x + 0.046F) < 0.011F;
                    color = Mix(color, line, isChest ? Line(p.y - 0.682F, 0.0020F) : 0);
                    // Two peaks, 0.005 to either side of the pocket's middle: 6.5 mm high there,
                    // 3.5 mm between them and about 2.9 mm at the pocket's ends. Without isChest
                    // they would run on past the pocket.
                    float fold = 0.0065F - 0.6F * std::abs(std::abs(p.x + 0.046F) - 0.005F);
                    if (isChest && p.y > 0.683F && p.y < 0.683F + fold) color = white;
                    // The closed edge below the button, where OnLapel returns the colour
                    // untouched.
                    color = Mix(color, line, p.y < suitFront.button ? Line(p.x, 0.0018F) : 0);
                }
                // And a seam in the back.
                color = OnLapel(p, color, suitFront, 0.722F);
                if (p.z < 0) color = Mix(color, line, 0.7F * Line(p.x, 0.0016F));
                return color;
            },
        .hemColor = Dark(navy, 0.12F),
        .hem = 0.0020F,
        .corners = 2300,
        .linedBelow = 0.745F,
        .hangs = 0.0150F};
    // Both heights are below the suit's button height of 0.618, where the front is closed and
    // there is cloth to carry them.
    made.trims = {{Buttons(solid, 0.006F, {0.610F, 0.575F}, 0.0042F), {0.14F, 0.15F, 0.20F, 1}}};
    return made;
}
/// The shirt and the tie that show in it.
Pattern SuitShirt() {
    const Color wine{0.62F, 0.20F, 0.26F, 1};
    auto shown = [](Vector3 p) {
        float panel = std::min(0.060F - std::abs(p.x), p.z);
        // The larger of the two, so either is enough: the front panel or the ring around the neck.
        // The jacket covers the rest.
        return std::max(panel, AroundNeck(p));
    };
    auto tie = [](Vector3 p) {
        bool isKnot = p.y > 0.744F;
        // The knot widens upwards, from a half width of 6 mm to 8.8 mm at 0.764; the blade widens
        // downwards, from 4.6 mm to 10.1 mm at 0.644. The jump from 6 to 4.6 mm at 0.744 sets the
        // knot off.
        float wide = isKnot ? 0.0060F + 0.14F * (p.y - 0.744F)
                            : 0.0046F + 0.055F * std::max(0.744F - p.y, 0.0F);
        // Above 0 on the tie. The solid raises it and the paint colours it by this same value, so
        // that the silk ends in the middle of the raised edge.
        return p.z > 0 && p.y < 0.764F ? wide - std::abs(p.x) : -1.0F;
    };
    return {.name = "TOP_05",
            .solid =
                [=](Vector3 p) {
                    float cloth = TrunkCloth(p, 0.0075F, 0.0100F);
                    float collar = NeckRing(p, 0.0365F, 0.0085F, 0.0090F, 0.794F, 0.769F);
                    return Join(cloth, collar, 0.003F) -
                           0.0030F * Smooth(-0.0008F, 0.0008F, tie(p));
                },
            .openings = {Above(0.590F), [](Vector3 p) { return Collar(p, 0.0370F); }, shown},
            .least = topLeast,
            .most = topMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    // Slanted, as height and side are added, and repeated about every 12 mm. Only
                    // the crest of the wave above 0.90 turns light, which leaves thin stripes.
                    float stripe = std::sin((p.y + p.x) * 520);
                    Color silk = Mix(wine, {0.90F, 0.72F, 0.62F, 1}, Smooth(0.90F, 0.97F, stripe));
                    silk = Mix(silk, Dark(wine, 0.45F), Line(p.y - 0.744F, 0.0022F));
                    return tie(p) > 0 ? silk : white;
                },
            .hemColor = white,
            .hem = 0.0014F,
            .corners = 800,
            .lining = 0.045F,
            .hangs = 0.0100F,
            .hasArms = false};
}

// --- Sports ----------------------------------------------------------------------------------------

Pattern TrackJacket() {
    const Color green{0.13F, 0.42F, 0.38F, 1};
    Field solid = [](Vector3 p) {
        float cloth = Sleeved(p, TrunkCloth(p, 0.0135F, 0.0225F),
                              SleeveAt(p, 0.0365F, 0.0335F, 0.0285F), 0.020F) +
                      Folds(p, 0.0014F);
        // Adding pulls the cloth in by up to 6 mm, here at the waistband and next at the cuffs.
        // The ribs are painted at about the same places.
        cloth += Smooth(0.530F, 0.506F, p.y) * 0.006F;
        cloth += Smooth(0.198F, 0.213F, std::abs(p.x)) * 0.006F;
        return Join(cloth, NeckRing(p, 0.0375F, 0.0110F, 0.0115F, 0.791F, 0.776F), 0.008F);
    };
    Pattern made{
        .name = "TOP_06",
        .solid = solid,
        .openings = {Above(0.498F), [](Vector3 p) { return Collar(p, 0.0380F); }, Sleeves(0.224F)},
        .least = topLeast,
        .most = topMost,
        .paint =
            [=](Vector3 p, Vector3) {
                engine::Vector2 sleeve = OnSleeve(p);
                bool isSleeve = sleeve.x < 1;
                bool isCollar = p.y > 0.782F && glm::length(engine::Vector2(p.x, p.z)) < 0.054F;
                bool isRib = isSleeve ? sleeve.y > 0.202F : p.y < 0.514F || isCollar;
                const float zip = p.z > 0 && !isSleeve ? Line(p.x, 0.0030F) : 0;
                if (isRib) {
                    // Around the trunk the ribs follow the angle. The factor has to be a whole
                    // number: behind, the angle jumps from pi to -pi, and only then do the ribs
                    // meet there.
                    float across = isSleeve ? sleeve.x * 800 : std::atan2(p.x, p.z) * 70;
                    return Mix(Dark(white, 0.05F + 0.05F * std::sin(across)), Dark(green, 0.45F),
                               zip);
                }
                Color color = green;
                // Light shoulders, which end at one height on chest and sleeves, and a stripe down from there.
                const float away = isSleeve ? Smooth(0.098F, 0.135F, std::abs(p.x)) : 0;
                // Above 0 on the light part: on the trunk that is higher than 0.690, on the sleeve
                // its first 0.062. Between 0.098 and 0.135 to the side one measure passes into the
                // other, so the edge doesn't break at the shoulder.
                const float whole = glm::mix(p.y - 0.690F, 0.062F - sleeve.y, away);
                // Not in the armpits, where both would meet.
                const float hidden = ArmpitAt(p) * Smooth(0.026F, 0.014F, std::abs(p.z + 0.006F));
                // Full hiding gives 0.012 - 0.030 = -0.018, so neither light cloth nor stripe gets
                // there. Elsewhere the cap of 0.012 is above the stripe's 0.0080, and the stripe
                // stays at the edge, where this is 0.
                const float yoke = std::min(whole, 0.012F - 0.030F * hidden);
                if (isSleeve) color = Mix(color, white, Line(sleeve.x, 0.0110F));
                // Mixed from green and not from the colour so far, so the white line along the
                // sleeve stops at the light part.
                if (yoke > 0) color = Mix(green, cream, 0.92F);
                color = Mix(color, coral, Line(yoke, 0.0080F));
                if (isSleeve) return color;
                return Mix(color, Dark(green, 0.45F), zip);
            },
        .hemColor = white,
        .corners = 1800,
        .hangs = 0.0150F};
    made.trims = {{Cord(solid, {0, 0.746F, 0}, {0, 0.730F, 0}, 0.0022F), {0.82F, 0.84F, 0.88F, 1}}};
    return made;
}

// --- A coat ----------------------------------------------------------------------------------------

constexpr OpenFront coatFront{0.660F, 0.42F};

Pattern Coat() {
    const Color camel{0.80F, 0.62F, 0.43F, 1};
    // Wide enough for a skirt below it.
    const Skirt skirt{0.610F, 0.300F, 0.0825F, 0.1480F, 5, 0.0015F};
    // Holds its own copy of the skirt's measures, as the pattern is used after this function has
    // returned.
    Field solid = [=](Vector3 p) {
        float cloth = Sleeved(p, TrunkCloth(p, 0.0185F, 0.0200F),
                              SleeveAt(p, 0.0400F, 0.0350F, 0.0310F), 0.020F) +
                      Folds(p, 0.0010F) - Lapel(p, coatFront, 0.728F);
        // Ends the upper part at 0.54: at height 0.50 this gives 0.04, which is outside. It has to
        // come before the skirt is joined, or it would cut that off too.
        cloth = std::max(cloth, 0.54F - p.y);
        cloth = Join(cloth, SkirtAt(p, skirt), 0.020F);
        // A belt.
        cloth -= 0.0026F * Smooth(0.0135F, 0.0060F, std::abs(p.y - 0.602F)) *
                 (std::abs(p.x) < 0.105F ? 1.0F : 0.0F);
        return Join(cloth, NeckRing(p, 0.0455F, 0.0130F, 0.0115F, 0.788F, 0.757F), 0.005F);
    };
    Pattern made{.name = "TOP_07",
                 .solid = solid,
                 .openings = {Above(0.318F), [](Vector3 p) { return Collar(p, 0.0445F); },
                              Sleeves(0.224F), [](Vector3 p) { return coatFront.At(p); }},
                 .least = {-0.29F, 0.28F, -0.17F},
                 .most = {0.29F, 0.88F, 0.17F},
                 .paint =
                     [=](Vector3 p, Vector3) {
                         // The inner sine bends the rows into waves. With 0.03 added the darkening
                         // stays between 0.005 and 0.055, so it never turns negative.
                         float wool = 0.025F * std::sin(p.y * 900 + 3 * std::sin(p.x * 700));
                         Color color = Dark(camel, 0.03F + wool);
                         Color line = Dark(camel, 0.32F);
                         if (p.z > 0) {
                             // The front overlaps: its edge runs beside the middle, between the
                             // two rows of buttons.
                             color =
                                 Mix(color, line, p.y < 0.655F ? Line(p.x - 0.022F, 0.0020F) : 0);
                             float pocket = std::abs(std::abs(p.x) - 0.064F) - 0.017F;
                             color = Mix(color, line, pocket < 0 ? Line(p.y - 0.520F, 0.0024F) : 0);
                             color = OnLapel(p, color, coatFront, 0.728F);
                         }
                         // Two seams run down behind.
                         const float seam = std::abs(p.x) - 0.046F - 0.10F * (0.590F - p.y);
                         if (p.z < 0 && p.y < 0.590F)
                             color = Mix(color, line, 0.7F * Line(seam, 0.0018F));
                         // The same limit as for the raised belt in the solid; it keeps the belt
                         // off arms that hang beside the trunk. The two lines follow its edges,
                         // 7.2 mm above and below 0.602.
                         if (std::abs(p.x) < 0.105F)
                             color = Mix(color, line,
                                         0.7F * Line(std::abs(p.y - 0.602F) - 0.0072F, 0.0014F));
                         return color;
                     },
                 .hemColor = Dark(camel, 0.08F),
                 .hem = 0.0024F,
                 .corners = 2600,
                 .lining = 0.21F,
                 .hangs = 0.0200F,
                 .lowest = legsFree};
    made.marks = {{"COVERS_skirt", {}}};
    made.trims = {{Buttons(solid, 0.034F, {0.645F, 0.560F}, 0.0052F), {0.42F, 0.29F, 0.20F, 1}},
                  {Buttons(solid, -0.012F, {0.645F, 0.560F}, 0.0052F), {0.42F, 0.29F, 0.20F, 1}}};
    return made;
}
/// A jumper with a high collar under it.
Pattern CoatJumper() {
    return {.name = "TOP_07",
            .solid =
                [](Vector3 p) {
                    return Join(TrunkCloth(p, 0.0080F, 0.0100F),
                                NeckRing(p, 0.0350F, 0.0100F, 0.0100F, 0.796F, 0.786F), 0.010F);
                },
            .openings = {Above(0.630F), [](Vector3 p) { return Collar(p, 0.0360F); },
                         [](Vector3 p) {
                             // The same cut as for the suit's shirt: a panel in front or the ring
                             // around the neck.
                             return std::max(std::min(0.060F - std::abs(p.x), p.z), AroundNeck(p));
                         }},
            .least = topLeast,
            .most = topMost,
            .paint =
                [](Vector3 p, Vector3) {
                    // Ribs by angle again, with a whole number so that they meet behind; the
                    // darkening runs from 0 to 0.10.
                    return Dark(cream, 0.05F + 0.05F * std::sin(std::atan2(p.x, p.z) * 90));
                },
            .hemColor = cream,
            .corners = 500,
            .lining = 0.012F,
            .hangs = 0.0100F,
            .hasArms = false};
}

}  // namespace

std::vector<Pattern> Jackets() {
    return {SuitJacket(), SuitShirt(), TrackJacket(), Coat(), CoatJumper()};
}
