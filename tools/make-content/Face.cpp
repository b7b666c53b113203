/*
 * Makes the pieces that fill the openings of the body's surface for eyes and mouth, and the colors
 * of eyes and skin. The pieces find an opening as the loop of edges nearest to a known center,
 * then join rows of points along that loop into bands, so they need a body whose openings are
 * still there. Inside the mouth, each piece has one flat color from a small patch of the skin's
 * texture, which AddMouthPatches puts there. InsideAt repeats the measures of these pieces to tell
 * which one a point belongs to, so both must change together.
 */
#include "tools/make-content/Face.h"

#include <algorithm>
#include <array>
#include <numbers>

#include "tools/make-content/Body.h"
#include "tools/make-content/Paint.h"
#include "tools/make-content/Skeleton.h"

using engine::BoneWeights;
using engine::Color;
using engine::Geometry;
using engine::Vector2;
using engine::Vector3;
using field::Egg;
using field::Smooth;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

// One bone has the full weight. The other three slots name bone 0 but weigh nothing.
BoneWeights Only(std::string_view bone) {
    return {{uint16_t(BoneNumber(bone)), 0, 0, 0}, {1, 0, 0, 0}};
}

/// The hole whose middle is nearest to a point.
std::vector<uint32_t> HoleAt(const Surface& body, Vector3 at) {
    // Stays empty if the surface has no edges. The callers' loops then run zero times and add
    // nothing for that opening.
    std::vector<uint32_t> best;
    float least = 1e9F;
    for (auto& hole : Edges(body)) {
        Vector3 middle;
        // Each corner adds its share of the average, so the sum is the loop's middle without a
        // division at the end.
        for (uint32_t corner : hole) middle += body.points[corner] / float(hole.size());
        float distance = glm::distance(middle, at);
        if (distance < least) {
            least = distance;
            best = std::move(hole);
        }
    }
    return best;
}

Color Mix(Color a, Color b, float share) {
    return {a.r + (b.r - a.r) * share, a.g + (b.g - a.g) * share, a.b + (b.b - a.b) * share, 1};
}

}  // namespace

// --- Eyes ------------------------------------------------------------------------------------------

Geometry Eyes() {
    constexpr int rings = 14;
    constexpr int sides = 28;
    Geometry eyes;
    eyes.parts.resize(1);
    for (bool right : {false, true}) {
        auto first = uint32_t(eyes.positions.size());
        Vector3 center = EyeCenter(right);
        // Makes 15 rows of 28 points per eye, from the front pole out to 0.55 pi, about 99
        // degrees. All points of row 0 lie on the pole, so one of the two triangles in each of its
        // squares has no area.
        for (int ring = 0; ring <= rings; ++ring) {
            // Only the front half is ever seen.
            float tilt = float(ring) / rings * pi * 0.55F;
            for (int side = 0; side < sides; ++side) {
                float turn = float(side) / sides * 2 * pi;
                Vector3 way(std::sin(tilt) * std::cos(turn), std::sin(tilt) * std::sin(turn),
                            std::cos(tilt));
                // Flatter than a ball in front: lids that are half closed cut the way short.
                Vector3 flat(way.x, way.y, 0);
                // Pushes the pole back by the full 0.0036 and fades to nothing where the squared
                // distance from the axis reaches 0.5, which is 45 degrees from the front.
                float in = std::max(1 - glm::dot(flat, flat) / 0.5F, 0.0F) * 0.0036F;
                eyes.positions.push_back(center + way * eyeRadius - Vector3(0, 0, in));
                eyes.normals.push_back(way);
                // The right eye's u runs from 0 to 1 and the left one's from 1 to 2, so both show
                // the same picture only if the texture repeats.
                eyes.uv.emplace_back(way.x / 2 + (right ? 0.5F : 1.5F), way.y / 2 + 0.5F);
                eyes.weights.push_back(Only(right ? "eye_R" : "eye_L"));
            }
        }
        for (uint32_t ring = 0; ring < rings; ++ring) {
            for (uint32_t side = 0; side < sides; ++side) {
                // Joins the last side to the first: after side 27 comes 0. No points are doubled
                // at the seam.
                uint32_t next = (side + 1) % sides;
                uint32_t a = first + ring * sides + side;
                uint32_t b = first + ring * sides + next;
                uint32_t c = a + sides;
                uint32_t d = b + sides;
                for (uint32_t corner : {a, c, b, b, c, d}) eyes.parts[0].push_back(corner);
            }
        }
    }
    return eyes;
}

