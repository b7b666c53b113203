#include "tools/make-content/Clothes.h"

#include <array>

#include "tools/make-content/Body.h"
#include "tools/make-content/Skeleton.h"

using engine::Color;
using namespace field;

namespace {

const Color coral{0.965F, 0.47F, 0.43F, 1};

Vector3 Left(Vector3 p) { return {-std::abs(p.x), p.y, p.z}; }

Color Mix(Color a, Color b, float share) {
    return {a.r + (b.r - a.r) * share, a.g + (b.g - a.g) * share, a.b + (b.b - a.b) * share, 1};
}

/// Gives cloth an inside and hems.
Surface Thick(const Surface& outside, float thickness) {
    Surface both = outside;
    std::vector<Vector3> normals = outside.SoftNormals(4);
    auto count = uint32_t(outside.points.size());
    for (uint32_t i = 0; i < count; ++i)
        both.points.push_back(outside.points[i] - normals[i] * thickness);
    for (size_t i = 0; i < outside.triangles.size(); i += 3) {
        for (size_t k : {size_t(0), size_t(2), size_t(1)}) {
            both.triangles.push_back(outside.triangles[i + k] + count);
        }
    }
    for (const std::vector<uint32_t>& hem : Edges(outside)) {
        for (size_t i = 0; i < hem.size(); ++i) {
            uint32_t a = hem[i];
            uint32_t b = hem[(i + 1) % hem.size()];
            for (uint32_t corner : {a, a + count, b, b, a + count, b + count})
                both.triangles.push_back(corner);
        }
    }
    return both;
}

/// Gives a garment its cloth, with a thickness and a round hem along each edge.
void Sew(Garment& garment, const Surface& outside, float hem) {
    garment.surface = Thick(outside, 0.0022F);
    for (const std::vector<uint32_t>& edge : Edges(outside)) {
        std::vector<Vector3> line;
        for (uint32_t corner : edge) line.push_back(outside.points[corner]);
        garment.hems.Add(Tube(Evenly(line, 64), hem, true));
    }
}

}  // namespace

// --- Cloth -----------------------------------------------------------------------------------------

namespace {
/// What a head goes through.
float NeckHole(Vector3 p) { return Egg(p, {0, 0.806F, 0.010F}, {0.056F, 0.062F, 0.064F}); }

/// A sleeve around the upper arm, without its trunk.
float SleeveAt(Vector3 p) {
    return Limb(Left(p), Joint("upperArm_L") + Vector3(0.012F, 0.002F, 0), Joint("lowerArm_L"),
                0.0350F, 0.0365F);
}
/// How far the sleeve's end is, from inside; a metre for what isn't a sleeve.
float SleeveLeft(Vector3 p, float length) {
    Vector3 along = glm::normalize(Joint("lowerArm_L") - Joint("upperArm_L"));
    float down = glm::dot(Left(p) - Joint("upperArm_L"), along);
    return SleeveAt(p) > TrunkAt(p) - 0.012F ? 1 : length - down;
}
}  // namespace

Garment Top() {
    auto cloth = [](Vector3 p) {
        float loose = 0.009F + 0.014F * Smooth(0.70F, 0.50F, p.y);
        return Join(TrunkAt(p) - loose, SleeveAt(p), 0.012F);
    };
    Garment garment{.name = "top"};
    Surface surface = SkinOf(cloth, {-0.24F, 0.44F, -0.13F}, {0.24F, 0.86F, 0.13F}, 0.0040F);
    surface = Clip(surface, [](Vector3 p) { return p.y - 0.512F; });
    surface =
        Refine(surface, [](Vector3 p) { return std::abs(NeckHole(p)) < 0.006F ? 0.0022F : 1.0F; });
    surface = Clip(surface, NeckHole);
    surface = Clip(surface, [](Vector3 p) { return 0.815F - p.y; });
    surface = Clip(surface, [](Vector3 p) { return SleeveLeft(p, 0.084F); });
    Sew(garment, Simplify(surface, 2600, [](Vector3) { return 1.0F; }), 0.0026F);
    garment.hemColor = coral;
    garment.paint = [](Vector3 p, Vector3) {
        Color cream{0.985F, 0.965F, 0.925F, 1};
        // Two stripes across the chest, and hems of the same colour.
        float stripe = std::min(std::abs(p.y - 0.648F) - 0.0070F, std::abs(p.y - 0.622F) - 0.0030F);
        if (std::abs(p.x) > 0.105F) stripe = 1;
        return Mix(cream, coral, Smooth(0.0006F, -0.0006F, stripe));
    };
    garment.covers = [cloth](Vector3 p) {
        return std::max(
            {cloth(p) + 0.004F, 0.525F - p.y, -SleeveLeft(p, 0.066F), 0.009F - NeckHole(p)});
    };
    return garment;
}

