/*
 * Generates the playground: its meshes, materials and lawn picture are written under maps/, and a
 * scene file then places them. MakePlayground first counts the corner templates, because the
 * number of rows decides how far the ground reaches towards negative z, and the lawn, hedge and
 * hills must all agree on that edge. Most helpers save their assets as they go and hand back Json
 * objects that name those assets by path, so a renamed file must be renamed in both places.
 * Landscape places the sky and clouds but relies on MakeSky to have written them.
 */
#include "tools/make-content/playground/Playground.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <numbers>

#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Park.h"
#include "tools/make-content/common/Surface.h"

using engine::Color;
using engine::Json;
using engine::Vector2;
using engine::Vector3;
using field::Smooth;
using park::Tone;

namespace {

constexpr float pi = std::numbers::pi_v<float>;
// Corners stand this many side by side; the lawn's texture repeats, the row count and the corner
// positions all follow from it.
constexpr int columns = 4;
/// A corner's place; its things take 12 metres at most.
constexpr float side = park::half * 2 / columns;
/// Behind the hedge, along the park's back.
constexpr float skiJumpAt = park::half + 10;

// Clamps before scaling, so a mix that overshoots cannot wrap round in a byte. Adding 0.5 rounds
// to the nearest: 0.5 gives 127.5 + 0.5 = 128. Alpha is fixed at 255, whatever the colour holds.
engine::Color32 Bytes(Color color) {
    auto byte = [](float share) { return uint8_t(std::clamp(share, 0.0F, 1.0F) * 255 + 0.5F); };
    return {byte(color.r), byte(color.g), byte(color.b), 255};
}
// The share is not clamped here, so values beyond 0 to 1 extrapolate; Bytes catches the result.
// Alpha comes out as 1.
Color Mix(Color a, Color b, float share) {
    return {a.r + (b.r - a.r) * share, a.g + (b.g - a.g) * share, a.b + (b.b - a.b) * share, 1};
}

// The name serves as both object name and mesh file. The model is the sole component, and
// MakeBlock and Plots append their colliders behind it.
Json Shown(const std::string& name, const std::string& material) {
    Json model = Json::Object();
    model.Set("type", "Model").Set("mesh", "maps/" + name);
    model.Set("materials", std::move(Json::List().Add("maps/" + material)));
    Json object = Json::Object();
    object.Set("name", name).Set("layer", "Environment");
    return std::move(object.Set("components", std::move(Json::List().Add(std::move(model)))));
}

/// A cube one metre wide, with soft edges, darker towards the ground; and what it can be made of.
void MakeBlock() {
    // Width of the bevel: the flat faces stop this far short of the cube's full outline.
    constexpr float edge = 0.025F;
    engine::Geometry cube;
    cube.parts.resize(1);
    // Adds one vertex of a face. Along the normal it lies at 0.475 + 0.025 = 0.5, along the other
    // two axes at 0.475, which leaves the gap for the bevel. The position is raised by 0.5 so that
    // the block stands on y = 0, while colour and uv use the unraised point.
    auto corner = [&](Vector3 normal, Vector3 way) {
        Vector3 p = way * (0.5F - edge) + normal * edge;
        cube.positions.push_back(p + Vector3(0, 0.5F, 0));
        cube.normals.push_back(normal);
        cube.colors.push_back(Bytes(Mix(Tone(0xD9D6E2), Tone(0xFFFFFF), Smooth(-0.6F, 0.3F, p.y))));
        cube.uv.emplace_back(p.x + p.z + 0.5F, p.y + 0.5F);
        return uint32_t(cube.positions.size() - 1);
    };
    // Three corners of the faces meet at each corner of the cube.
    uint32_t at[8][3];
    // Bits 0, 1 and 2 of the index choose the side on x, y and z: index 5 is (1, -1, 1). The loops
    // below step between neighbouring corners by adding these bits.
    auto way = [](int index) {
        return Vector3(index & 1 ? 1 : -1, index & 2 ? 1 : -1, index & 4 ? 1 : -1);
    };
    // Gives 24 vertices, three per corner, each with the straight normal of its face. Faces
    // therefore shade flat, and the bevels blend from one normal to the next, which makes the
    // edges look soft.
    for (int i = 0; i < 8; ++i) {
        for (int axis = 0; axis < 3; ++axis) {
            Vector3 normal(0);
            normal[axis] = way(i)[axis];
            at[i][axis] = corner(normal, way(i));
        }
    }
    // Callers may pass the corners in either order: if the triangle would face the cube's middle,
    // two are swapped. This works because the shape is convex and its middle is at (0, 0.5, 0).
    auto triangle = [&](uint32_t a, uint32_t b, uint32_t c) {
        Vector3 p = cube.positions[a];
        Vector3 front = glm::cross(cube.positions[b] - p, cube.positions[c] - p);
        if (glm::dot(front, p - Vector3(0, 0.5F, 0)) < 0) std::swap(b, c);
        for (uint32_t each : {a, b, c}) cube.parts[0].push_back(each);
    };
    // For each axis, u and v are the index bits of the other two: axis 0 has u = 2 and v = 4. The
    // two faces start at index 0 and at the axis's own bit, and each is split into two triangles.
    for (int axis = 0; axis < 3; ++axis) {
        int u = 1 << (axis + 1) % 3;
        int v = 1 << (axis + 2) % 3;
        for (int face : {0, 1 << axis}) {
            triangle(at[face][axis], at[face + u][axis], at[face + u + v][axis]);
            triangle(at[face][axis], at[face + u + v][axis], at[face + v][axis]);
        }
        // The four edges along this axis lie between the other two kinds of face.
        int first = (axis + 1) % 3;
        int second = (axis + 2) % 3;
        // For axis 0 the edges run from corners 0, 2, 4 and 6 to 1, 3, 5 and 7. Each bevel is a
        // quad between the vertices of the two faces that meet there.
        for (int begin : {0, u, v, u + v}) {
            int end = begin + (1 << axis);
            triangle(at[begin][first], at[end][first], at[end][second]);
            triangle(at[begin][first], at[end][second], at[begin][second]);
        }
    }
    // Closes the small triangular hole left at each corner where three bevels meet.
    for (auto& corners : at) triangle(corners[0], corners[1], corners[2]);
    Save("maps/Block.mesh", engine::Mesh(std::move(cube)));

    const std::pair<const char*, const char*> tones[] = {
        {"Plaster", "#FFF7EC"}, {"Stone", "#EFE2D0"}, {"Wood", "#DDAE82"},
        {"Coral", "#F6A591"},   {"Honey", "#FAD27E"}, {"Mint", "#A9DDB9"},
        {"Water", "#A5DCEC"},   {"Lilac", "#CDB9EC"}, {"Slate", "#8C8DA6"}};
    // Each tone becomes its own material, named Block plus the tone. The template below needs the
    // one called Plaster.
    for (auto [name, tone] : tones) {
        Json material = Json::Object();
        material.Set("shader", "Lit").Set("_Color", tone);
        material.Set("_Wrap", 0.5).Set("_Rim", 0.1).Set("_Shade", "#FFF3F0");
        Write(std::string("maps/Block") + name + ".material", material.WritePretty());
    }
    Write("maps/BlockLight.material", R"({"shader": "Unlit", "_Color": "#FFE9A6"})");
    Json block = Shown("Block", "BlockPlaster");
    Json box = Json::Object();
    // The mesh reaches from y = 0 to 1, so the collider's middle is half a metre up.
    box.Set("type", "Collider").Set("center", park::ToJson({0, 0.5F, 0}));
    block.At("components").Add(std::move(box));
    Write("maps/Block.template", block.WritePretty());
}

/// A ball of leaves in a few triangles.
void AddCrown(engine::Geometry& geometry, Vector3 middle, float radius, Color low, Color high) {
    constexpr uint32_t around = 9;
    constexpr uint32_t rings = 5;
    // Indices start after what is already there, so many crowns can share one geometry. The caller
    // must have created parts[0].
    auto first = uint32_t(geometry.positions.size());
    for (uint32_t ring = 0; ring <= rings; ++ring) {
        float rise = (float(ring) / rings - 0.5F) * pi;
        for (uint32_t i = 0; i < around; ++i) {
            // Every other ring is turned by half a step, which staggers the vertices and hides the
            // low count. The lowest and highest rings shrink to points.
            float turn = (float(i) + 0.5F * float(ring % 2)) / around * 2 * pi;
            Vector3 way(std::sin(turn) * std::cos(rise), std::sin(rise),
                        std::cos(turn) * std::cos(rise));
            // Stretched by 15 percent in height; the normals stay those of a plain ball.
            geometry.positions.push_back(middle + way * radius * Vector3(1, 1.15F, 1));
            geometry.normals.push_back(way);
            geometry.colors.push_back(Bytes(Mix(low, high, 0.5F + 0.5F * way.y)));
        }
    }
    for (uint32_t ring = 0; ring < rings; ++ring) {
        for (uint32_t i = 0; i < around; ++i) {
            uint32_t a = first + ring * around + i;
            uint32_t b = first + ring * around + (i + 1) % around;
            for (uint32_t corner : {a, b + around, a + around, a, b, b + around})
                geometry.parts[0].push_back(corner);
        }
    }
}

/// Hills around a rectangle, the farther the paler, with woods on them.
void MakeHills(const std::string& name, float front, float back) {
    constexpr int around = 120;
    constexpr int rings = 14;
    constexpr float reach = 90;
    Vector2 middle(0, (front + back) / 2);
    Vector2 half(park::half, (back - front) / 2);
    // 0 at the edge, 1 where one sees no farther.
    auto shareAt = [&](Vector2 p) {
        // Distance outside the rectangle over the reach, then the square root: 22.5 metres out
        // gives 0.5. This undoes the squared ring spacing used for the mesh below. Past 90 metres
        // the value exceeds 1.
        return std::sqrt(glm::length(glm::max(glm::abs(p - middle) - half, Vector2(0))) / reach);
    };
    auto heightAt = [&](Vector2 p) {
        float out = shareAt(p);
        // The playground's ski jump ends between them: its snow is lower than they are.
        float valley = name.empty() ? Smooth(12, 28, std::abs(p.y - skiJumpAt)) : 1;
        // The height is 0 at the rectangle's edge, so the hills meet the flat ground there. The
        // valley factor is 0 within 12 metres of the ski jump's line and leaves the hills whole
        // beyond 28.
        return valley * Smooth(0, 0.5F, out) * (3 + 13 * park::Noise(p * 0.035F + 50.0F) * out);
    };
    auto pale = [](Color near, float out) {
        return Mix(near, Tone(0xCBE6E4), std::pow(out, 1.4F) * 0.8F);
    };

    engine::Geometry hills;
    hills.parts.resize(1);
    for (int ring = 0; ring <= rings; ++ring) {
        for (int i = 0; i < around; ++i) {
            float turn = float(i) / around * 2 * pi;
            Vector2 way(std::sin(turn), std::cos(turn));
            // Distance from the middle to the rectangle's border in this direction, whichever side
            // is hit first. The lower bound avoids dividing by zero: straight along z, the x term
            // becomes huge and the z term wins.
            float edge = std::min(half.x / std::max(std::abs(way.x), 1e-4F),
                                  half.y / std::max(std::abs(way.y), 1e-4F));
            float out = float(ring) / rings;
            // Squaring packs the rings close to the border, where they are seen from near by. Ring
            // 7 of 14 lies 22.5 metres out, not 45.
            Vector2 p = middle + way * (edge + reach * out * out);
            // Two centimetres low, so that the inner rim ends just under the ground at y = 0.
            hills.positions.emplace_back(p.x, heightAt(p) - 0.02F, p.y);
            Color near = Mix(Tone(0xA4D491), Tone(0x93C988), park::Noise(p * 0.12F));
            hills.colors.push_back(Bytes(pale(near, shareAt(p))));
        }
    }
    for (uint32_t ring = 0; ring < rings; ++ring) {
        for (uint32_t i = 0; i < around; ++i) {
            uint32_t a = ring * around + i;
            // The remainder joins the last vertex of a ring to its first.
            uint32_t b = ring * around + (i + 1) % around;
            for (uint32_t corner : {a, a + around, b + around, a, b + around, b})
                hills.parts[0].push_back(corner);
        }
    }
    engine::Mesh mesh(std::move(hills));
    // The geometry has positions and colours alone, so its normals are computed from the triangles
    // before saving.
    mesh.UpdateNormals();
    Save("maps/" + name + "Hills.mesh", mesh);

    engine::Geometry woods;
    woods.parts.resize(1);
    // Tries 400 places, each turned by the golden angle from the last so that they don't line up
    // in spokes.
    for (int i = 0; i < 400; ++i) {
        // In groups: only where the noise is high.
        float turn = float(i) * 2.399963F;
        Vector2 way(std::sin(turn), std::cos(turn));
        // Starts at the distance of the rectangle's corners, so no tree can stand inside it
        // whatever the direction.
        Vector2 p = middle + way * (glm::length(half) + 70 * std::sqrt(float(i) / 400));
        // A share of 0.25 is 5.6 metres from the rectangle; nearer places stay free.
        if (park::Noise(p * 0.06F + 9.0F) < 0.56F || shareAt(p) < 0.25F) continue;
        // The playground's ski jump stands there.
        if (name.empty() && std::abs(p.y - skiJumpAt) < 11) continue;
        float radius = 1.7F + 1.3F * park::Noise(p * 3.0F);
        // Crowns have no trunks. The ball reaches 1.15 radii down from a middle only 0.8 radii up,
        // so it sinks into the slope. Using heightAt here keeps the trees on the same ground as
        // the mesh.
        AddCrown(woods, {p.x, heightAt(p) + radius * 0.8F, p.y}, radius,
                 pale(Tone(0x86CC8C), shareAt(p) * 0.6F), pale(Tone(0xBDE8A0), shareAt(p) * 0.6F));
    }
    Save("maps/" + name + "Woods.mesh", engine::Mesh(std::move(woods)));
}

/// A dome whose colours go from the haze at the horizon to the blue above, and clouds before it.
void MakeSky() {
    constexpr int around = 32;
    constexpr int rings = 14;
    engine::Geometry dome;
    dome.parts.resize(1);
    for (int ring = 0; ring <= rings; ++ring) {
        // Runs from 7.2 degrees below the horizon up to the zenith, so the dome's lower rim is
        // hidden beneath eye level.
        float rise = (float(ring) / rings * 1.08F - 0.08F) * pi / 2;
        for (int i = 0; i < around; ++i) {
            float turn = float(i) / around * 2 * pi;
            dome.positions.push_back(400.0F * Vector3(std::sin(turn) * std::cos(rise),
                                                      std::sin(rise),
                                                      std::cos(turn) * std::cos(rise)));
            Color low = Mix(Tone(0xE9F5F4), Tone(0xBFE3F7), Smooth(0, 0.35F, rise));
            dome.colors.push_back(Bytes(Mix(low, Tone(0x86C3F0), Smooth(0.25F, 1.3F, rise))));
        }
    }
    for (uint32_t ring = 0; ring < rings; ++ring) {
        for (uint32_t i = 0; i < around; ++i) {
            uint32_t a = ring * around + i;
            uint32_t b = ring * around + (i + 1) % around;
            // Wound the opposite way to the crowns, so that the triangles face inwards, to the
            // viewer inside.
            for (uint32_t corner : {a, a + around, b + around, a, b + around, b})
                dome.parts[0].push_back(corner);
        }
    }
    Save("maps/Sky.mesh", engine::Mesh(std::move(dome)));
    // Unlit, so the dome gets no normals. The clouds use this material too, which is why their
    // light and shade are put into their vertex colours.
    Write("maps/Sky.material", R"({"shader": "Unlit"})");

    Field puff = [](Vector3 p) {
        float cloud = field::Egg(p, {0, 0, 0}, {9, 3.4F, 5});
        cloud = field::Join(cloud, field::Ball(p, {-4, 1.5F, 0}, 3.4F), 1);
        cloud = field::Join(cloud, field::Ball(p, {1, 3, 0.5F}, 4.2F), 1);
        cloud = field::Join(cloud, field::Ball(p, {5.4F, 1, 0}, 2.8F), 1);
        // Cuts the cloud off flat at y = -1.4: below that the second value is positive, which
        // means outside.
        return std::max(cloud, -1.4F - p.y);
    };
    // The box must hold the whole shape; the highest ball, for one, reaches about 3 + 4.2 = 7.2 of
    // the 9 allowed.
    Surface skin = SkinOf(puff, {-11, -4, -7}, {11, 9, 7}, 0.8F);
    engine::Geometry cloud;
    cloud.positions = skin.points;
    cloud.normals = NormalsOf(puff, skin.points);
    cloud.parts = {skin.triangles};
    for (size_t i = 0; i < skin.points.size(); ++i) {
        // Brightness follows how far the surface faces up, with a little extra for height, so
        // undersides turn bluish.
        float light = Smooth(-0.7F, 0.8F, cloud.normals[i].y + 0.06F * skin.points[i].y);
        cloud.colors.push_back(Bytes(Mix(Tone(0xD8E8F5), Tone(0xFFFFFF), light)));
    }
    Save("maps/Cloud.mesh", engine::Mesh(std::move(cloud)));
}

/// The lawn for the corners: each has a bright square.
Json Plots(int rows) {
    constexpr int size = 512;
    engine::Image image(size, size);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            // The picture covers one corner's place, measured in metres at the pixel's middle.
            Vector2 p((float(x) + 0.5F) / size * side, (float(y) + 0.5F) / size * side);
            // Signed distance to a square of 12 metres with corners rounded by 0.6, negative
            // inside. Six metres from the middle along x, the gap is 0.6, its length is 0.6, and
            // the edge comes out as 0.
            Vector2 gap = glm::abs(p - side / 2) - 6.0F + 0.6F;
            float edge = glm::length(glm::max(gap, Vector2(0))) +
                         std::min(std::max(gap.x, gap.y), 0.0F) - 0.6F;
            Color color = Mix(Tone(0xA9D795), Tone(0x98CC8A), 0.5F);
            // Distance to the nearest joint between floor tiles of 1.5 metres; the joints darken
            // within a few centimetres.
            Vector2 tile = glm::abs(p / 1.5F - glm::round(p / 1.5F)) * 1.5F;
            Color floor = Mix(Tone(0xF4E9DA), Tone(0xE6D8C5),
                              0.7F * Smooth(0.05F, 0.02F, std::min(tile.x, tile.y)));
            // The outermost 20 centimetres of the square form a pale border, which fades into the
            // grass over the next 4.
            color = Mix(color, edge < -0.2F ? floor : Tone(0xFFF9F0), Smooth(0.04F, 0, edge));
            engine::Color32 bytes = Bytes(color);
            // Alpha carries no transparency in this opaque lawn but a mark: 64 on the square, 255
            // on the grass.
            bytes.a = edge < 0 ? 64 : 255;
            std::memcpy(&image.pixels[size_t(y * size + x) * 4], &bytes, 4);
        }
    }
    SavePicture("maps/Plot.png", std::move(image));
    Write(
        "maps/Plots.material",
        R"({"shader": "Ground", "_MainTex": {"texture": "maps/Plot", "wrap": "Repeat"}, "_Detail": {"texture": "maps/Grass", "wrap": "Repeat"}})");

