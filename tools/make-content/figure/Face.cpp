/*
 * Builds what the head needs beyond its plain surface (eyes, lid edges, lashes, the inside of the
 * mouth and tears) and gives the skin its colour. Lid edges, lashes, mouth wall and lip line grow
 * from the open edges of the body's mesh, so the holes for eyes and mouth must still be there when
 * they are made. Other pieces are placed by the body's distance function. The parts of the mouth
 * and the tears have no texture of their own: one table of patches gives them their place in the
 * skin's texture, and the functions that paint, clear and recognise these patches read the same
 * table.
 */
#include "tools/make-content/figure/Face.h"

#include <algorithm>
#include <array>
#include <numbers>

#include "tools/make-content/common/Skeleton.h"
#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Paint.h"

using engine::BoneWeights;
using engine::Color;
using engine::Geometry;
using engine::Vector2;
using engine::Vector3;
using field::Egg;
using field::Smooth;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

BoneWeights Only(std::string_view bone) {
    return {{uint16_t(BoneNumber(bone)), 0, 0, 0}, {1, 0, 0, 0}};
}

/// The hole whose middle is nearest to a point.
std::vector<uint32_t> HoleAt(const Surface& body, Vector3 at) {
    // Stays empty if the mesh has no open edge. The points searched for need not lie on the edge,
    // just closer to the middle of the wanted hole than to that of another.
    std::vector<uint32_t> best;
    float least = 1e9F;
    for (auto& hole : Edges(body)) {
        Vector3 middle;
        for (uint32_t corner : hole) middle += body.points[corner] / float(hole.size());
        float distance = glm::distance(middle, at);
        if (distance < least) {
            least = distance;
            best = std::move(hole);
        }
    }
    return best;
}

// Always opaque, whatever the alpha of both colours; the eye's texture needs its own version,
// which mixes alpha too.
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
        // Ring 0 is the pole: its 28 points share one place, so half of the triangles next to it
        // have no area. Keeping them lets one formula number all points.
        for (int ring = 0; ring <= rings; ++ring) {
            // Only the front half is ever seen.
            float tilt = float(ring) / rings * pi * 0.55F;
            for (int side = 0; side < sides; ++side) {
                float turn = float(side) / sides * 2 * pi;
                Vector3 way(std::sin(tilt) * std::cos(turn), std::sin(tilt) * std::sin(turn),
                            std::cos(tilt));
                // Flatter than a ball in front: lids that are half closed cut the way short.
                Vector3 flat(way.x, way.y, 0);
                // Presses the ball in by 0.0036 at its front and by nothing from 45 degrees on,
                // where the squared length of `flat` reaches 0.5.
                float in = std::max(1 - glm::dot(flat, flat) / 0.5F, 0.0F) * 0.0036F;
                eyes.positions.push_back(center + way * eyeRadius - Vector3(0, 0, in));
                eyes.normals.push_back(way);
                // The picture is projected from the front, so no seam runs through it. The right
                // eye's u goes from 0 to 1 and the left one's from 1 to 2, which shows the same
                // picture if the texture repeats.
                eyes.uv.emplace_back(way.x / 2 + (right ? 0.5F : 1.5F), way.y / 2 + 0.5F);
                eyes.weights.push_back(Only(right ? "eye_R" : "eye_L"));
            }
        }
        for (uint32_t ring = 0; ring < rings; ++ring) {
            for (uint32_t side = 0; side < sides; ++side) {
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

// Paints in layers from white to iris to highlights. Alpha is 1 on the iris and 0 on the white and
// the highlights, so it marks which part may take a tint.
engine::Image EyeTexture() {
    constexpr int size = 512;
    engine::Image image(size, size);
    const Color white{0.985F, 0.98F, 0.985F, 0};
    const Color shade{0.78F, 0.78F, 0.87F, 0};
    auto gray = [](float light) { return Color{light, light, light, 1}; };
    auto mix = [](Color a, Color b, float share) {
        return Color{a.r + (b.r - a.r) * share, a.g + (b.g - a.g) * share,
                     a.b + (b.b - a.b) * share, a.a + (b.a - a.a) * share};
    };
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            // The pixel's middle, from -0.5 to 0.5. Rows run upwards, as v does on the eyeballs: a
            // larger y is nearer to the upper lid.
            Vector2 p((float(x) + 0.5F) / size - 0.5F, (float(y) + 0.5F) / size - 0.5F);
            auto ball = [p](Vector2 center, Vector2 radii) {
                return glm::length((p - center) / radii);
            };
            // Lids throw a soft shadow on the upper part.
            Color color = mix(white, shade, Smooth(0.02F, 0.30F, p.y));
            // 1 on the edge of the iris, less inside. The steps below for rays, rim and pupil are
            // all given in this measure.
            float iris = ball({0, 0.002F}, {0.300F, 0.326F});
            // Light falls through it: dark above, bright below.
            float light = 0.84F - 0.56F * Smooth(-0.18F, 0.24F, p.y);
            float rays = 0.5F + 0.5F * std::sin(std::atan2(p.y, p.x) * 30);
            // The rays stay in the band between pupil and rim.
            light += 0.06F * rays * Smooth(0.42F, 0.62F, iris) * Smooth(0.95F, 0.80F, iris);
            light += 0.34F * Smooth(1, 0.2F, ball({0, -0.195F}, {0.200F, 0.105F}));
            // Rim and pupil multiply what was added before, so they stay dark under rays and glow:
            // the rim keeps 0.12 of the light, the pupil 0.03. Moved up, they would be lightened
            // again.
            light *= 1 - 0.88F * Smooth(0.82F, 0.98F, iris);
            light *= 1 - 0.97F * Smooth(0.47F, 0.38F, iris);
            color = mix(color, gray(light), Smooth(1.01F, 0.985F, iris));
            color = mix(color, {1, 1, 1, 0},
                        Smooth(1.04F, 0.94F, ball({-0.108F, 0.142F}, {0.086F, 0.094F})));
            color = mix(color, {1, 1, 1, 0},
                        0.9F * Smooth(1.06F, 0.9F, ball({0.125F, -0.125F}, {0.040F, 0.042F})));
            uint8_t* pixel = &image.pixels[size_t(y * size + x) * 4];
            const float channels[] = {color.r, color.g, color.b, color.a};
            for (size_t k = 0; k < 4; ++k)
                pixel[k] = uint8_t(std::clamp(channels[k], 0.0F, 1.0F) * 255 + 0.5F);
        }
    }
    return image;
}

