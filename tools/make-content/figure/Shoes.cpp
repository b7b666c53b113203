/*
 * Describes footwear as fields that are negative inside, each with a paint function, bounds and
 * skin weights, for Sew to turn into meshes. Left folds both feet onto the side of negative x, so
 * one form makes the pair. ShoeAt gives the closed shoes their common body, and each pattern cuts
 * it open at its own height. The skis start from the finished boots and add boards as a trim. Each
 * pattern sets a positive feet, the height below which Sew hides the body and which also makes it
 * skip the steps for hips and legs.
 */
#include "tools/make-content/figure/Clothes.h"

#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Cloth.h"
#include "tools/make-content/figure/Tailor.h"

using engine::Color;
using namespace field;
using namespace cloth;

namespace {

// The box Sew searches for the surface, so a solid has to stay within it. The sole of ShoeAt
// reaches z = 0.014 + 0.079 = 0.093, and the tallest shaft is cut at 0.124.
const Vector3 shoesLeast(-0.13F, -0.03F, -0.10F);
const Vector3 shoesMost(0.13F, 0.17F, 0.12F);

/// A foot's form with a sole: round in front, flat below.
float ShoeAt(Vector3 p, float ankle, float shaft, float soleHeight) {
    Vector3 l = Left(p);
    float shoe = Egg(l, {-0.058F, 0.026F, 0.022F}, {0.0325F, 0.031F, 0.067F});
    shoe = Join(shoe, Egg(l, {-0.056F, 0.030F, -0.018F}, {0.0300F, 0.034F, 0.032F}), 0.020F);
    shoe =
        Join(shoe, Limb(l, {-0.055F, 0.040F, -0.014F}, {-0.0545F, ankle, -0.012F}, 0.0285F, shaft),
             0.018F);
    // The egg is taller than the sole, and max cuts it flat at soleHeight, so its rim stands out
    // around the shoe. The narrow join of 0.002 keeps that step visible.
    float sole =
        Egg(l, {-0.058F, soleHeight * 0.4F, 0.014F}, {0.0360F, soleHeight + 0.012F, 0.0790F});
    shoe = Join(shoe, std::max(sole, p.y - soleHeight), 0.002F);
    return Cut(shoe, p.y + 0.003F, 0.003F);
}

/// What stands above the ankle goes with the leg, so that it stays in trousers.
engine::BoneWeights ShaftWeights(Vector3 p) {
    // Up to 0.066 a corner asks at its own height, from 0.088 on 0.060 higher: one at 0.100 gets
    // the weights of 0.160. The blend between keeps the ankle from creasing.
    return WeightsAt({p.x, p.y + 0.060F * Smooth(0.066F, 0.088F, p.y), p.z});
}

Pattern Sneakers() {
    return {
        .name = "SHO_00",
        .solid =
            [](Vector3 p) { return Cut(ShoeAt(p, 0.074F, 0.0265F, 0.014F), 0.070F - p.y, 0.003F); },
        .openings = {},
        .least = shoesLeast,
        .most = shoesMost,
        .paint =
            [](Vector3 p, Vector3) {
                // Smooth runs downwards here: 0 at 0.0145 and 1 at 0.0135, so the colour changes
                // at the sole's top of 0.014.
                Color color = Mix(white, {0.93F, 0.91F, 0.87F, 1}, Smooth(0.0145F, 0.0135F, p.y));
                color = Mix(color, coral, Line(p.y - 0.0165F, 0.0030F));
                color = Mix(color, coral, Smooth(0.0619F, 0.0631F, p.y));
                // Laces.
                Vector3 l = Left(p);
                // Only a strip on top of the foot's middle. The sine repeats about every 0.008,
                // which makes some five laces over this length of 0.040.
                if (l.z > 0.012F && l.z < 0.052F && std::abs(l.x + 0.058F) < 0.011F &&
                    p.y > 0.03F) {
                    color = Mix(color, {0.80F, 0.80F, 0.82F, 1},
                                Smooth(0.5F, 0.7F, std::sin(l.z * 800)));
                }
                return color;
            },
        .cell = 0.0030F,
        .feet = 0.060F};
}

Pattern Boots() {
    const Color brown{0.52F, 0.35F, 0.27F, 1};
    return {.name = "SHO_01",
            .solid =
                [](Vector3 p) {
                    float boot = ShoeAt(p, 0.128F, 0.0316F, 0.020F);
                    return Cut(boot, 0.124F - p.y, 0.003F);
                },
            .openings = {},
            .least = shoesLeast,
            .most = shoesMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    if (p.y < 0.0185F) return Color{0.24F, 0.19F, 0.18F, 1};
                    Color color = brown;
                    Vector3 l = Left(p);
                    // Elastic at the ankle's sides, a lighter edge.
                    if (std::abs(l.z + 0.012F) < 0.014F && p.y > 0.055F && p.y < 0.112F)
                        color = Dark(brown, 0.35F + 0.1F * std::sin(l.z * 2400));
                    return Mix(color, {0.72F, 0.52F, 0.40F, 1}, Line(p.y - 0.119F, 0.004F));
                },
            .cell = 0.0032F,
            .feet = 0.112F,
            .weightsAt = ShaftWeights};
}