    float deep = side * float(rows);
    engine::Geometry lawn;
    lawn.positions = {
        {-park::half, 0, -deep}, {-park::half, 0, 0}, {park::half, 0, 0}, {park::half, 0, -deep}};
    lawn.normals = std::vector<Vector3>(4, {0, 1, 0});
    // One repeat of the picture per corner, so the texture has to wrap. A lawn of two rows gets uv
    // up to (4, 2).
    lawn.uv = {{0, 0}, {0, rows}, {columns, rows}, {columns, 0}};
    lawn.parts = {{0, 1, 2, 0, 2, 3}};
    Save("maps/Plots.mesh", engine::Mesh(std::move(lawn)));
    // The lawn begins at the park's edge and runs towards negative z, ending at the front that
    // MakePlayground computes from the same side and rows.
    Json plots = Shown("Plots", "Plots").Set("at", park::ToJson({0, 0, -park::half}));
    Json box = Json::Object();
    // One metre thick with its top at y = 0, level with the lawn.
    box.Set("type", "Collider").Set("center", park::ToJson({0, -0.5F, -deep / 2}));
    plots.At("components").Add(std::move(box.Set("size", park::ToJson({park::half * 2, 1, deep}))));
    return plots;
}

/// A hedge that nobody gets over.
Json Hedge(float front, float back) {
    const Color green = Tone(0xA5D99B);
    constexpr float out = park::half;
    // The two long sides take the full length, and the ends fit between them so that the bricks
    // don't overlap at the corners.
    std::vector<park::Brick> bricks = {
        {{-out, 0, front}, {-out + 0.9F, 1.1F, back}, green},
        {{out - 0.9F, 0, front}, {out, 1.1F, back}, green},
        {{-out + 0.9F, 0, back - 0.9F}, {out - 0.9F, 1.1F, back}, green},
        {{-out + 0.9F, 0, front}, {out - 0.9F, 1.1F, front + 0.9F}, green}};
    Json hedge = park::Build("Hedge", bricks);
    Json& components = hedge.At("components");
    for (size_t i = 0; i < bricks.size(); ++i) {
        // Counts on park::Build listing one collider per brick, in the same order, after a first
        // component that is something else.
        Json& box = components.At(i + 1);
        // Also not with a jump of 15 metres.
        constexpr float high = 20;
        // Size and centre must change together: 20 high around 10 keeps the box standing on the
        // ground, while the visible hedge stays at 1.1 metres.
        box.At("size").At(1) = high;
        box.At("center").At(1) = high / 2;
    }
    return hedge;
}