// Closes the gap between lids and eyeball with a strip. Its points come in pairs, one on the lid's
// edge and one 0.0015 below the ball's surface, so that the strip ends hidden in the eye.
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
            edges.points.push_back(center + glm::normalize(edge - center) * (eyeRadius - 0.0015F));
        }
        for (uint32_t i = 0; i < count; ++i) {
            uint32_t a = first + i * 2;
            // The last pair joins up with the first, as the edge is a closed loop.
            uint32_t b = first + (i + 1) % count * 2;
            for (uint32_t corner : {a, a + 1, b, b, a + 1, b + 1})
                edges.triangles.push_back(corner);
        }
    }
    return Skinned(edges);
}

// How far a point lies above the lid, along the line from the eye's middle. That line is walked
// until the body's distance is zero: inside the body the value is negative and the step goes
// outwards, outside it goes back. The point must not be the eye's middle itself, which has no
// direction.
float OffTheLid(Vector3 p) {
    const Vector3 center = EyeCenter(p.x > 0);
    const Vector3 way = glm::normalize(p - center);
    float far = eyeRadius;
    for (int round = 0; round < 24; ++round) far -= BodyAt(center + way * far);
    return glm::distance(p, center) - glm::distance(OnTheEye(center + way * far), center);
}

// Corrects z alone, by 1.3 times what is missing, since a step along z counts for less where the
// lid slants. A point that is 0.0004 off and should be 0.0014 off first moves forward by 0.0013.
Vector3 OnTheLid(Vector3 p, float off) {
    // As seen from the front it stays where it is.
    for (int round = 0; round < 8; ++round) p.z += 1.3F * (off - OffTheLid(p));
    return p;
}