Pattern Loafers() {
    const Color black{0.22F, 0.19F, 0.22F, 1};
    return {.name = "SHO_02",
            .solid =
                [](Vector3 p) {
                    // Sock and shoe are one solid; only the paint tells them apart. The sock is
                    // wider than the shoe's own short shaft and so covers it.
                    float sock = Limb(Left(p), {-0.0555F, 0.040F, -0.010F},
                                      {-0.0545F, 0.118F, -0.012F}, 0.0265F, 0.0275F);
                    float shoe = Join(ShoeAt(p, 0.050F, 0.0250F, 0.015F), sock, 0.006F);
                    return Cut(shoe, 0.114F - p.y, 0.003F);
                },
            .openings = {},
            .least = shoesLeast,
            .most = shoesMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    Vector3 l = Left(p);
                    // The shoe leaves the instep free, where the sock shows, and has a strap over it.
                    float open = glm::length(engine::Vector2((l.x + 0.057F) / 0.022F,
                                                             (l.z - 0.010F) / 0.034F)) -
                                 1;
                    // At z = 0.030 in the foot's middle, open is 0.020 / 0.034 - 1 = -0.41, so
                    // above 0.030 the sock shows. The strap is tested afterwards because it
                    // crosses this opening.
                    bool isSock = p.y > 0.050F || (open < 0 && p.y > 0.030F);
                    if (l.z > 0.006F && l.z < 0.020F && p.y < 0.062F) isSock = false;
                    if (!isSock) return p.y < 0.014F ? Dark(black, 0.4F) : black;
                    // The factor must be a whole number: where atan2 jumps by a full turn, the
                    // ribs then meet without a seam.
                    float rib = 0.5F + 0.5F * std::sin(std::atan2(l.x + 0.055F, l.z + 0.012F) * 30);
                    return Dark(white, 0.06F * rib + 0.05F * Smooth(0.104F, 0.106F, p.y));
                },
            .cell = 0.0030F,
            .feet = 0.104F,
            .weightsAt = ShaftWeights};
}