/// Where visitors begin, in a ring on the plaza.
Json SpawnPoints() {
    Json points = Json::List();
    // Eight points, 45 degrees apart and 2.5 metres from the middle, each turned by its own angle
    // on the ring. Point 3 is at x = 2.5, z = 0 with a turn of 90.
    for (int i = 0; i < 8; ++i) {
        float turn = float(i) * pi / 4;
        Json point = Json::Object();
        point.Set("name", "Point " + std::to_string(i + 1));
        point.Set("at", park::ToJson({2.5F * std::sin(turn), 0, 2.5F * std::cos(turn)}));
        points.Add(std::move(point.Set("turn", park::ToJson({0, glm::degrees(turn), 0}))));
    }
    Json area = Json::Object();
    return std::move(area.Set("name", "Spawn Area (0)").Set("children", std::move(points)));
}

}  // namespace

// The front is the smaller z and the back the larger. The name is a prefix for the hills and
// woods, so maps with different names keep separate files, while sky and clouds are shared. The
// objects come back as a list for the caller to put into its scene.
Json Landscape(const std::string& name, float front, float back) {
    MakeHills(name, front, back);
    Json objects = Json::List();
    objects.Add(Shown(name + "Hills", "Toy")).Add(Shown(name + "Woods", "Toy"));
    objects.Add(Shown("Sky", "Sky"));
    auto shine = [&objects](const char* light, Vector3 angles, const char* color,
                            double intensity) {
        Json component = Json::Object();
        component.Set("type", "Light").Set("color", color).Set("intensity", intensity);
        Json object = Json::Object();
        object.Set("name", light).Set("turn", park::ToJson(angles));
        objects.Add(
            std::move(object.Set("components", std::move(Json::List().Add(std::move(component))))));
    };
    // Both lights take their direction from this: the weaker one shines from the opposite side, so
    // it stays opposite if the sun is moved.
    Vector3 sun = park::SunAngles();
    // By this name scripts switch it.
    shine("QuveloDefaultLight", sun, "#FFF6E6", 1);
    // What sky and ground give back to the sides in the shade.
    shine("Daylight", {10, sun.y + 180, 0}, "#EAF0FF", 0.4);
    for (int i = 0; i < 9; ++i) {
        float turn = float(i) * 2.4F;
        // Distances go 120, 160, 200 in turn, well within the dome's radius of 400. The remainders
        // below likewise vary height, from 46 to 100, and scale, from 0.9 to 1.65, without random
        // numbers, so each run gives the same sky.
        float away = 120 + 40 * float(i % 3);
        Json cloud = Shown("Cloud", "Sky");
        // Replaces the name set by Shown, so the objects differ while they share one mesh.
        cloud.Set("name", "Cloud " + std::to_string(i + 1));
        cloud.Set("at", park::ToJson({away * std::sin(turn), 46 + 9 * float(i * 5 % 7),
                                      away * std::cos(turn)}));
        cloud.Set("turn", park::ToJson({0, glm::degrees(turn), 0}));
        objects.Add(std::move(cloud.Set("scale", 0.9 + 0.25 * (i * 3 % 4))));
    }
    return objects;
}