Garment Bottom() {
    auto cloth = [](Vector3 p) {
        Vector3 l = Left(p);
        float hips = TrunkAt(p) - 0.0075F;
        float leg = Limb(l, Joint("upperLeg_L") + Vector3(0.004F, 0.01F, 0),
                         {-0.0575F, 0.09F, -0.006F}, 0.0535F, 0.0385F);
        return Join(hips, leg, 0.016F);
    };
    Garment garment{.name = "bottom"};
    Surface surface = SkinOf(cloth, {-0.16F, 0.02F, -0.13F}, {0.16F, 0.64F, 0.13F}, 0.0042F);
    surface = Clip(surface, [](Vector3 p) { return 0.585F - p.y; });
    surface = Clip(surface, [](Vector3 p) { return p.y - 0.098F; });
    Sew(garment, Simplify(surface, 2200, [](Vector3) { return 1.0F; }), 0.0024F);
    garment.hemColor = {0.62F, 0.72F, 0.88F, 1};
    garment.paint = [](Vector3 p, Vector3) {
        Vector3 l = Left(p);
        // Washed out along the front of the legs, with a seam down each side.
        float worn = Smooth(0.036F, 0.0F, std::abs(l.x + 0.054F)) * Smooth(0.0F, 0.04F, p.z) *
                     Smooth(0.12F, 0.30F, p.y) * Smooth(0.52F, 0.38F, p.y);
        Color denim = Mix({0.33F, 0.43F, 0.62F, 1}, {0.47F, 0.58F, 0.76F, 1}, 0.55F * worn);
        float cuff = std::abs(p.y - 0.118F);
        return Mix(denim, {0.62F, 0.72F, 0.88F, 1},
                   Smooth(0.0006F, 0, p.y - 0.118F) + 0.6F * Smooth(0.0012F, 0.0004F, cuff));
    };
    garment.covers = [cloth](Vector3 p) {
        return std::max({cloth(p) + 0.004F, p.y - 0.575F, 0.112F - p.y});
    };
    return garment;
}

Garment Shoes() {
    auto upper = [](Vector3 p) {
        Vector3 l = Left(p);
        float shoe = Egg(l, {-0.058F, 0.026F, 0.022F}, {0.0325F, 0.031F, 0.067F});
        shoe = Join(shoe, Egg(l, {-0.056F, 0.030F, -0.018F}, {0.0300F, 0.034F, 0.032F}), 0.020F);
        shoe = Join(
            shoe, Limb(l, {-0.055F, 0.040F, -0.016F}, {-0.054F, 0.074F, -0.016F}, 0.0280F, 0.0265F),
            0.018F);
        float sole = Egg(l, {-0.058F, 0.008F, 0.014F}, {0.0355F, 0.022F, 0.078F});
        shoe = Join(shoe, sole, 0.002F);
        shoe = Cut(shoe, p.y + 0.003F, 0.003F);
        return Cut(shoe, 0.070F - p.y, 0.003F);
    };
    Garment garment{.name = "shoes"};
    garment.surface =
        Simplify(SkinOf(upper, {-0.12F, -0.03F, -0.10F}, {0.12F, 0.10F, 0.12F}, 0.0030F), 2200,
                 [](Vector3) { return 1.0F; });
    garment.paint = [](Vector3 p, Vector3) {
        Color white{0.985F, 0.985F, 0.98F, 1};
        Color sole{0.93F, 0.91F, 0.87F, 1};
        Color color = Mix(white, sole, Smooth(0.0145F, 0.0135F, p.y));
        color = Mix(color, coral, Smooth(0.0004F, -0.0004F, std::abs(p.y - 0.0165F) - 0.0012F));
        color = Mix(color, coral, Smooth(0.0006F, -0.0006F, 0.0625F - p.y));
        // Laces.
        Vector3 l = Left(p);
        if (l.z > 0.012F && l.z < 0.052F && std::abs(l.x + 0.058F) < 0.011F && p.y > 0.03F) {
            color = Mix(color, {0.80F, 0.80F, 0.82F, 1}, Smooth(0.5F, 0.7F, std::sin(l.z * 800)));
        }
        return color;
    };
    garment.covers = [](Vector3 p) { return p.y - 0.060F; };
    return garment;
}