/// Two straps on a thick sole; the foot shows.
Pattern Sandals() {
    const Color tan{0.72F, 0.47F, 0.31F, 1};
    // With y set to zero the eggs give only an outline; the last line makes it a plate from -0.003
    // to 0.008.
    auto soleAt = [](Vector3 l) {
        float outline = Egg({l.x, 0, l.z}, {-0.058F, 0, 0.020F}, {0.0310F, 0.02F, 0.0655F});
        outline = Join(
            outline, Egg({l.x, 0, l.z}, {-0.056F, 0, -0.022F}, {0.0285F, 0.02F, 0.0285F}), 0.020F);
        return std::max(outline, std::abs(l.y - 0.0025F) - 0.0055F);
    };
    return {.name = "SHO_03",
            .solid =
                [=](Vector3 p) {
                    Vector3 l = Left(p);
                    // The foot grown by 0.0028, so that bands cut out of it lie just above the
                    // skin.
                    float foot = LegAt(p) - 0.0028F;
                    float toes = std::max(
                        {foot, std::abs(l.z - 0.045F + 0.25F * l.y) - 0.0095F, l.y - 0.048F});
                    // Slopes with z: its middle is at 0.058 for z = -0.020 and at 0.046 for z =
                    // 0.020, so it sits higher at the heel.
                    float ankle = std::max(foot, std::abs(l.y - 0.052F + 0.30F * l.z) - 0.0060F);
                    float step = std::max({foot, std::abs(l.z - 0.018F) - 0.0060F, l.y - 0.060F});
                    float straps = std::min({toes, ankle, step});
                    // The bands end at -0.002, inside the sole, and don't show on its underside at
                    // -0.003.
                    return Join(std::max(straps, -0.002F - p.y), soleAt(l), 0.0015F);
                },
            .openings = {},
            .least = shoesLeast,
            .most = shoesMost,
            .paint =
                [=](Vector3 p, Vector3) {
                    if (p.y < 0.0052F) return Color{0.93F, 0.88F, 0.79F, 1};
                    return p.y < 0.0090F ? Dark(tan, 0.22F) : tan;
                },
            .corners = 2200,
            .cell = 0.0026F,
            // Nothing of the foot but its sole.
            .feet = 0.0045F};
}

/// Boots on skis whose tips are bent up.
Pattern Skis(const char* name, Color color) {
    Field board = [](Vector3 p) {
        Vector3 l = Left(p);
        // Beyond z = 0.27 the board rises with the square of the distance: by 3 * 0.10 * 0.10 =
        // 0.03 at z = 0.37. Likewise, end narrows both ends, from a half width of 0.024 to 0.0144
        // at z = -0.31.
        float bent = std::max(l.z - 0.27F, 0.0F);
        float end = std::max(std::abs(l.z - 0.05F) - 0.32F, 0.0F);
        float side = std::abs(l.x + 0.058F) - 0.024F + 6 * end * end;
        float height = std::abs(l.y - 0.002F - 3 * bent * bent) - 0.005F;
        return std::max({side, height, std::abs(l.z - 0.05F) - 0.36F});
    };
    // The boards reach far out of the shoes' box, so they get their own surface, with larger
    // cells. As a trim they have one flat colour, which the boots' paint doesn't touch.
    Surface boards = SkinOf(board, {-0.10F, -0.02F, -0.33F}, {0.10F, 0.05F, 0.43F}, 0.0045F);
    Pattern skis = Boots();
    skis.name = name;
    skis.trims.push_back({Simplify(boards, 900, [](Vector3) { return 1.0F; }), color});
    // A ski follows the foot's middle as a whole.
    skis.weightsAt = [](Vector3 p) {
        // Sew asks this for the boot's corners only, and each corner of a board copies the nearest
        // of them. So the boot's lowest part takes the weights of a single point, on its own side
        // by copysign. This also replaces ShaftWeights, which Boots had set.
        bool isBoot = p.y > 0.008F && std::abs(p.z) < 0.10F;
        return WeightsAt(isBoot ? p : Vector3(std::copysign(0.056F, p.x), 0.035F, -0.015F));
    };
    return skis;
}

}  // namespace

// Skis builds its boards right here, on each call, while the other patterns only hold functions
// that run once they are sewn.
std::vector<Pattern> Shoes() {
    return {Sneakers(),
            Boots(),
            Loafers(),
            Sandals(),
            Skis("SKI_00", {0.80F, 0.56F, 0.34F, 1}),
            Skis("SKI_01", {0.88F, 0.27F, 0.33F, 1})};
}
