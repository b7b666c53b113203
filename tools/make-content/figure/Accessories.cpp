#include "tools/make-content/figure/Accessories.h"

#include <numbers>

#include "tools/make-content/common/Skeleton.h"
#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Tailor.h"

using engine::BoneWeights;
using engine::Color;
using namespace field;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

BoneWeights Only(uint16_t bone) { return {{bone, 0, 0, 0}, {1, 0, 0, 0}}; }

/// Sits on the hair, and what it covers of it isn't drawn: from so far above the line that all hats share.
Garment OnHair(Pattern pattern, float from = 0) {
    pattern.weightsAt = [](Vector3) { return Only(uint16_t(BoneNumber("hairAll"))); };
    Garment hat = Sew(std::move(pattern));
    hat.marks = {{"COVERS_hair", {0, from, 0}}};
    return hat;
}

/// A bucket hat.
Garment Hat() {
    const Color sage{0.72F, 0.79F, 0.68F, 1};
    // It sits a little to the back.
    auto upright = [](Vector3 p) {
        Vector3 gap = p - Vector3(0, 1.000F, -0.008F);
        return engine::AngleAxis(9, {1, 0, 0}) * gap;
    };
    auto solid = [=](Vector3 p) {
        Vector3 q = upright(p);
        float around = glm::length(engine::Vector2(q.x, q.z * 0.955F));
        // The crown narrows upwards and is nearly flat on top.
        float crown = Cut(around - 0.1190F + 0.12F * q.y, 0.082F - q.y, 0.024F);
        crown = std::max(crown, -0.012F - q.y);
        float brim = std::abs(around - 0.1190F + 0.95F * q.y) * 0.72F - 0.0036F;
        brim = std::max({brim, q.y + 0.002F, -0.046F - q.y});
        return Join(crown, brim, 0.006F);
    };
    Pattern made{.name = "HAT_00",
                 .solid = solid,
                 .openings = {},
                 .least = {-0.21F, 0.92F, -0.23F},
                 .most = {0.21F, 1.13F, 0.21F},
                 .paint = [=](Vector3, Vector3) { return sage; },
                 .corners = 1600,
                 .cell = 0.0033F};
    // A seam rounds the brim's edge.
    std::vector<Vector3> edge;
    for (int i = 0; i < 72; ++i) {
        float angle = 2 * pi * float(i) / 72;
        constexpr float wide = 0.1190F + 0.95F * 0.046F;
        Vector3 q(wide * std::sin(angle), -0.046F, wide * std::cos(angle) / 0.955F);
        edge.push_back(engine::AngleAxis(-9, {1, 0, 0}) * q + Vector3(0, 1.000F, -0.008F));
    }
    made.trims = {{Tube(edge, 0.0062F, true), {0.69F, 0.765F, 0.65F, 1}}};
    return OnHair(std::move(made));
}

/// A point as a hat sees it: its base is where hair begins to be hidden.
Vector3 InHat(Vector3 p) {
    return engine::AngleAxis(9, {1, 0, 0}) * (p - Vector3(0, 1.000F, -0.008F)) +
           Vector3(0, 0.012F, 0);
}

