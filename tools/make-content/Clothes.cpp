#include "tools/make-content/Clothes.h"

#include <array>
#include <numbers>

#include "tools/make-content/Body.h"
#include "tools/make-content/Skeleton.h"

using engine::Color;
using namespace field;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

Vector3 Left(Vector3 p) { return {-std::abs(p.x), p.y, p.z}; }

Color Mix(Color a, Color b, float share) {
    return {a.r + (b.r - a.r) * share, a.g + (b.g - a.g) * share, a.b + (b.b - a.b) * share, 1};
}

/// Gives cloth an inside and hems.
Surface Thick(const Surface& outside, float thickness) {
    Surface both = outside;
    std::vector<Vector3> normals = outside.Normals();
    // Cuts leave thin triangles whose normals point anywhere.
    for (int round = 0; round < 4; ++round) {
        std::vector<Vector3> sums = normals;
        for (size_t i = 0; i < outside.triangles.size(); i += 3) {
            const uint32_t* corner = &outside.triangles[i];
            Vector3 sum = normals[corner[0]] + normals[corner[1]] + normals[corner[2]];
            for (size_t k = 0; k < 3; ++k) sums[corner[k]] += sum;
        }
        for (size_t i = 0; i < sums.size(); ++i) normals[i] = glm::normalize(sums[i]);
    }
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

}  // namespace

// --- Hair ------------------------------------------------------------------------------------------

namespace {

constexpr size_t knots = 10;

/// A lock from the crown around the head.
struct Lock {
    std::array<Vector3, knots> points;
    std::array<float, knots> radii;
};

/// Degrees from the front, positive to the figure's left; the height of its end; how far it stands off there.
Lock LockAt(float yaw, float end, float off, float radius) {
    Lock lock;
    for (size_t i = 0; i < knots; ++i) {
        float share = float(i) / (knots - 1);
        // Evenly along the skull, then straight down from its widest part.
        float turn = (yaw + 4 * share * std::sin(yaw * 0.3F)) * pi / 180;
        float down = share * (1.3F + (0.9848F - end) / 0.104F);
        float y = down < 1.3F ? 0.957F + 0.104F * std::cos(down)
                              : 0.957F + 0.104F * (std::cos(1.3F) - (down - 1.3F));
        float width = down < pi / 2 ? std::sin(std::max(down, 0.10F)) : 1;
        y = std::max(y, end);
        float more = off * Smooth(0.3F, 0.8F, share) - 0.007F * Smooth(0.80F, 1, share);
        lock.points[i] = {std::sin(turn) * (0.1000F * width + more), y,
                          -0.008F + std::cos(turn) * (0.1050F * width + more)};
        lock.radii[i] = radius * (0.55F + 0.45F * Smooth(0, 0.4F, share)) *
                        (1 - 0.62F * Smooth(0.66F, 1, share));
    }
    return lock;
}

std::vector<Lock> BobLocks() {
    std::vector<Lock> locks;
    // Bangs, swept a little to one side.
    for (int i = -4; i <= 4; ++i) {
        float yaw = float(i) * 10.5F;
        float end = 0.9460F + 0.0030F * float(i % 2 == 0) - 0.0010F * std::abs(float(i));
        locks.push_back(LockAt(yaw + 3, end, 0.0125F, 0.0120F));
    }
    // Beside the face, longer, turned in at the jaw.
    for (float side : {-1.0F, 1.0F}) {
        locks.push_back(LockAt(side * 55, 0.868F, 0.0060F, 0.0135F));
        locks.push_back(LockAt(side * 68, 0.846F, 0.0080F, 0.0155F));
        locks.push_back(LockAt(side * 82, 0.838F, 0.0100F, 0.0165F));
    }
    // The back.
    for (int i = 0; i <= 12; ++i) {
        float yaw = 96 + float(i) * 14;
        locks.push_back(LockAt(yaw, 0.826F + 0.004F * float(i % 2), 0.0040F, 0.0185F));
    }
    return locks;
}

}  // namespace