engine::Image EyeTexture() {
    constexpr int size = 512;
    engine::Image image(size, size);
    const Color white{0.985F, 0.98F, 0.985F, 0};
    const Color shade{0.78F, 0.78F, 0.87F, 0};
    auto gray = [](float light) { return Color{light, light, light, 1}; };
    // Blends alpha too, unlike Mix, which sets it to 1. Alpha ends up as 1 on the gray iris and 0
    // on the white and the two highlights.
    auto mix = [](Color a, Color b, float share) {
        return Color{a.r + (b.r - a.r) * share, a.g + (b.g - a.g) * share,
                     a.b + (b.b - a.b) * share, a.a + (b.a - a.a) * share};
    };
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            // Counts from the middle of the picture, -0.5 to 0.5, and takes each pixel at its
            // center.
            Vector2 p((float(x) + 0.5F) / size - 0.5F, (float(y) + 0.5F) / size - 0.5F);
            // Distance from an ellipse's center in units of its radii: below 1 inside, 1 on its
            // outline.
            auto ball = [p](Vector2 center, Vector2 radii) {
                return glm::length((p - center) / radii);
            };
            // Lids throw a soft shadow on the upper part.
            Color color = mix(white, shade, Smooth(0.03F, 0.30F, p.y));
            float iris = ball({0, 0.002F}, {0.282F, 0.308F});
            // Light falls through it: dark above, bright below.
            float light = 0.78F - 0.60F * Smooth(-0.22F, 0.18F, p.y);
            // A whole number of waves around the circle, 34, so the rays meet without a seam where
            // atan2 jumps from pi to -pi.
            float rays = 0.5F + 0.5F * std::sin(std::atan2(p.y, p.x) * 34);
            light += 0.05F * rays * Smooth(0.45F, 0.75F, iris);
            light += 0.30F * Smooth(1, 0.3F, ball({0, -0.185F}, {0.18F, 0.090F}));
            // The dark rim and then the pupil multiply what was added before, so neither rays nor
            // glow can brighten them. The pupil keeps 3 percent of the light.
            light *= 1 - 0.85F * Smooth(0.80F, 0.97F, iris);
            light *= 1 - 0.97F * Smooth(0.50F, 0.42F, iris);
            color = mix(color, gray(light), Smooth(1.01F, 0.985F, iris));
            // Highlights come last, so that they lie over iris and pupil.
            color = mix(color, {1, 1, 1, 0},
                        Smooth(1.04F, 0.94F, ball({-0.105F, 0.130F}, {0.078F, 0.085F})));
            color = mix(color, {1, 1, 1, 0},
                        0.9F * Smooth(1.06F, 0.9F, ball({0.115F, -0.12F}, {0.036F, 0.038F})));
            uint8_t* pixel = &image.pixels[size_t(y * size + x) * 4];
            const float channels[] = {color.r, color.g, color.b, color.a};
            // Adding 0.5 rounds instead of cutting off: 0.5 becomes 128. The clamp is needed
            // because the glow can lift the light above 1.
            for (size_t k = 0; k < 4; ++k)
                pixel[k] = uint8_t(std::clamp(channels[k], 0.0F, 1.0F) * 255 + 0.5F);
        }
    }
    return image;
}