/// Down to the forehead's middle.
constexpr float capDown = 0.014F;
Vector3 InCap(Vector3 p) { return InHat(p) + Vector3(0, capDown, 0); }
constexpr Vector3 capRadii(0.1190F, 0.1180F, 0.1235F);
/// A cap with a long peak.
Garment Cap() {
    const Color red{0.80F, 0.29F, 0.27F, 1};
    auto solid = [](Vector3 p) {
        Vector3 q = InCap(p);
        float crown = std::max(Egg(q, {0, -0.012F, -0.001F}, capRadii), -q.y);
        // The peak grows out of the edge from temple to temple, and bends down at its sides.
        float outline = glm::length(engine::Vector2(q.x / 0.088F, (q.z - 0.080F) / 0.112F)) - 1;
        float inside = 0.97F - glm::length(engine::Vector2(q.x / capRadii.x, q.z / capRadii.z));
        float aside = std::max(std::abs(q.x) - 0.020F, 0.0F);
        float ahead = std::max(q.z - 0.10F, 0.0F);
        float bend = q.y - 0.0020F + 3.4F * aside * aside * std::clamp(-2 * inside, 0.0F, 1.0F) +
                     0.24F * ahead;
        float peak =
            std::max({std::abs(bend) - 0.0028F, outline * 0.08F, 0.04F - q.z, inside * 0.12F});
        float button = Egg(q, {0, 0.1065F, -0.001F}, {0.0075F, 0.0040F, 0.0075F});
        return std::min(Join(crown, peak, 0.003F), button);
    };
    Pattern made{.name = "HAT_01",
                 .solid = solid,
                 .openings = {},
                 .least = {-0.16F, 0.93F, -0.18F},
                 .most = {0.16F, 1.13F, 0.23F},
                 .paint =
                     [=](Vector3 p, Vector3) {
                         Vector3 q = InCap(p);
                         Color color = red;
                         // Six parts with seams between them, and a badge.
                         float turn = std::atan2(q.x, q.z) * 3 / pi;
                         float seam = std::abs(turn - std::round(turn)) * 0.12F;
                         bool isPeak = q.z > 0.118F || q.y < 0.006F;
                         if (!isPeak && seam < 0.0012F) color = {0.68F, 0.22F, 0.21F, 1};
                         float badge = glm::length(engine::Vector2(q.x, q.y - 0.045F)) - 0.0155F;
                         if (q.z > 0 && badge < 0) color = {0.98F, 0.95F, 0.88F, 1};
                         if (q.z > 0 && badge < -0.004F) color = {0.93F, 0.66F, 0.30F, 1};
                         return color;
                     },
                 .corners = 2000,
                 .cell = 0.0024F};
    // A band rounds its edge, from one end of the peak to the other.
    std::vector<Vector3> edge;
    for (int i = 0; i <= 56; ++i) {
        float angle = pi * (0.22F + 1.56F * float(i) / 56);
        Vector3 q(capRadii.x * std::sin(angle) * 0.994F, -0.0115F - capDown,
                  capRadii.z * std::cos(angle) * 0.994F - 0.001F);
        edge.push_back(engine::AngleAxis(-9, {1, 0, 0}) * q + Vector3(0, 1.000F, -0.008F));
    }
    made.trims = {{Tube(edge, 0.0028F, false), {0.72F, 0.25F, 0.235F, 1}}};
    return OnHair(std::move(made), -capDown);
}

/// Down to the brows and over the tips of the ears.
constexpr float beanieDown = 0.035F;
/// Knitted, with a turned-up edge and a pompom.
Garment Beanie() {
    const Color oat{0.90F, 0.84F, 0.74F, 1};
    auto solid = [](Vector3 p) {
        Vector3 q = InHat(p) + Vector3(0, beanieDown, 0);
        float turn = std::atan2(q.x, q.z);
        float knit = 0.0010F * std::sin(turn * 44);
        float crown = std::max(Egg(q, {0, 0.000F, -0.002F}, {0.1175F, 0.1180F, 0.1225F}), -q.y);
        float around = glm::length(engine::Vector2(q.x / 0.1215F, (q.z + 0.002F) / 0.1265F)) - 1;
        // Turned up, with round edges.
        engine::Vector2 off(std::abs(around) * 0.12F - 0.0022F, std::abs(q.y - 0.017F) - 0.0115F);
        float edge = glm::length(glm::max(off, engine::Vector2(0))) - 0.0050F;
        float wool = 0.0022F * std::sin(q.x * 420) * std::sin(q.y * 420) * std::sin(q.z * 420);
        float pompom = Ball(q, {0, 0.1340F, -0.002F}, 0.0240F) + wool;
        return Join(Join(crown, edge, 0.004F) + knit, pompom, 0.002F);
    };
    Pattern made{.name = "HAT_02",
                 .solid = solid,
                 .openings = {},
                 .least = {-0.16F, 0.90F, -0.18F},
                 .most = {0.16F, 1.18F, 0.16F},
                 .paint =
                     [=](Vector3 p, Vector3) {
                         Vector3 q = InHat(p) + Vector3(0, beanieDown, 0);
                         float rib = 0.5F + 0.5F * std::sin(std::atan2(q.x, q.z) * 44);
                         float dark = q.y > 0.115F ? 0.0F : 0.14F * rib;
                         return Color{oat.r * (1 - dark), oat.g * (1 - dark), oat.b * (1 - dark),
                                      1};
                     },
                 .corners = 2600,
                 .cell = 0.0028F};
    return OnHair(std::move(made), 0.010F - beanieDown);
}

const Color strapBrown{0.50F, 0.34F, 0.26F, 1};