Garment Hair() {
    static const std::vector<Lock> locks = BobLocks();
    auto hair = [](Vector3 p) {
        // The cap under the locks leaves the face free.
        float cap = Egg(p, {0, 0.960F, -0.010F}, {0.1050F, 0.1050F, 0.1080F});
        cap = Cut(cap, Egg(p, {0, 0.900F, 0.085F}, {0.084F, 0.082F, 0.085F}), 0.006F);
        cap = Cut(cap, p.y - 0.845F, 0.004F);
        // Behind the face the locks lie on one mass that turns in at its end.
        float in = 0.010F * Smooth(0.880F, 0.832F, p.y);
        engine::Vector2 flat(p.x / (0.1060F - in), (p.z + 0.008F) / (0.1110F - in));
        float mass = std::abs(glm::length(flat) - 1) * 0.108F - 0.0095F;
        float yaw = std::abs(std::atan2(p.x, p.z + 0.008F)) * 180 / pi;
        mass = std::max({mass, 0.833F - p.y, p.y - 0.965F, (50 - yaw) * 0.0018F});
        float all = Join(cap, mass, 0.012F);
        for (const Lock& lock : locks) {
            float one = 1e9F;
            for (size_t i = 0; i + 1 < knots; ++i) {
                one = std::min(one, Limb(p, lock.points[i], lock.points[i + 1], lock.radii[i],
                                         lock.radii[i + 1]));
            }
            all = Join(all, one, 0.0050F);
        }
        return all;
    };
    Garment garment{.name = "hair"};
    garment.surface =
        Simplify(SkinOf(hair, {-0.16F, 0.79F, -0.17F}, {0.16F, 1.09F, 0.16F}, 0.0030F), 12000,
                 [](Vector3) { return 1.0F; });
    garment.paint = [](Vector3 p, Vector3 normal) {
        Color color =
            Mix({0.30F, 0.17F, 0.13F, 1}, {0.47F, 0.28F, 0.20F, 1}, Smooth(0.98F, 0.83F, p.y));
        // A ring of light around the crown, broken up along the locks.
        float turn = std::atan2(p.x, p.z);
        float wave = 0.0025F * std::sin(turn * 17) + 0.0015F * std::sin(turn * 41);
        float ring = std::abs(p.y - 1.014F - wave) / 0.010F;
        color = Mix(color, {0.78F, 0.55F, 0.42F, 1},
                    0.55F * Smooth(1, 0.2F, ring) * Smooth(-0.1F, 0.4F, normal.y + 0.3F));
        return Mix(color, {0.20F, 0.11F, 0.09F, 1}, 0.25F * (0.5F + 0.5F * std::sin(turn * 60)));
    };
    garment.covers = [](Vector3 p) {
        return std::max(Egg(p, {0, 0.960F, -0.010F}, {0.1030F, 0.1030F, 0.1060F}),
                        -Egg(p, {0, 0.900F, 0.085F}, {0.090F, 0.090F, 0.090F}));
    };
    return garment;
}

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
    surface = Clip(surface, [](Vector3 p) { return SleeveLeft(p, 0.084F); });
    garment.surface = Thick(Simplify(surface, 2600, [](Vector3) { return 1.0F; }), 0.0022F);
    garment.paint = [](Vector3 p, Vector3) {
        Color cream{0.985F, 0.965F, 0.925F, 1};
        Color coral{0.965F, 0.47F, 0.43F, 1};
        // Two stripes across the chest, and hems of the same colour.
        float stripe = std::min(std::abs(p.y - 0.648F) - 0.0070F, std::abs(p.y - 0.622F) - 0.0030F);
        if (std::abs(p.x) > 0.105F) stripe = 1;
        float collar = NeckHole(p) - 0.0065F;
        float hem = std::min({stripe, collar, SleeveLeft(p, 0.0770F), p.y - 0.5185F});
        return Mix(cream, coral, Smooth(0.0006F, -0.0006F, hem));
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
                         {-0.058F, 0.09F, -0.004F}, 0.0560F, 0.0440F);
        return Join(hips, leg, 0.016F);
    };
    Garment garment{.name = "bottom"};
    Surface surface = SkinOf(cloth, {-0.16F, 0.02F, -0.13F}, {0.16F, 0.64F, 0.13F}, 0.0042F);
    surface = Clip(surface, [](Vector3 p) { return 0.585F - p.y; });
    surface = Clip(surface, [](Vector3 p) { return p.y - 0.098F; });
    garment.surface = Thick(Simplify(surface, 2200, [](Vector3) { return 1.0F; }), 0.0022F);
    garment.paint = [](Vector3 p, Vector3) {
        Color denim = Mix({0.36F, 0.47F, 0.68F, 1}, {0.47F, 0.59F, 0.79F, 1},
                          Smooth(0.06F, 0.0F, std::abs(p.y - 0.36F)) * Smooth(0.0F, 0.05F, p.z));
        float seam = std::abs(Left(p).x + 0.058F - 0.0F) < 0.0008F && p.z < 0.03F && p.z > -0.03F
                         ? 1.0F
                         : 0.0F;
        denim = Mix(denim, {0.28F, 0.37F, 0.56F, 1}, seam);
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
        Color coral{0.965F, 0.47F, 0.43F, 1};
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