void MakePlayground() {
    std::vector<std::string> corners;
    // With an error code the iterator doesn't throw when the folder can't be opened; the loop is
    // then empty and the playground has no corners.
    std::error_code missing;
    for (const auto& entry :
         std::filesystem::directory_iterator("content/maps/playground", missing)) {
        if (entry.path().extension() == ".template")
            corners.push_back(entry.path().stem().string());
    }
    // Directory order is unspecified; sorting makes the places repeatable. A new template still
    // shifts those that sort after it.
    std::ranges::sort(corners);
    // Rounds up: 5 corners give 8 / 4 = 2 rows. With none there is still one row of empty squares.
    int rows = std::max(1, (int(corners.size()) + columns - 1) / columns);
    float front = -park::half - side * float(rows);

    MakeBlock();
    // Writes the sky and cloud files that the objects from Landscape refer to.
    MakeSky();
    Json objects = park::Make();
    objects.Add(Plots(rows)).Add(Hedge(front, park::half)).Add(SpawnPoints());
    Json skiJump = Json::Object();
    skiJump.Set("from", "maps/things/SkiJump").Set("name", "SkiJump");
    objects.Add(std::move(skiJump.Set("at", park::ToJson({0, 0, skiJumpAt}))));
    Json around = Landscape("", front, park::half);
    // Moved over one by one, so that the scene keeps a flat list of children.
    for (size_t i = 0; i < around.Size(); ++i) objects.Add(std::move(around.At(i)));
    for (size_t i = 0; i < corners.size(); ++i) {
        Json corner = Json::Object();
        corner.Set("from", "maps/playground/" + corners[i]).Set("name", corners[i]);
        // Must hit the middle of the squares painted by Plots. Corner 5 is in column 1, row 1: x
        // is 1.5 sides from the left edge, z is 1.5 sides beyond the park's edge.
        float x = (float(i % columns) + 0.5F) * side - park::half;
        float z = -park::half - (std::floor(float(i) / columns) + 0.5F) * side;
        objects.Add(std::move(corner.Set("at", park::ToJson({x, 0, z}))));
    }
    Json scene = Json::Object();
    Write("maps/playground.scene", scene.Set("children", std::move(objects)).WritePretty());
}
