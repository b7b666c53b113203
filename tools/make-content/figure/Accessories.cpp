#include "tools/make-content/figure/Accessories.h"

#include <numbers>

#include "tools/make-content/common/Skeleton.h"
#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Cloth.h"
#include "tools/make-content/figure/Hair.h"
#include "tools/make-content/figure/Tailor.h"

using engine::BoneWeights;
using engine::Color;
using namespace field;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

BoneWeights Only(uint16_t bone) { return {{bone, 0, 0, 0}, {1, 0, 0, 0}}; }

/// A point as hats see it, which sit a little to the back: their base is where hair begins to be hidden.
const Vector3 hatMiddle(0, 0.98815F, -0.00612F);
Vector3 InHat(Vector3 p) { return engine::AngleAxis(9, {1, 0, 0}) * (p - hatMiddle); }
Vector3 OutOfHat(Vector3 q) { return engine::AngleAxis(-9, {1, 0, 0}) * q + hatMiddle; }

/// Behind, hats come down to where the head goes over into the neck.
Vector3 DownBehind(Vector3 q, float by) {
    const float low = Smooth(0.075F, 0.005F, q.y);
    const float behind = BehindAt(q.z) * low * by;
    // As straight down as what hangs there.
    q.z -= 0.30F * hatDip * behind;
    q.y -= hatDip * behind;
    return q;
}

/// A surface of rows, from a hat's top over its edge to the inside. How far along a row a point lies is told by an
/// angle, from the front towards +x.
struct Wound {
    size_t rows;
    std::function<Vector3(float turn, size_t row)> at;
    std::function<Color(float turn, size_t row, float next)> paint;
    int columns = 72;
    float from = -pi;
    float to = pi;
    /// How much of the way down behind it goes.
    float dips = 1;

    Vector3 At(float turn, size_t row) const { return DownBehind(at(turn, row), dips); }
};

/// The texture's width is the way around, its height goes from row to row.
engine::Image Drawn(const Wound& wound) {
    engine::Image image(512, 256);
    for (int y = 0; y < image.height; ++y) {
        const float row = (float(y) + 0.5F) / float(image.height) * float(wound.rows - 1);
        for (int x = 0; x < image.width; ++x) {
            const float share = (float(x) + 0.5F) / float(image.width);
            const Color color = wound.paint(glm::mix(wound.from, wound.to, share), size_t(row),
                                            row - std::floor(row));
            uint8_t* pixel = &image.pixels[size_t(y * image.width + x) * 4];
            const float channels[] = {color.r, color.g, color.b, 1};
            for (size_t k = 0; k < 4; ++k) pixel[k] = uint8_t(channels[k] * 255 + 0.5F);
        }
    }
    return image;
}

Garment Made(const std::string& name, const Wound& wound) {
    Garment piece{.name = name};
    engine::Geometry& cloth = piece.geometry;
    cloth.parts.resize(1);
    const auto columns = uint32_t(wound.columns);
    const size_t last = wound.rows - 1;
    for (size_t row = 0; row <= last; ++row) {
        for (uint32_t column = 0; column <= columns; ++column) {
            const float share = float(column) / float(columns);
            const float turn = glm::mix(wound.from, wound.to, share);
            const Vector3 down =
                wound.At(turn, std::min(row + 1, last)) - wound.At(turn, row > 0 ? row - 1 : 0);
            const Vector3 aside = wound.At(turn + 0.01F, row) - wound.At(turn - 0.01F, row);
            const Vector3 out = glm::cross(down, aside);
            const bool isFlat = glm::length(out) < 1e-9F;
            cloth.positions.push_back(OutOfHat(wound.At(turn, row)));
            cloth.normals.push_back(engine::AngleAxis(-9, {1, 0, 0}) *
                                    (isFlat ? Vector3(0, 1, 0) : glm::normalize(out)));
            cloth.uv.emplace_back(share, float(row) / float(last));
            const auto a = uint32_t(cloth.positions.size() - 1);
            if (row == last || column == columns) continue;
            const uint32_t below = a + columns + 1;
            for (uint32_t corner : {a, below, a + 1, a + 1, below, below + 1})
                cloth.parts[0].push_back(corner);
        }
    }
    cloth.weights.assign(cloth.positions.size(), Only(uint16_t(BoneNumber("hairAll"))));
    AddShade(cloth, HeadAt, {0.68F, 0.57F, 0.55F, 1});
    piece.texture = Drawn(wound);
    return piece;
}