Geometry LidEdges(const Surface& body) {
    Surface edges;
    for (bool right : {false, true}) {
        Vector3 center = EyeCenter(right);
        std::vector<uint32_t> hole = HoleAt(body, center + Vector3(0, 0, eyeRadius));
        auto first = uint32_t(edges.points.size());
        auto count = uint32_t(hole.size());
        for (uint32_t corner : hole) {
            Vector3 edge = body.points[corner];
            edges.points.push_back(edge);
            // The band's second row lies on the line from the edge to the eye's center, 0.0015
            // inside the eye's radius. Points are stored in pairs, so even offsets are the
            // opening's edge and odd ones the inner row.
            edges.points.push_back(center + glm::normalize(edge - center) * (eyeRadius - 0.0015F));
        }
        for (uint32_t i = 0; i < count; ++i) {
            uint32_t a = first + i * 2;
            // The remainder is taken before doubling: with 5 corners, the last one, i = 4, goes on
            // to pair 0 and closes the loop.
            uint32_t b = first + (i + 1) % count * 2;
            for (uint32_t corner : {a, a + 1, b, b, a + 1, b + 1})
                edges.triangles.push_back(corner);
        }
    }
    return Skinned(edges);
}

Geometry Lashes(const Surface& body) {
    Geometry lashes;
    lashes.parts.resize(1);
    for (bool right : {false, true}) {
        Vector3 center = EyeCenter(right);
        std::vector<uint32_t> hole = HoleAt(body, center + Vector3(0, 0, eyeRadius));
        auto first = uint32_t(lashes.positions.size());
        auto count = uint32_t(hole.size());
        for (uint32_t corner : hole) {
            Vector3 edge = body.points[corner];
            // The sign mirrors the left eye, so outward grows from the nose to the temple on both
            // sides.
            float outward = OpeningAt((right ? 1.0F : -1.0F) * (edge.x - center.x)).x;
            // The limit between upper and lower lashes is slightly tilted, higher at the outer
            // corner.
            bool upper = edge.y > center.y + 0.001F * outward;
            // Corners can lie a little beyond 1, where the root would get a negative number.
            float arch = std::sqrt(std::max(1 - outward * outward, 0.0F));
            // Thicker towards the outer corner, where they end in a small wing.
            float width = upper ? (0.0016F + 0.0018F * Smooth(-0.7F, 0.5F, outward)) *
                                      Smooth(-1.05F, -0.45F, outward) *
                                      (1 - 0.75F * Smooth(0.6F, 1.0F, outward))
                                : 0.0004F * arch;
            float wing = upper ? Smooth(0.45F, 1.0F, outward) * 0.0050F : 0;
            Vector3 away = glm::normalize(edge - center);
            Vector3 up(0, upper ? 1 : -1, 0);
            // Takes out the part that points away from the eye, so that width is measured along
            // the eye's surface and doesn't lift the lashes off it.
            up = glm::normalize(up - away * glm::dot(up, away));
            Vector3 side(right ? 1 : -1, 0.35F, 0);
            // The upper lashes start a little below the lid's edge, so that they overlap it
            // instead of leaving a gap.
            Vector3 inner = edge - up * (upper ? 0.0008F : 0.0F);
            Vector3 outer = edge + away * (upper ? 0.0024F : 0.0005F) + up * width + side * wing;
            for (const Vector3& point : {inner, outer}) {
                lashes.positions.push_back(point);
                lashes.normals.push_back(away);
                lashes.uv.emplace_back(0.5F, 0.5F);
                // Both points take the weights of the edge itself, so the lash keeps its width and
                // stays on the lid when it moves.
                lashes.weights.push_back(WeightsAt(edge));
            }
        }
        for (uint32_t i = 0; i < count; ++i) {
            uint32_t a = first + i * 2;
            uint32_t b = first + (i + 1) % count * 2;
            // Seen from both sides.
            for (uint32_t corner : {a, a + 1, b, b, a + 1, b + 1, a, b, a + 1, b, b + 1, a + 1}) {
                lashes.parts[0].push_back(corner);
            }
        }
    }
    return lashes;
}

// --- Mouth -----------------------------------------------------------------------------------------