/// On the back, whatever the arms do.
BoneWeights OnBack(Vector3 p) {
    static const auto high = uint16_t(BoneNumber("chestUpper_scale"));
    static const auto low = uint16_t(BoneNumber("chest_scale"));
    float share = Smooth(0.63F, 0.72F, p.y);
    return {{high, low, 0, 0}, {share, 1 - share, 0, 0}};
}

/// A rucksack between the shoulder blades.
Garment Bag() {
    const Color yellow{0.97F, 0.78F, 0.38F, 1};
    auto box = [](Vector3 p, Vector3 at, Vector3 half, float round) {
        Vector3 q = glm::abs(p - at) - half + round;
        return glm::length(glm::max(q, Vector3(0))) + std::min(std::max({q.x, q.y, q.z}), 0.0F) -
               round;
    };
    return Sew({.name = "BAG_00",
                .solid =
                    [=](Vector3 p) {
                        float bag = box(p, {0, 0.676F, -0.101F}, {0.072F, 0.084F, 0.038F}, 0.028F);
                        float pocket =
                            box(p, {0, 0.644F, -0.139F}, {0.050F, 0.037F, 0.014F}, 0.012F);
                        return Join(bag, pocket, 0.004F);
                    },
                .openings = {},
                .least = {-0.10F, 0.56F, -0.19F},
                .most = {0.10F, 0.79F, -0.05F},
                .paint = [=](Vector3, Vector3) { return yellow; },
                .corners = 600,
                .cell = 0.0036F,
                .weightsAt = OnBack});
}
/// Over the shoulders and back under the arms.
Garment Straps() {
    auto band = [](Vector3 p) {
        float low = std::max(0.705F - p.y, 0.0F);
        float down = 0.0090F - std::abs(std::abs(p.x) - 0.060F - 6 * low * low);
        down = std::min(down, p.y - 0.640F);
        float back = 0.0085F - std::abs(p.y - 0.646F);
        back = std::min({back, 0.030F - p.z, std::abs(p.x) - 0.03F});
        return std::max(down, back);
    };
    return Sew({.name = "BAG_00",
                .solid =
                    [](Vector3 p) {
                        return Join(TrunkAt(p), std::max(ArmAt(p), 0.700F - p.y), 0.03F) - 0.0200F;
                    },
                .openings = {band},
                .least = {-0.14F, 0.60F, -0.13F},
                .most = {0.14F, 0.82F, 0.13F},
                .paint = [](Vector3, Vector3) { return strapBrown; },
                .hemColor = {0.42F, 0.28F, 0.21F, 1},
                .hem = 0.0014F,
                .corners = 600,
                .cell = 0.0034F,
                .weightsAt = OnBack});
}

/// Hoops that swing below the ears.
Garment Earrings() {
    const Color gold{0.98F, 0.82F, 0.46F, 1};
    Surface hoops;
    Garment garment{.name = "EAR_00"};
    for (float side : {-1.0F, 1.0F}) {
        Vector3 ear(side * 0.1045F, 0.8835F, -0.002F);
        std::vector<Vector3> ring;
        for (int i = 0; i < 24; ++i) {
            float turn = float(i) / 24 * 2 * pi;
            ring.push_back(ear + Vector3(side * 0.0025F, -0.0120F + 0.0125F * std::cos(turn),
                                         0.0125F * std::sin(turn)));
        }
        hoops.Add(Tube(ring, 0.0015F, true));
        hoops.Add(SkinOf([ear](Vector3 p) { return Ball(p, ear, 0.0030F); }, ear - 0.005F,
                         ear + 0.005F, 0.0011F));
        garment.loose.push_back(
            {std::string(side < 0 ? "earL" : "earR") + "_physics_6_30_16", "head", ear});
    }
    garment.geometry = Skinned(hoops);
    auto own = uint16_t(Skeleton().size());
    for (size_t i = 0; i < hoops.points.size(); ++i) {
        garment.geometry.weights[i] = Only(uint16_t(own + (hoops.points[i].x > 0 ? 1 : 0)));
        garment.geometry.uv[i] = {0.5F, 0.5F};
    }
    garment.texture = engine::Image(4, 4);
    const float channels[] = {gold.r, gold.g, gold.b, 1};
    for (size_t i = 0; i < garment.texture.pixels.size(); ++i)
        garment.texture.pixels[i] = uint8_t(channels[i % 4] * 255 + 0.5F);
    return garment;
}

}  // namespace

std::vector<Garment> Accessories() {
    return {Hat(), Cap(), Beanie(), Together(Bag(), Straps()), Earrings()};
}