/// Hats are as wide as full hair. On hair that lies close to the head they do so, too: inwards, behind and at the sides.
engine::Shape CloseOf(const engine::Geometry& hat, float lowest) {
    engine::Shape close{.name = "close"};
    for (size_t i = 0; i < hat.positions.size(); ++i) {
        const Vector3 q = InHat(hat.positions[i]);
        const Vector3 way = glm::normalize(Vector3(q.x, 0, q.z));
        const float share = Smooth(0.060F, -0.005F, q.y) * Smooth(0.70F, 0.10F, way.z);
        if (share <= 0) continue;
        // The hat's wall at this place, whatever stands off from it.
        const float height = std::clamp(q.y, lowest - BehindAt(q.z) * hatDip, 0.0F);
        const float gap = glm::mix(0.0140F, 0.0085F, Smooth(-0.015F, -0.055F, height));
        float in = 0;
        for (int round = 0; round < 6; ++round) {
            const float wall = 0.1190F / std::hypot(way.x, way.z * 0.955F) - 0.3F * height;
            in += FaceAt(OutOfHat(way * (wall - in) + Vector3(0, height, 0))) - gap;
        }
        // What lies close already, as a crown's upper part does, stays outside of the head.
        const float far = FaceAt(hat.positions[i]);
        in = std::min(in * share, std::max(far - (0.0100F + 0.15F * far), 0.0F));
        if (in <= 0) continue;
        close.indices.push_back(uint32_t(i));
        close.positions.push_back(engine::AngleAxis(-9, {1, 0, 0}) * (way * -in));
    }
    return close;
}

/// What a hat covers of the hair isn't drawn: from so far above the line that all hats share. Of the head, only what
/// lies above the hat's lining isn't: who looks up from below sees the rest.
Garment OnHair(Garment hat, const Field& solid, float from = 0) {
    hat.marks = {{"COVERS_hair", {0, from, 0}}};
    hat.shapes.push_back(CloseOf(hat.geometry, std::min(from, 0.0F)));
    hat.covers = [solid](Vector3 p) { return solid(InHat(p)) + 0.003F; };
    return hat;
}

/// On a ring around the head, which is longer than wide.
Vector3 Around(float turn, float radius, float height) {
    return {radius * std::sin(turn), height, radius * std::cos(turn) / 0.955F};
}

/// A bucket hat.
Garment Hat() {
    static constexpr engine::Vector2 outline[] = {
        {0.0005F, 0.0880F},  {0.0400F, 0.0875F},  {0.0780F, 0.0855F},  {0.0960F, 0.0830F},
        {0.1030F, 0.0795F},  {0.1062F, 0.0735F},  {0.1080F, 0.0640F},  {0.1130F, 0.0380F},
        {0.1180F, 0.0120F},  {0.1188F, 0.0075F},  {0.1215F, 0.0045F},  {0.1340F, -0.0070F},
        {0.1480F, -0.0205F}, {0.1610F, -0.0335F}, {0.1636F, -0.0365F}, {0.1630F, -0.0390F},
        {0.1596F, -0.0372F}, {0.1400F, -0.0170F}, {0.1190F, 0.0030F},  {0.1150F, 0.0160F},
        {0.0500F, 0.0600F}};
    // Its brim goes down farther anyway.
    Wound wound{.rows = std::size(outline), .dips = 0.75F};
    wound.at = [](float turn, size_t row) {
        const engine::Vector2 place = outline[row];
        // Cloth is never quite even.
        const float brim = Smooth(0.1220F, 0.1600F, place.x);
        const float wave = 0.0022F * std::sin(3 * turn + 0.8F) + 0.0012F * std::sin(5 * turn);
        return Around(turn, place.x, place.y + brim * wave);
    };
    wound.paint = [](float, size_t row, float next) {
        const Color sage{0.72F, 0.79F, 0.68F, 1};
        // Seams run round the top's edge and the brim.
        float dark = 0;
        if (row == 4 || row == 9) dark = 0.13F * Smooth(0.5F, 0.2F, std::abs(next - 0.5F));
        if (row >= 10 && row <= 13)
            dark = 0.07F * Smooth(0.16F, 0.05F, std::abs(std::remainder(next * 2, 1.0F)));
        return Color{sage.r * (1 - dark), sage.g * (1 - dark), sage.b * (1 - dark), 1};
    };
    return OnHair(
        Made("HAT_00", wound),
        [](Vector3 q) {
            const float around = glm::length(engine::Vector2(q.x, q.z * 0.955F));
            return std::max({around - 0.1170F + 0.12F * q.y, q.y - 0.086F, 0.050F - q.y});
        },
        0.004F);
}