// Makes four points for each corner of the lid's edge, the lower lid's included, so that corner i
// starts at `first + i * 4`. The lower ones are then left out when triangles are made.
Geometry Lashes(const Surface& body) {
    Geometry lashes;
    lashes.parts.resize(1);
    for (bool right : {false, true}) {
        Vector3 center = EyeCenter(right);
        std::vector<uint32_t> hole = HoleAt(body, center + Vector3(0, 0, eyeRadius));
        auto first = uint32_t(lashes.positions.size());
        auto count = uint32_t(hole.size());
        std::vector<bool> isUpper;
        for (uint32_t corner : hole) {
            Vector3 edge = body.points[corner];
            // Mirrored for the left eye, so that it grows towards the temple on both sides and the
            // same limits serve both.
            float outward = OpeningAt((right ? 1.0F : -1.0F) * (edge.x - center.x)).x;
            // The border between the lids is tilted: towards the temple a corner must lie a little
            // above the eye's middle to count as upper, towards the nose it may lie a little
            // below.
            bool upper = edge.y > center.y + 0.001F * outward;
            isUpper.push_back(upper);
            // Thicker towards the outer corner, where they end in a small wing with a point.
            const float tip = 1 - std::clamp((outward - 0.937F) / 0.043F, 0.0F, 1.0F);
            // At 0.55 outward nothing reduces it and the lash is 0.0034 wide. `tip` falls from 1
            // at 0.937 to 0 at 0.980, where the width is nothing and the lash ends in a point.
            float width = upper ? (0.0016F + 0.0018F * Smooth(-0.7F, 0.5F, outward)) *
                                      Smooth(-1.05F, -0.45F, outward) *
                                      (1 - 0.85F * Smooth(0.6F, 0.95F, outward)) * tip
                                : 0;
            float wing = upper ? std::pow(Smooth(0.40F, 0.95F, outward), 1.6F) * tip * 0.0066F : 0;
            Vector3 away = glm::normalize(edge - center);
            Vector3 up(0, upper ? 1 : -1, 0);
            // Takes out the part that points away from the eye, so that the width runs along the
            // lid and `off` alone lifts the lash from it.
            up = glm::normalize(up - away * glm::dot(up, away));
            Vector3 side(right ? 1 : -1, 0.30F, 0);
            // Flat in the inner corner, which stays when the eye closes.
            float off = upper ? 0.0024F * Smooth(-0.98F, -0.60F, outward) * tip : 0;
            Vector3 inner = edge - up * (upper ? 0.0013F * Smooth(-1, -0.7F, outward) * tip : 0);
            Vector3 outer = edge + away * off + up * width + side * wing;
            // The wing lies on the cheek, also where that turns away: else it is a thorn beside a face that is turned.
            if (wing > 0)
                outer = OnTheLid(
                    outer, glm::mix(OffTheLid(outer), 0.0014F, Smooth(0.65F, 0.95F, outward)));
            // Back into the eye, so that the lid's own edge is no light line between both.
            const Vector3 root = inner - away * (0.0034F * Smooth(-0.98F, -0.75F, outward) * tip);
            // In pairs: each second one goes where the first one goes.
            for (const Vector3& point : {inner, outer, inner, root}) {
                lashes.positions.push_back(point);
                lashes.normals.push_back(away);
                lashes.uv.emplace_back(0.5F, 0.5F);
                // All four take the weights of the lid's edge, not of their own places, so that
                // the lash moves as one with the lid when it closes.
                lashes.weights.push_back(WeightsAt(edge));
            }
        }
        for (uint32_t i = 0; i < count; ++i) {
            // The lower lid has none; what reached there would be a hook when the eye closes.
            if (!isUpper[i] || !isUpper[(i + 1) % count]) continue;
            // Two strips: pair 0 is the lash from inner to outer, pair 2 its underside from inner
            // to root.
            for (uint32_t pair : {0U, 2U}) {
                uint32_t a = first + i * 4 + pair;
                uint32_t b = first + (i + 1) % count * 4 + pair;
                // Seen from both sides.
                for (uint32_t corner : {a, a + 1, b, b, a + 1, b + 1, a, b, a + 1, b, b + 1, a + 1})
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
// `left` counts pixels in a texture 1024 wide. The first patch starts at 10, so its middle is (13,
// 4) / 1024.
struct Patch {
    int left;
    engine::Color32 color;
    Inside inside;
    Vector2 Middle() const {
        return Vector2(float(left) + patchSide / 2.0F, 1 + patchSide / 2.0F) / 1024.0F;
    }
};
// The functions below pick their patch by its index, so the order matters. Patches 6 wide that
// start 20 apart leave 14 pixels between them, which keeps colours from running into each other.
const Patch patches[] = {{10, {204, 92, 96, 255}, Inside::Mouth},
                         {30, {236, 128, 132, 255}, Inside::Tongue},
                         {50, {253, 251, 245, 255}, Inside::Teeth},
                         {70, {122, 54, 58, 255}, Inside::LipLine},
                         {90, {206, 234, 250, 255}, Inside::Tear}};

/// In its own colour whatever the skin's is, `light` from corner to corner.
Geometry Patched(const Surface& surface, const Patch& patch, const std::vector<float>& light) {
    // Needs one `light` value for each point of the surface. All corners get the same spot in the
    // texture, so a part has one flat colour, and what looks like shading comes from these grays.
    Geometry geometry = Skinned(surface);
    std::ranges::fill(geometry.uv, patch.Middle());
    for (float share : light) {
        auto gray = uint8_t(std::clamp(share, 0.0F, 1.0F) * 255);
        geometry.colors.push_back({gray, gray, gray, 0});
    }
    return geometry;
}

// Half an ellipse: 1 in the middle of the mouth, 0.8 at 0.6 of `lipsWide`, and 0 at its end.
// Beyond that the root would have no value, so it is held at 0.
float ArchAt(float x) {
    float share = x / lipsWide;
    return std::sqrt(std::max(1 - share * share, 0.0F));
}

/// Draws a point back until so much of the head lies before it.
Vector3 Behind(Vector3 p, float depth) {
    while (BodyAt(p) > -depth) p.z -= 0.0004F;
    // Now at least `depth` below the skin, and up to one step more. There must be that much head
    // behind the point, or the steps find no end.
    return p;
}

/// A dark room behind the lips that begins at their edges.
Geometry MouthWall(const Surface& body) {
    struct Row {
        float depth;
        float upper;
        float lower;
        float light;
    };
    // The first row is the lips' edge itself, without any shift, so that no gap opens to the skin.
    // The others go deeper and darker.
    constexpr Row rows[] = {{0, 0, 0, 0.85F},
                            {0.0030F, 0.0008F, 0.0008F, 0.70F},
                            {0.0080F, 0.0050F, 0.0055F, 0.46F},
                            {0.0160F, 0.0080F, 0.0110F, 0.34F},
                            {0.0260F, 0.0070F, 0.0110F, 0.26F}};
    std::vector<uint32_t> hole = HoleAt(body, MouthCenter() + Vector3(0, 0, 0.004F));
    auto count = uint32_t(hole.size());
    Surface wall;
    std::vector<float> light;
    for (const Row& row : rows) {
        for (uint32_t corner : hole) {
            Vector3 p = body.points[corner];
            // Upper corners move up and lower ones down, by less towards the corners of the mouth,
            // so that the room is widest in its middle.
            float out = p.y > LipLineAt(p.x) ? row.upper : -row.lower;
            p += Vector3(0, out * ArchAt(p.x), -row.depth);
            wall.points.push_back(row.depth > 0 ? Behind(p, 0.0012F) : p);
            light.push_back(row.light);
        }
    }
    wall.points.push_back(MouthCenter() + Vector3(0, -0.002F, -0.034F));
    light.push_back(0.22F);
    // The closing point comes after five rows. With 40 corners its number is 200, and the last
    // row, from `last - count` on, has 160 to 199.
    auto last = uint32_t(wall.points.size() - 1);
    for (uint32_t row = 0; row + 1 < std::size(rows); ++row) {
        for (uint32_t i = 0; i < count; ++i) {
            uint32_t a = row * count + i;
            uint32_t b = row * count + (i + 1) % count;
            for (uint32_t corner : {a, b, a + count, b, b + count, a + count})
                wall.triangles.push_back(corner);
        }
    }
    for (uint32_t i = 0; i < count; ++i) {
        for (uint32_t corner : {last - count + i, last - count + (i + 1) % count, last})
            wall.triangles.push_back(corner);
    }
    // It faces inwards, whichever way round the edge runs.
    float inwards = 0;
    // Adds up how far the triangles face a point inside the room. As all were made in the same
    // sense, the sign of the sum speaks for the whole wall, even if single ones bend the other
    // way.
    for (size_t i = 0; i < wall.triangles.size(); i += 3) {
        const uint32_t* corner = &wall.triangles[i];
        const Vector3& a = wall.points[corner[0]];
        Vector3 normal = glm::cross(wall.points[corner[1]] - a, wall.points[corner[2]] - a);
        inwards += glm::dot(normal, MouthCenter() + Vector3(0, 0, -0.018F) - a);
    }
    if (inwards < 0) {
        for (size_t i = 0; i < wall.triangles.size(); i += 3)
            std::swap(wall.triangles[i], wall.triangles[i + 1]);
    }
    Geometry made = Patched(wall, patches[0], light);
    // One direction for all, so that the light in the scene doesn't pick out the walls; the rows'
    // own grays make the depth.
    std::ranges::fill(made.normals, Vector3(0, 0, 1));
    return made;
}

/// Where closed lips meet: a fine line before their edges, which goes with the upper one.
Geometry LipLine(const Surface& body) {
    std::vector<uint32_t> edge = HoleAt(body, MouthCenter() + Vector3(0, 0, 0.004F));
    std::erase_if(edge, [&body](uint32_t corner) {
        const Vector3& p = body.points[corner];
        return p.y < LipLineAt(p.x);
    });
    // The loop may begin anywhere and has lost its lower half, so its corners must be put in order
    // from side to side before they make a strip.
    std::ranges::sort(edge, {}, [&body](uint32_t corner) { return body.points[corner].x; });
    Surface line;
    for (uint32_t corner : edge) {
        const Vector3& p = body.points[corner];
        // The strip is 0.00046 high in the middle and 0.4 of that at the corners. It lies 0.0006
        // before the lips, so that they don't hide it.
        for (float side : {0.00018F, -0.00028F})
            line.points.push_back(p + Vector3(0, side * (0.4F + 0.6F * ArchAt(p.x)), 0.0006F));
    }
    // Written as a sum, so that with no corner or a single one the loop doesn't start; a
    // subtraction from an unsigned size would wrap round.
    for (uint32_t i = 0; i + 3 < line.points.size(); i += 2) {
        for (uint32_t corner : {i + 1, i + 3, i, i + 3, i + 2, i}) line.triangles.push_back(corner);
    }
    Geometry made = Patched(line, patches[3], std::vector<float>(line.points.size(), 1.0F));
    std::ranges::fill(made.normals, Vector3(0, 0, 1));
    return made;
}

/// One band for the upper row, rounded below.
Geometry Teeth() {
    constexpr uint32_t columns = 16;
    struct Row {
        float height;
        float depth;
        float light;
    };
    constexpr Row rows[] = {{-0.0002F, 0.0068F, 0.90F},
                            {0.0006F, 0.0060F, 1.0F},
                            {0.0045F, 0.0060F, 0.92F},
                            {0.0080F, 0.0066F, 0.70F}};
    Surface teeth;
    std::vector<float> light;
    for (uint32_t i = 0; i <= columns; ++i) {
        float x = (float(i) / columns - 0.5F) * 0.0250F;
        float aside = std::abs(x) / 0.0125F;
        for (const Row& row : rows) {
            // Teeth grow shorter towards the back.
            float height = std::max(row.height, 0.0030F * aside * aside * aside);
            // The row is bent like a jaw: at its ends, where x is 0.0125, it lies 0.0075 further
            // back and about 0.0009 higher than in the middle.
            Vector3 p = MouthCenter() + Vector3(x, height + 6 * x * x, -row.depth - 48 * x * x);
            // Where the bend would come too near to the face, the point moves back, so that no
            // tooth shows through the skin.
            teeth.points.push_back(Behind(p, 0.0020F));
            light.push_back(row.light * (1 - 0.55F * aside * aside * aside));
        }
    }
    constexpr uint32_t count = std::size(rows);
    for (uint32_t i = 0; i < columns; ++i) {
        for (uint32_t k = 0; k + 1 < count; ++k) {
            uint32_t a = i * count + k;
            for (uint32_t corner : {a, a + count, a + 1, a + count, a + count + 1, a + 1})
                teeth.triangles.push_back(corner);
        }
    }
    Geometry made = Patched(teeth, patches[2], light);
    // Turned towards the front, which softens the shading between the band's few rows.
    for (Vector3& normal : made.normals) normal = glm::normalize(normal + Vector3(0, 0, 1));
    return made;
}

Geometry Tongue() {
    auto solid = [](Vector3 p) {
        // A groove runs along its middle.
        return Egg(p, TongueCenter(), {0.0105F, 0.0036F, 0.0150F}) +
               0.0010F * Smooth(0.003F, 0, std::abs(p.x)) *
                   Smooth(0, 0.002F, p.y - TongueCenter().y);
    };
    // The box leaves room around the longest half axis, 0.0150; a longer tongue needs a larger
    // box, or it is cut.
    Surface tongue = SkinOf(solid, TongueCenter() - 0.018F, TongueCenter() + 0.018F, 0.0017F);
    std::vector<float> light;
    for (const Vector3& p : tongue.points)
        light.push_back(0.55F + 0.45F * Smooth(-0.012F, 0.010F, p.z - TongueCenter().z));
    Geometry made = Patched(tongue, patches[1], light);
    // Taken from the solid instead of the coarse triangles, so that the groove stays smooth.
    made.normals = NormalsOf(solid, tongue.points);
    return made;
}

/// What is on the face before a point.
Vector3 OnFace(float x, float y) {
    // Starts before the face and goes back by 0.9 of the distance each time, a little less than
    // allowed, so as not to run through the skin. It doesn't turn round once inside.
    Vector3 p(x, y, 0.115F);
    for (int round = 0; round < 40; ++round) p.z -= std::max(BodyAt(p), 0.0F) * 0.9F;
    return OnTheEye(p);
}

/// Along the lower lid it is wet, and a drop runs down from there.
Geometry Tears() {
    auto solid = [](Vector3 p) {
        // The wet rim bends up with the lid: 0.013 from its middle it lies about 0.0047 higher.
        float wet = Egg(p, {0, 0.0080F + 28 * p.x * p.x, 0}, {0.0130F, 0.0020F, 0.0014F});
        float drop =
            field::Limb(p, {0.0010F, 0.0085F, 0}, {0.0020F, -0.0070F, 0}, 0.0016F, 0.0046F);
        // Flattens the drop to 0.0019 on either side, though its lower end is 0.0046 round.
        drop = std::max(drop, std::abs(p.z) - 0.0019F);
        return field::Join(wet, drop, 0.003F);
    };
    const Surface one =
        SkinOf(solid, {-0.016F, -0.015F, -0.004F}, {0.016F, 0.018F, 0.004F}, 0.0016F);
    const std::vector<Vector3> normals = NormalsOf(solid, one.points);
    Surface both;
    std::vector<Vector3> shown;
    for (bool right : {false, true}) {
        const Vector3 place = EyeCenter(right) + Vector3(right ? 0.004F : -0.004F, -0.0265F, 0);
        const float side = right ? 1.0F : -1.0F;
        const auto first = uint32_t(both.points.size());
        for (size_t i = 0; i < one.points.size(); ++i) {
            const Vector3& p = one.points[i];
            const Vector3 on = OnFace(place.x + side * p.x, place.y + p.y);
            // The shape is laid onto the face point by point, keeping its own thickness, and the
            // whole is set back by `tearsHide`.
            both.points.push_back(on + Vector3(0, 0, p.z - tearsHide));
            shown.push_back(glm::normalize(normals[i] * Vector3(side, 1, 1) + Vector3(0, 0, 0.6F)));
        }
        for (size_t i = 0; i < one.triangles.size(); i += 3) {
            const uint32_t* corner = &one.triangles[i];
            // Mirroring turns triangles inside out, so the left eye's have two corners swapped to
            // face outwards again.
            for (size_t k : {size_t(0), size_t(right ? 1 : 2), size_t(right ? 2 : 1)})
                both.triangles.push_back(first + corner[k]);
        }
    }
    Geometry made = Patched(both, patches[4], std::vector<float>(both.points.size(), 1.0F));
    made.normals = std::move(shown);
    return made;
}
}  // namespace

// Takes the skin's texture as square, since its width scales both directions. It has to run after
// whatever else fills this margin, or the patches are painted over.
void AddMouthPatches(engine::Image& skin) {
    for (const Patch& patch : patches) {
        Vector2 middle = patch.Middle() * float(skin.width);
        // At 1024 it is 3, which gives the first patch the columns 10 to 15. In small textures it
        // stays at 1, so that no patch vanishes.
        float half = std::max(patchSide / 2.0F * float(skin.width) / 1024, 1.0F);
        for (int y = int(middle.y - half); y < int(std::ceil(middle.y + half)); ++y) {
            for (int x = int(middle.x - half); x < int(std::ceil(middle.x + half)); ++x) {
                const uint8_t channels[] = {patch.color.r, patch.color.g, patch.color.b, 255};
                std::copy_n(channels, 4, &skin.pixels[size_t(y * skin.width + x) * 4]);
            }
        }
    }
}

void ClearMouthPatches(engine::Image& over) {
    // Rounded up, so that a row which a patch touches in part is cleared as well: 7 rows at a
    // height of 1024, 4 at 512.
    const int rows = ((patchSide + 1) * over.height + 1023) / 1024;
    std::fill_n(over.pixels.begin(), size_t(rows * over.width) * 4, uint8_t(0));
}

Inside MouthPartAt(Vector2 uv) {
    for (const Patch& patch : patches) {
        // Works because all corners of a part carry exactly their patch's middle. The tolerance is
        // about a hundredth of a pixel at 1024, just enough for rounding.
        if (glm::distance(uv, patch.Middle()) < 1e-5F) return patch.inside;
    }
    return Inside::Skin;
}

Geometry MouthInside(const Surface& body) {
    return Merged(std::array{MouthWall(body), Tongue(), Teeth(), LipLine(body), Tears()});
}

Vector3 TongueCenter() { return MouthCenter() + Vector3(0, -0.0050F, -0.0245F); }

// --- Skin ------------------------------------------------------------------------------------------

Inside InsideAt(Vector3 p) {
    // The ball with a thin margin, which takes in the strip that `LidEdges` draws into the eye.
    if (glm::distance(p, EyeCenter(p.x > 0)) < eyeRadius + 0.0005F) return Inside::LidEdge;
    return Inside::Skin;
}

// Lays colours over each other, so their order matters: what comes later covers what came before.
// Without `isMadeUp`, brows and the colour of the lips are left out, but blush, shadows and the
// line of the mouth stay.
Color SkinAt(Vector3 p, bool isMadeUp) {
    Inside inside = InsideAt(p);
    if (inside == Inside::LidEdge) return {0.97F, 0.78F, 0.71F, 1};
    Color color{1.0F, 0.865F, 0.785F, 1};
    const Color warm{0.985F, 0.66F, 0.60F, 1};
    const Color lips{0.90F, 0.47F, 0.47F, 1};
    const Color brow{0.36F, 0.22F, 0.18F, 1};
    bool face = p.z > 0.035F && p.y > 0.82F;
    // Warmer where blood runs close to the skin.
    auto spot = [&color, warm](float distance, float radius, float strength) {
        // Full strength within 0.15 of the radius, then fading to nothing at its end.
        color = Mix(color, warm, strength * Smooth(radius, radius * 0.15F, distance));
    };
    for (const char* joint : {"lowerArm_L", "lowerArm_R", "lowerLeg_L", "lowerReg_R"}) {
        spot(glm::distance(p, Joint(joint)), 0.045F, 0.22F);
    }
    for (const char* joint : {"middleDis_L", "middleDis_R", "toes_L", "toes_R"}) {
        spot(glm::distance(p, Joint(joint)), 0.045F, 0.25F);
    }
    // Folded to one side by the sign of x, so that one place serves both sides of the head.
    spot(glm::distance(Vector3(-std::abs(p.x), p.y, p.z), {-0.1010F, 0.9130F, -0.0080F}), 0.028F,
         0.30F);
    // Soft shade under the bangs.
    const Color shade{0.83F, 0.58F, 0.52F, 1};
    // What follows is measured from eyes and mouth in x and y alone and would otherwise show up on
    // the back of the head too.
    if (!face) return color;
    color = Mix(
        color, shade,
        0.26F * Smooth(0.965F, 1.000F, p.y + std::abs(p.x) * 0.25F) * Smooth(0.035F, 0.065F, p.z));

    for (bool right : {false, true}) {
        Vector3 eye = EyeCenter(right);
        float side = right ? 1.0F : -1.0F;
        // Grows towards the temple for both eyes, so that cheeks, lids and brows are mirrored.
        float out = (p.x - eye.x) * side;
        Vector2 cheek((out - 0.010F) / 0.030F, (p.y - eye.y + 0.031F) / 0.017F);
        color = Mix(color, {1.0F, 0.60F, 0.58F, 1}, 0.42F * Smooth(1.1F, 0.0F, glm::length(cheek)));
        // A crease above the lid, and a touch of shadow on it.
        auto [x, upper, lower] = OpeningAt(out);
        // Zero on the crease, 0.0062 above the opening's upper edge, and negative on the lid. The
        // shadow below is strongest from -0.004 to -0.003 and gone at 0.001.
        float above = p.y - eye.y - upper - 0.0062F;
        if (std::abs(x) < 1.05F) {
            color = Mix(color, {0.80F, 0.50F, 0.44F, 1},
                        0.26F * Smooth(0.0014F, 0.0002F, std::abs(above)) *
                            Smooth(1.05F, 0.8F, std::abs(x)));
            color = Mix(color, warm,
                        0.22F * Smooth(0.001F, -0.003F, above) * Smooth(-0.012F, -0.004F, above));
        }
        if (!isMadeUp) continue;
        // Brows: an arch that thins out towards the temple.
        float t = (out + 0.017F) / 0.042F;
        // t is 0 where the brow begins, 0.017 towards the nose from the eye's middle, and 1 at
        // 0.025 towards the temple. The margin leaves room for soft ends.
        if (t > -0.1F && t < 1.1F) {
            float line = eye.y + 0.0400F +
                         0.0060F * std::sin(std::clamp(t, 0.0F, 1.0F) * pi * 0.80F) - 0.002F * t;
            // 0.08 remains under the power at t = 1, which makes the brow about 0.0005 thick
            // there. Near 1.1 it would fall below zero, and such a power has no value, hence the
            // limit.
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
    // Within these limits 1 - x * x stays above zero, which the powers below need.
    if (isMadeUp && std::abs(x) < 1 && p.z > mouth.z - 0.02F) {
        float y = p.y - LipLineAt(p.x);
        // The upper lip's border: 0.0042 less a dip of 0.0010 leaves 0.0032 in the middle, with a
        // higher bow on either side.
        float bow = 0.0042F * std::pow(1 - x * x, 0.75F) - 0.0010F * std::exp(-x * x * 40);
        float full = -0.0052F * std::pow(1 - x * x, 0.8F);
        // Negative between both borders, so that the colour fades across them.
        float inside = std::max(y - bow, full - y);
        color = Mix(color, lips, 0.80F * Smooth(0.0009F, -0.0011F, inside));
        // A narrow gloss on the lower lip, 0.0028 below the line where the lips meet.
        color =
            Mix(color, {1, 0.80F, 0.78F, 1},
                0.35F * Smooth(1, 0.2F, glm::length(Vector2(x / 0.42F, (y + 0.0028F) / 0.0011F))));
    }
    if (std::abs(x) < 1.25F && p.z > mouth.z - 0.02F) {
        float corner = glm::distance(Vector2(std::abs(p.x), p.y), {lipsWide, LipLineAt(lipsWide)});
        color = Mix(color, {0.72F, 0.40F, 0.38F, 1}, 0.40F * Smooth(0.0034F, 0.0004F, corner));
        // A soft shade below the lower lip, small ones in the corners, and one towards the line where they meet.
        Vector2 below(p.x / 0.0105F, (p.y - mouth.y + 0.0098F) / 0.0026F);
        color =
            Mix(color, {0.80F, 0.50F, 0.45F, 1}, 0.22F * Smooth(1.2F, 0.2F, glm::length(below)));
        float line = Smooth(0.0030F, 0.0002F, std::abs(p.y - LipLineAt(p.x)));
        // `ArchAt` lets the line fade out towards the corners, which have their own shade from
        // above.
        color = Mix(color, {0.70F, 0.38F, 0.38F, 1}, 0.45F * line * ArchAt(p.x));
    }
    spot(glm::distance(p, Joint("nose") + Vector3(0, -0.008F, 0.010F)), 0.012F, 0.30F);
    return color;
}