namespace {
/// In the texture's lower margin, which charts leave free.
constexpr int patchSide = 6;
// Left is the patch's first column. Its rows are fixed, from 1 to patchSide.
struct Patch {
    int left;
    engine::Color32 color;
};
const Patch wallPatch{10, {115, 38, 43, 255}};
const Patch tonguePatch{30, {229, 115, 120, 255}};
const Patch teethPatch{50, {252, 250, 242, 255}};

Geometry Patched(const Surface& surface, const Patch& patch) {
    Geometry geometry = Skinned(surface);
    // Puts all points of a piece on the middle of its patch, so that filtering doesn't reach other
    // colors. For the wall that is pixel position (13, 4). The division by 1024 ties this to a
    // skin texture of that size.
    Vector2 middle(float(patch.left) + patchSide / 2.0F, 1 + patchSide / 2.0F);
    std::ranges::fill(geometry.uv, middle / 1024.0F);
    return geometry;
}
}  // namespace

void AddMouthPatches(engine::Image& skin) {
    // Has to run after the skin is painted, on the finished picture. It writes columns up to 55
    // and rows up to 6, so the picture must be larger than that.
    for (const Patch& patch : {wallPatch, tonguePatch, teethPatch}) {
        for (int y = 1; y <= patchSide; ++y) {
            for (int x = patch.left; x < patch.left + patchSide; ++x) {
                const uint8_t channels[] = {patch.color.r, patch.color.g, patch.color.b, 255};
                std::copy_n(channels, 4, &skin.pixels[size_t(y * skin.width + x) * 4]);
            }
        }
    }
}

Geometry MouthInside(const Surface& body) {
    std::vector<uint32_t> hole = HoleAt(body, MouthCenter() + Vector3(0, 0, 0.004F));
    Surface inside;
    auto count = uint32_t(hole.size());
    // How far a row lies behind the lips, and how much it scales the opening sideways and up and
    // down.
    struct Row {
        float depth;
        float width;
        float height;
    };
    // The first row changes nothing, so it lies exactly on the edge of the lips and leaves no gap.
    // The next ones widen upwards and downwards into a hollow, and the last one draws it together
    // to a tenth of its width.
    for (Row row : {Row{0, 1, 1},
                    {0.0030F, 0.95F, 1.0F},
                    {0.010F, 0.80F, 3},
                    {0.022F, 0.60F, 5},
                    {0.030F, 0.1F, 1}}) {
        for (uint32_t corner : hole) {
            Vector3 p = body.points[corner];
            Vector3 gap = p - MouthCenter();
            float x = gap.x / 0.0165F;
            // The curve on which the lips meet: -0.0010 in the middle, rising to 0.0022 at the
            // corners. Heights are scaled around it, so the hollow opens evenly to both sides.
            float line = 0.0032F * x * x - 0.0010F;
            // The row's height counts fully in the middle only. A height of 5 is 5 at x = 0 but 1
            // at the corners, so these stay narrow.
            float height = 1 + (row.height - 1) * std::sqrt(std::max(1 - x * x, 0.0F));
            inside.points.push_back(MouthCenter() + Vector3(gap.x * row.width,
                                                            line + (gap.y - line) * height,
                                                            gap.z - row.depth));
        }
    }
    for (uint32_t row = 0; row < 4; ++row) {
        for (uint32_t i = 0; i < count; ++i) {
            uint32_t a = row * count + i;
            uint32_t b = row * count + (i + 1) % count;
            // Two triangles per square, then the same two turned around, since the wall is seen
            // from both sides.
            for (uint32_t corner : {a, b, a + count, b, b + count, a + count, a, a + count, b, b,
                                    a + count, b + count}) {
                inside.triangles.push_back(corner);
            }
        }
    }
    // The tongue, and one band for the upper teeth.
    Surface tongue =
        SkinOf([](Vector3 p) { return Egg(p, TongueCenter(), {0.0100F, 0.0028F, 0.0130F}); },
               TongueCenter() - 0.016F, TongueCenter() + 0.016F, 0.0016F);
    Surface teeth;
    constexpr uint32_t columns = 10;
    for (uint32_t i = 0; i <= columns; ++i) {
        float x = (float(i) / columns - 0.5F) * 0.023F;
        for (float y : {0.0012F, 0.0062F}) {
            // The band curves back and up towards its ends. At x = 0.0115 it lies about 0.0053
            // further back and 0.0016 higher than in the middle.
            teeth.points.push_back(MouthCenter() +
                                   Vector3(x, y + 12 * x * x, -0.0060F - 40 * x * x));
        }
    }
    for (uint32_t i = 0; i < columns; ++i) {
        uint32_t a = i * 2;
        for (uint32_t corner :
             {a, a + 1, a + 2, a + 2, a + 1, a + 3, a, a + 2, a + 1, a + 2, a + 3, a + 1}) {
            teeth.triangles.push_back(corner);
        }
    }
    // Dark and even: both of its sides are seen.
    Geometry wall = Patched(inside, wallPatch);
    std::ranges::fill(wall.normals, Vector3(0, 0, 1));
    return Merged(
        std::array{std::move(wall), Patched(tongue, tonguePatch), Patched(teeth, teethPatch)});
}