/// Down to the forehead's middle.
constexpr float capDown = 0.014F;
constexpr Vector3 capRadii(0.1190F, 0.1040F, 0.1235F);
constexpr Color capRed{0.80F, 0.29F, 0.27F, 1};
constexpr Color peakShade{0.56F, 0.19F, 0.18F, 1};
/// From temple to temple, and how high its seam's arch begins above the crown's edge.
constexpr float peakSide = 0.88F;
float PeakSeam(float turn) {
    const float side = std::clamp(turn / peakSide, -1.0F, 1.0F);
    return 0.016F * (1 - side * side);
}
/// Six parts with seams between them, over a band.
Garment Crown() {
    constexpr size_t dome = 14;
    // Then come the edge, the inside of it, and what closes the gap to the head.
    static constexpr engine::Vector2 edge[] = {
        {0, 0}, {0.0020F, -0.0025F}, {0.0050F, 0.0060F}, {0.0400F, 0.0450F}, {0.1150F, 0.0520F}};
    Wound wound{.rows = dome + std::size(edge)};
    wound.at = [](float turn, size_t row) {
        const float down = std::min(float(row) / dome, 1.0F) * pi / 2;
        const float seam = std::abs(std::remainder(turn, pi / 3));
        const engine::Vector2 in = edge[row > dome ? row - dome : 0];
        const float wide =
            std::sin(down) + 0.0005F - 0.012F * Smooth(0.10F, 0, seam) * std::sin(2 * down);
        return Vector3((capRadii.x - in.x) * wide * std::sin(turn),
                       capRadii.y * std::cos(down) + in.y - capDown,
                       (capRadii.z - in.x) * wide * std::cos(turn));
    };
    wound.paint = [](float turn, size_t row, float next) {
        const float down = std::min((float(row) + next) / dome, 1.0F) * pi / 2;
        const float seam = std::abs(std::remainder(turn, pi / 3)) * std::sin(down);
        float dark = 0.16F * Smooth(0.016F, 0.006F, seam);
        if (row + 1 >= dome) dark = 0.20F;
        // Light in front: there the peak stands out against it.
        const bool isFront = std::abs(turn) < pi / 3;
        Color cloth = isFront ? Color{0.96F, 0.92F, 0.84F, 1} : capRed;
        // What is below the peak belongs to its shade: who looks up shows one deep peak and no stripe on a light band.
        const float height = row < dome ? capRadii.y * std::cos(down) : 0;
        const float below = Smooth(0.0015F, -0.0015F, height - PeakSeam(turn));
        if (std::abs(turn) < peakSide) cloth = cloth::Mix(cloth, peakShade, below);
        if (row > dome) cloth = peakShade;
        const Color red{cloth.r * (1 - dark), cloth.g * (1 - dark), cloth.b * (1 - dark), 1};
        // A badge in front.
        const engine::Vector2 badge(turn * std::sin(down), down - 1.13F);
        const float far = glm::length(badge) * 0.117F;
        const Color rim = cloth::Mix(red, capRed, Smooth(0.0160F, 0.0148F, far));
        return cloth::Mix(rim, {0.93F, 0.66F, 0.30F, 1}, Smooth(0.0118F, 0.0106F, far));
    };
    return Made("HAT_01", wound);
}
/// It grows out of the edge from temple to temple, and bends down at its sides.
Garment Peak() {
    constexpr size_t half = 7;
    Wound wound{.rows = 2 * half + 1, .columns = 32, .from = -peakSide, .to = peakSide};
    wound.at = [](float turn, size_t row) {
        const float side = std::clamp(turn / peakSide, -1.0F, 1.0F);
        const bool isBelow = row > half;
        const float out = std::sin(float(isBelow ? 2 * half - row : row) / half * pi / 2);
        const float ahead = 0.074F * std::pow(1 - side * side, 0.50F) * out;
        const float thick = 0.0012F * (isBelow ? -1.0F : 1.0F) * std::sqrt(1 - out * out);
        // Its seam is an arch, and it goes so far down that one sees it from the front.
        const Vector3 root(capRadii.x * 0.980F * std::sin(turn), PeakSeam(turn) - capDown,
                           capRadii.z * 0.980F * std::cos(turn));
        const float bend = 0.60F * ahead + 3.2F * ahead * root.x * root.x / 0.09F;
        return root + Vector3(0.10F * root.x * ahead / 0.070F, thick + 0.0010F - bend, ahead);
    };
    wound.paint = [](float, size_t row, float next) {
        const float line = std::abs(std::remainder((float(row) + next) * 0.5F, 1.0F));
        // Lighter than the band above, and lightest along its edge: else it can't be told from the crown.
        const float toEdge = float(row > half ? 2 * half - row : row) / half;
        const float dark = row > half ? 0.26F
                                      : 0.10F * Smooth(0.30F, 0.0F, toEdge) -
                                            0.14F * Smooth(0.70F, 0.95F, toEdge) +
                                            0.06F * Smooth(0.10F, 0.04F, line);
        return Color{0.80F * (1 - dark), 0.29F * (1 - dark), 0.27F * (1 - dark), 1};
    };
    return Made("HAT_01", wound);
}
/// A small ball on a hat, in one colour.
Garment Pompom(const std::string& name, Vector3 at, Vector3 size, float wool, Color color) {
    constexpr size_t rows = 17;
    Wound wound{.rows = rows, .columns = 28};
    wound.at = [=](float turn, size_t row) {
        const float down = float(row) / (rows - 1) * pi;
        // The same on both sides, so that it closes behind.
        const float way = std::round(std::abs(turn) / (2 * pi) * 28);
        const float wild = std::sin(way * 12.9898F + float(row) * 78.233F) * 437.58F;
        const float tuft = 1 + wool * (wild - std::floor(wild) - 0.5F) * std::sin(down);
        return at + size * tuft *
                        Vector3(std::sin(down) * std::sin(turn), std::cos(down),
                                std::sin(down) * std::cos(turn));
    };
    wound.paint = [color](float, size_t, float) { return color; };
    Garment ball = Made(name, wound);
    for (size_t i = 0; i < ball.geometry.positions.size(); ++i)
        ball.geometry.normals[i] = glm::normalize(ball.geometry.positions[i] - OutOfHat(at));
    return ball;
}
/// A cap with a long peak.
Garment Cap() {
    const Vector3 top(0, capRadii.y - capDown, 0);
    Garment whole =
        Together(Together(Crown(), Peak()),
                 Pompom("HAT_01", top, {0.0075F, 0.0035F, 0.0075F}, 0, {0.70F, 0.24F, 0.23F, 1}));
    return OnHair(
        std::move(whole),
        [](Vector3 q) {
            return std::max(Egg(q, {0, -capDown, 0}, capRadii), 0.045F - capDown - q.y);
        },
        -capDown);
}

