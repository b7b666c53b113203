/*
 * Describes two outfits as patterns: a solid whose value is negative inside the cloth, openings
 * that cut it, the corners of a box around it and a colour for each point. The solids start from
 * the body's own distance, set off by a few thousandths, and are joined with skirts, sleeves or a
 * neck ring. In the second outfit the pinafore goes over the blouse, so its offset has to stay the
 * larger one over chest and back. The functions inside a pattern hold copies of their measures,
 * because they outlive the call that made them.
 */
#include "tools/make-content/figure/Clothes.h"

#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Cloth.h"
#include "tools/make-content/figure/Tailor.h"

using engine::Color;
using namespace field;
using namespace cloth;

namespace {

Pattern SummerDress() {
    const Color rose{0.98F, 0.74F, 0.76F, 1};
    const Skirt skirt{0.640F, 0.315F, 0.0620F, 0.1520F, 14, 0.0060F};
    constexpr float belt = 0.636F;
    auto daisy = [skirt](Vector3 p) {
        // Flowers of one size, in rows around the body: the wider it is, the more there are.
        constexpr float size = 0.030F;
        // The belt runs between two of them.
        float v = (p.y - belt) / size;
        // The height of the row's middle, not that of the point, sets the count further down, so
        // that all points of a row agree on it. At a height of 0.700, v is 2.13, the row is 2 and
        // its middle lies at 0.711.
        float row = std::floor(v);
        const float height = belt + (row + 0.5F) * size;
        float down = (skirt.top - height) / (skirt.top - skirt.bottom);
        float wide = glm::mix(skirt.wideTop, skirt.wideBottom, std::clamp(down, 0.0F, 1.0F));
        float around = 2 * pi * 0.88F * wide;
        // A whole number, so that the row closes behind the body: there the angle jumps by a full
        // turn, and u by exactly this count, which leaves no flower cut.
        float count = std::round(around / size);
        const float shift = 0.5F * std::fmod(std::abs(row), 2.0F);
        float u = std::atan2(p.x, p.z) / (2 * pi) * count + shift;
        // None where shoulders and sleeves would stretch them, or a seam cut them.
        const float turned = (std::floor(u) + 0.5F - shift) / count * 2 * pi;
        // Taken at the angle of the flower's middle, so that one near the limit is left out as a
        // whole instead of being cut.
        const float aside = std::hypot(p.x, p.z) * std::abs(std::sin(turned));
        // 1 is far outside the petals, so the paint sees bare cloth. Below 0.66 the limit widens:
        // at a height of 0.56 it is 0.106.
        if (height > 0.725F || aside > 0.066F + 0.4F * std::max(0.66F - height, 0.0F)) return 1.0F;
        // In units of one flower. Since the count was rounded, a cell is slightly wider or
        // narrower than `size`; without the factor, petals would be stretched with it.
        engine::Vector2 at((u - std::floor(u) - 0.5F) * around / count / size, v - row - 0.5F);
        float turn = std::atan2(at.y, at.x);
        // Negative inside the flower: its five petals reach 0.20 of a cell, the notches between
        // them 0.10.
        return glm::length(at) - 0.20F * (0.75F + 0.25F * std::cos(turn * 5));
    };
    return {.name = "DRS_00",
            .solid =
                [=](Vector3 p) {
                    float sleeve = SleeveAt(p, 0.0315F, 0.0360F, 0.04F);
                    float cloth = Join(TrunkCloth(p, 0.0070F, 0.0070F), sleeve, 0.014F);
                    // Trunk and sleeves end at 0.56, below which the skirt goes on alone;
                    // otherwise cloth would follow the legs inside it.
                    return Join(p.y > 0.56F ? cloth : std::max(cloth, 0.56F - p.y),
                                SkirtAt(p, skirt), 0.014F);
                },
            .openings = {Above(0.320F), Neck(0.052F, 0.726F), Below(0.82F), Sleeves(0.072F)},
            .least = {-0.24F, 0.29F, -0.17F},
            .most = {0.24F, 0.86F, 0.17F},
            .paint =
                [=](Vector3 p, Vector3) {
                    float far = daisy(p);
                    Color color = Mix(rose, white, Smooth(0.03F, -0.03F, far));
                    color = Mix(color, {0.98F, 0.80F, 0.36F, 1}, Smooth(-0.09F, -0.13F, far));
                    return Mix(color, {0.90F, 0.50F, 0.55F, 1}, Line(p.y - belt, 0.010F));
                },
            .hemColor = white,
            .corners = 2200,
            .lining = 1,
            .lowest = legsFree,
            .weightsAt = SkirtWeights};
}

Pattern Pinafore() {
    const Color green{0.42F, 0.58F, 0.50F, 1};
    const Skirt skirt{0.620F, 0.300F, 0.0620F, 0.1450F, 8, 0.0050F, 0.90F};
    // A bib with two straps that spread towards the shoulders.
    auto bib = [](Vector3 p) {
        // Positive where cloth stays. At 0.700 the strap's outer edge is 0.036 + 0.0095 = 0.0455,
        // just the half width of the bib, so the outline has no step there; at 0.800 its middle
        // has moved out to 0.060.
        float middle = 0.036F + 0.24F * std::max(p.y - 0.700F, 0.0F);
        float strap = 0.0095F - std::abs(std::abs(p.x) - middle);
        bool isStrap = p.y > (p.z > 0 ? 0.700F : 0.660F);
        float inside = isStrap ? strap : 0.0455F - std::abs(p.x);
        return std::max(0.612F - p.y, inside);
    };
    Field solid = [=](Vector3 p) {
        float shoulders = std::max(ArmAt(p), 0.700F - p.y);
        // The bib lies over the blouse; at the sides, the waist closes around it.
        const float side = Smooth(0.044F, 0.058F, std::abs(p.x)) * Smooth(0.670F, 0.630F, p.y);
        // In front, above 0.605, it is 0.0112 off the body and so clears the blouse, whose trunk
        // is 0.0065 off.
        const float off = glm::mix(0.0050F, 0.0112F, Smooth(0.570F, 0.605F, p.y) * (1 - side));
        return Join(Join(TrunkAt(p), shoulders, 0.020F) - off, SkirtAt(p, skirt), 0.010F);
    };
    Pattern made{.name = "DRS_01",
                 .solid = solid,
                 .openings = {Above(0.305F), bib},
                 .least = {-0.16F, 0.26F, -0.17F},
                 .most = {0.16F, 0.84F, 0.17F},
                 .paint =
                     [=](Vector3 p, Vector3) {
                         float rib = 0.5F + 0.5F * std::sin(std::atan2(p.x, p.z) * 90);
                         return Dark(green, 0.07F * rib);
                     },
                 .hemColor = Dark(green, 0.12F),
                 .hem = 0.0016F,
                 .corners = 1600,
                 .cell = 0.0036F,
                 .lining = 1,
                 .lowest = legsFree,
                 .hasArms = false,
                 .weightsAt = SkirtWeights};
    // The buttons sit at 0.036, the middle of each strap where it leaves the bib, and take the
    // solid to find its surface. Change them along with the bib's measures.
    made.trims = {{Buttons(solid, -0.036F, {0.694F}, 0.0050F), {0.90F, 0.74F, 0.46F, 1}},
                  {Buttons(solid, 0.036F, {0.694F}, 0.0050F), {0.90F, 0.74F, 0.46F, 1}}};
    return made;
}
Pattern Blouse() {
    auto neck = [](Vector3 p) { return Collar(p, 0.0380F); };
    return {.name = "DRS_01",
            .solid =
                [](Vector3 p) {
                    float cloth = Sleeved(p, TrunkCloth(p, 0.0065F, 0.0065F),
                                          SleeveAt(p, 0.0340F, 0.0340F, 0.0250F), 0.018F);
                    // Adding to the distance draws the surface in: towards the wrist the sleeve
                    // becomes 0.006 narrower, before its opening at 0.228.
                    cloth += Smooth(0.202F, 0.214F, std::abs(p.x)) * 0.006F;
                    return Join(cloth, NeckRing(p, 0.0380F, 0.0080F, 0.0090F, 0.787F, 0.768F),
                                0.004F);
                },
            .openings = {[](Vector3 p) { return std::abs(p.x) > 0.11F ? 1 : p.y - 0.595F; }, neck,
                         Sleeves(0.228F)},
            .least = topLeast,
            .most = topMost,
            .paint = [](Vector3, Vector3) { return cream; },
            .hemColor = cream,
            .hem = 0.0018F,
            .corners = 1200};
}

}  // namespace

std::vector<Pattern> Dresses() {
    return {SummerDress(), ShortsUnder("DRS_00", {0.84F, 0.58F, 0.64F, 1}), Pinafore(), Blouse(),
            ShortsUnder("DRS_01", {0.22F, 0.30F, 0.27F, 1})};
}