Vector3 TongueCenter() { return MouthCenter() + Vector3(0, -0.0018F, -0.0215F); }

// --- Skin ------------------------------------------------------------------------------------------

Inside InsideAt(Vector3 p) {
    if (glm::distance(p, EyeCenter(p.x > 0)) < eyeRadius + 0.0005F) return Inside::LidEdge;
    Vector3 gap = p - MouthCenter();
    // The same curve as the band in MouthInside, with some room around it: the band's heights go
    // from 0.0012 to about 0.0078, its sides to 0.0115. Teeth and tongue are asked for before the
    // mouth, because they lie within its space.
    bool isTeeth = std::abs(gap.z + 0.0060F + 40 * gap.x * gap.x) < 0.0006F && gap.y > 0.0010F &&
                   gap.y < 0.0080F && std::abs(gap.x) < 0.0127F;
    if (isTeeth) return Inside::Teeth;
    if (Egg(p, TongueCenter(), {0.0100F, 0.0028F, 0.0130F}) < 0.0006F) return Inside::Tongue;
    bool nearMouth = glm::length(gap / Vector3(0.02F, 0.012F, 0.04F)) < 1;
    // Only points deeper than 0.0012 under the skin count as the mouth, so the lips themselves
    // remain skin.
    return nearMouth && BodyAt(p) < -0.0012F ? Inside::Mouth : Inside::Skin;
}