/// Down to the brows and over the tips of the ears.
constexpr float beanieDown = 0.035F;
/// Knitted, with a turned-up edge and a pompom.
Garment Beanie() {
    static constexpr int ribs = 40;
    static constexpr engine::Vector2 edge[] = {
        {0.1172F, 0.0370F}, {0.1200F, 0.0385F}, {0.1232F, 0.0365F}, {0.1248F, 0.0300F},
        {0.1252F, 0.0180F}, {0.1246F, 0.0070F}, {0.1225F, 0.0010F}, {0.1195F, 0.0005F},
        {0.1175F, 0.0060F}, {0.1165F, 0.0160F}, {0.0800F, 0.0600F}};
    static constexpr size_t dome = 12;
    Wound wound{.rows = dome + std::size(edge), .columns = ribs * 4};
    wound.at = [](float turn, size_t row) {
        engine::Vector2 place;
        if (row < dome) {
            const float down = 0.02F + float(row) / (dome - 1) * 1.23F;
            place = {0.1165F * std::sin(down), 0.1200F * std::cos(down)};
        } else {
            place = edge[row - dome];
        }
        const float knit = 0.0013F * std::cos(turn * ribs) * Smooth(0.012F, 0.070F, place.x);
        const bool isInside = row + 4 >= dome + std::size(edge);
        const Vector3 p = Around(turn, place.x + (isInside ? 0 : knit), place.y);
        return p - Vector3(0, beanieDown, 0);
    };
    const Color oat{0.90F, 0.84F, 0.74F, 1};
    wound.paint = [oat](float turn, size_t row, float) {
        float dark = 0.15F * (0.5F - 0.5F * std::cos(turn * ribs));
        if (row + 2 >= dome && row <= dome) dark += 0.12F;
        return Color{oat.r * (1 - dark), oat.g * (1 - dark), oat.b * (1 - dark), 1};
    };
    Garment whole = Together(Made("HAT_02", wound), Pompom("HAT_02", {0, 0.1360F - beanieDown, 0},
                                                           Vector3(0.0235F), 0.15F, oat));
    return OnHair(
        std::move(whole),
        [](Vector3 q) {
            const float height = q.y + beanieDown;
            return std::max(Egg({q.x, height, q.z}, {}, {0.1165F, 0.1200F, 0.1220F}),
                            0.055F - height);
        },
        0.003F - beanieDown);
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
        // In front they turn aside to go under the arms; behind, the bag hides where they end.
        const float low = std::max(0.705F - p.y, 0.0F) * Smooth(-0.020F, 0.010F, p.z);
        float down = 0.0090F - std::abs(std::abs(p.x) - 0.060F - 6 * low * low);
        down = std::min(down, p.y - 0.640F);
        float back = 0.0085F - std::abs(p.y - 0.646F);
        back = std::min({back, 0.030F - p.z, std::abs(p.x) - 0.03F});
        return std::max(down, back);
    };
    return Sew({.name = "BAG_00",
                .solid =
                    [](Vector3 p) {
                        const float chest =
                            Join(TrunkAt(p), std::max(ArmAt(p), 0.700F - p.y), 0.03F) - 0.0200F;
                        // Close on a jacket's shoulders, which are flatter than that.
                        float jacket = Join(cloth::TrunkCloth(p, 0.0185F, 0.0200F),
                                            cloth::SleeveAt(p, 0.0400F, 0.0350F, 0.0310F), 0.020F);
                        // With its lapels and its collar.
                        jacket = Join(jacket,
                                      cloth::NeckRing(p, 0.0455F, 0.0130F, 0.0115F, 0.788F, 0.757F),
                                      0.005F);
                        return glm::mix(chest, jacket - 0.0050F, Smooth(0.715F, 0.750F, p.y));
                    },
                .openings = {band},
                .least = {-0.14F, 0.60F, -0.13F},
                .most = {0.14F, 0.82F, 0.13F},
                .paint = [](Vector3, Vector3) { return strapBrown; },
                .hemColor = {0.42F, 0.28F, 0.21F, 1},
                .hem = 0.0014F,
                .corners = 600,
                .cell = 0.0034F,
                .weightsAt =
                    [](Vector3 p) {
                        // On the shoulders they go with these.
                        return cloth::Mixed(OnBack(p), cloth::SkinWeights(p, true),
                                            0.8F * Smooth(0.715F, 0.750F, p.y));
                    }});
}

/// Hoops that swing below the ears.
Garment Earrings() {
    const Color gold{0.98F, 0.82F, 0.46F, 1};
    Surface hoops;
    Garment garment{.name = "EAR_00"};
    for (float side : {-1.0F, 1.0F}) {
        Vector3 ear(side * 0.0935F, 0.8905F, -0.002F);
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