Color SkinAt(Vector3 p, bool isMadeUp) {
    Inside inside = InsideAt(p);
    if (inside == Inside::LidEdge) return {0.86F, 0.56F, 0.52F, 1};
    Color color{1.0F, 0.865F, 0.785F, 1};
    const Color warm{0.985F, 0.66F, 0.60F, 1};
    const Color lips{0.90F, 0.47F, 0.47F, 1};
    const Color brow{0.36F, 0.22F, 0.18F, 1};
    bool face = p.z > 0.035F && p.y > 0.82F;
    // Warmer where blood runs close to the skin.
    auto spot = [&color, warm](float distance, float radius, float strength) {
        color = Mix(color, warm, strength * Smooth(radius, radius * 0.15F, distance));
    };
    for (const char* joint : {"lowerArm_L", "lowerArm_R", "lowerLeg_L", "lowerReg_R"}) {
        spot(glm::distance(p, Joint(joint)), 0.045F, 0.22F);
    }
    for (const char* joint : {"middleDis_L", "middleDis_R", "toes_L", "toes_R"}) {
        spot(glm::distance(p, Joint(joint)), 0.045F, 0.25F);
    }
    // Distance 0 gives the same tint to the whole region instead of a round spot.
    if (std::abs(p.x) > 0.092F && p.y > 0.87F) spot(0, 1, 0.25F);
    // Soft shade under the chin and the bangs.
    const Color shade{0.83F, 0.58F, 0.52F, 1};
    float neck =
        Smooth(0.066F, 0.046F, glm::length(Vector2(p.x, p.z))) * Smooth(0.868F, 0.850F, p.y);
    color = Mix(color, shade, 0.42F * neck * Smooth(0.785F, 0.838F, p.y));
    // The marks around the eyes go by x and y alone, so without this they would also appear on the
    // back of the head.
    if (!face) return color;
    color = Mix(color, shade, 0.26F * Smooth(0.965F, 1.000F, p.y + std::abs(p.x) * 0.25F));

    for (bool right : {false, true}) {
        Vector3 eye = EyeCenter(right);
        float side = right ? 1.0F : -1.0F;
        float out = (p.x - eye.x) * side;
        // An ellipse around a point 0.010 outward from the eye's center and 0.031 below it.
        Vector2 cheek((out - 0.010F) / 0.030F, (p.y - eye.y + 0.031F) / 0.017F);
        color = Mix(color, {1.0F, 0.60F, 0.58F, 1}, 0.42F * Smooth(1.1F, 0.0F, glm::length(cheek)));
        // A crease above the lid, and a touch of shadow on it.
        auto [x, upper, lower] = OpeningAt(out);
        // Zero on the crease, which follows the upper lid 0.0062 above it. The line is drawn
        // around zero, the shadow below it.
        float above = p.y - eye.y - upper - 0.0062F;
        if (std::abs(x) < 1.05F) {
            color = Mix(color, {0.80F, 0.50F, 0.44F, 1},
                        0.26F * Smooth(0.0014F, 0.0002F, std::abs(above)) *
                            Smooth(1.05F, 0.8F, std::abs(x)));
            color = Mix(color, warm,
                        0.22F * Smooth(0.001F, -0.003F, above) * Smooth(-0.012F, -0.004F, above));
        }
        // Cheeks and creases are always painted. Only brows and lips depend on the make-up.
        if (!isMadeUp) continue;
        // Brows: an arch that thins out towards the temple.
        float t = (out + 0.017F) / 0.042F;
        if (t > -0.1F && t < 1.1F) {
            float line = eye.y + 0.0400F +
                         0.0060F * std::sin(std::clamp(t, 0.0F, 1.0F) * pi * 0.80F) - 0.002F * t;
            // Half of the brow's thickness, from 0.0030 down to about 0.0005 at t = 1. Past the
            // end the base would be negative, which a fractional power can't take, hence the limit
            // at 0.
            float half = 0.0030F * std::pow(std::max(1 - t * t * 0.92F, 0.0F), 0.7F) *
                         Smooth(-0.04F, 0.10F, t);
            float edge = std::abs(p.y - line) - half;
            color = Mix(color, brow,
                        0.88F * Smooth(0.0007F, -0.0005F, edge) * Smooth(1.04F, 0.9F, t) *
                            Smooth(-0.03F, 0.04F, t));
        }
    }
    Vector3 mouth = MouthCenter();
    float x = (p.x - mouth.x) / 0.0170F;
    if (isMadeUp && std::abs(x) < 1 && p.z > mouth.z - 0.02F) {
        // The same curve as in MouthInside. There x is measured by 0.0165, here by 0.0170, and the
        // factor 1.06 is the square of their ratio.
        float middle = 0.0032F * x * x * 1.06F - 0.0010F;
        float y = p.y - mouth.y - middle;
        float bow = 0.0042F * std::pow(1 - x * x, 0.75F) - 0.0010F * std::exp(-x * x * 40);
        float full = -0.0052F * std::pow(1 - x * x, 0.8F);
        // Negative between the upper outline and the lower one, so a single soft step colors both
        // lips. In the middle they reach from -0.0052 to 0.0032.
        float inside = std::max(y - bow, full - y);
        color = Mix(color, lips, 0.80F * Smooth(0.0009F, -0.0011F, inside));
        // Where the lips meet.
        color = Mix(color, {0.62F, 0.25F, 0.27F, 1}, 0.85F * Smooth(0.0009F, 0.0002F, std::abs(y)));
        color =
            Mix(color, {1, 0.80F, 0.78F, 1},
                0.35F * Smooth(1, 0.2F, glm::length(Vector2(x / 0.42F, (y + 0.0028F) / 0.0011F))));
    }
    spot(glm::distance(p, Joint("nose") + Vector3(0, -0.008F, 0.010F)), 0.012F, 0.30F);
    return color;
}
