/*
 * Writes a ski jump: the meshes of snow and track, clips that carry a rider over them, and a
 * motion graph naming those clips. Two functions give the heights of track and snow at any x, and
 * both meshes and ways ask them, so a change of shape moves the rider along with the ground. The
 * states are made to meet: each way starts where the one before it leaves the rider, at the top,
 * at the edge or at the landing place. Since they write separate files, the three steps don't
 * depend on their order.
 */
#include "tools/make-content/playground/SkiHill.h"

#include <cmath>
#include <functional>
#include <numbers>

#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Clips.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Field.h"
#include "tools/make-content/common/MapParts.h"
#include "tools/make-content/common/Park.h"

using engine::Color;
using engine::Json;
using engine::Vector2;
using engine::Vector3;
using park::Tone;

namespace {

// Along x, in metres: where one starts, jumps off, and where the snow begins and ends.
constexpr float top = -60;
// The snow begins 2 metres before this, so it reaches under the track's end.
constexpr float edge = -22;
constexpr float snow = -24;
constexpr float end = 62;

/// The track's height.
float TrackAt(float x) {
    // Falls from 27 at the top to 11.5 at the edge; halfway, at -41, it is about 15.4. Squaring
    // makes it steep at first and level at the edge, and the clamp keeps it level beyond both
    // ends.
    float left = std::clamp((edge - x) / (edge - top), 0.0F, 1.0F);
    return 11.5F + 15.5F * left * left;
}
/// The height of the snow on which one lands.
float SnowAt(float x) { return 1.5F + 7 * (1 - field::Smooth(-20, 44, x)); }

// --- What one sees ---------------------------------------------------------------------------------

struct Shape {
    engine::Geometry geometry;

    Shape() { geometry.parts.resize(1); }
    /// Seen from where its corners run with the clock.
    void AddFace(Vector3 a, Vector3 b, Vector3 c, Vector3 d, Color low, Color high) {
        auto first = uint32_t(geometry.positions.size());
        const Vector3 corners[] = {a, b, c, d};
        const Color colors[] = {low, high, high, low};
        for (int i = 0; i < 4; ++i) {
            geometry.positions.push_back(corners[i]);
            auto byte = [](float share) { return uint8_t(share * 255 + 0.5F); };
            geometry.colors.push_back(
                {byte(colors[i].r), byte(colors[i].g), byte(colors[i].b), 255});
        }
        for (uint32_t corner : {0U, 1U, 2U, 0U, 2U, 3U})
            geometry.parts[0].push_back(first + corner);
    }
    // Four sides and a top, but no underside. `least` must be below `most` on every axis, or the
    // faces would look inwards.
    void AddBox(Vector3 least, Vector3 most, Color tone) {
        Vector3 a = least;
        Vector3 b = most;
        AddFace({a.x, a.y, a.z}, {a.x, b.y, a.z}, {b.x, b.y, a.z}, {b.x, a.y, a.z}, tone, tone);
        AddFace({b.x, a.y, b.z}, {b.x, b.y, b.z}, {a.x, b.y, b.z}, {a.x, a.y, b.z}, tone, tone);
        AddFace({a.x, a.y, b.z}, {a.x, b.y, b.z}, {a.x, b.y, a.z}, {a.x, a.y, a.z}, tone, tone);
        AddFace({b.x, a.y, a.z}, {b.x, b.y, a.z}, {b.x, b.y, b.z}, {b.x, a.y, b.z}, tone, tone);
        AddFace({a.x, b.y, a.z}, {a.x, b.y, b.z}, {b.x, b.y, b.z}, {b.x, b.y, a.z}, tone, tone);
    }
    // Gives the geometry away, so a shape can be saved once and is of no use afterwards.
    void Save(const char* path) {
        engine::Mesh mesh(std::move(geometry));
        mesh.UpdateNormals();
        ::Save(path, mesh);
    }
};

void SaveSnow() {
    const Color white = Tone(0xFFFFFF);
    const Color blue = Tone(0xCFE6F7);
    const Color green = Tone(0xB7DDB0);
    constexpr float half = 4.5F;
    constexpr float step = 2;
    Shape shape;
    // The bank runs out half a metre for each metre of height, plus half a metre: for a height of
    // 8.5 its foot is 9.25 from the middle.
    auto foot = [](float height) { return half + 0.5F + height * 0.5F; };
    // The 86 metres divide evenly into 43 strips; with a step that didn't, the last strip would
    // stick out beyond the closing wall at the end.
    for (float x = snow; x < end; x += step) {
        float next = x + step;
        float a = SnowAt(x);
        float b = SnowAt(next);
        // Now and then a line, by which one sees how far a flight was.
        bool isLine = std::fmod(x - snow, 10) < step;
        Color tone = isLine ? Tone(0xF7B9C4) : white;
        shape.AddFace({x, a, -half}, {x, a, half}, {next, b, half}, {next, b, -half}, tone, tone);
        for (float side : {-1.0F, 1.0F}) {
            Vector3 low(x, -1, side * foot(a));
            Vector3 high(x, a, side * half);
            Vector3 nextHigh(next, b, side * half);
            Vector3 nextLow(next, -1, side * foot(b));
            // The corner order is reversed on the other side, so that both banks face outwards.
            if (side < 0) shape.AddFace(low, high, nextHigh, nextLow, green, blue);
            if (side > 0) shape.AddFace(nextLow, nextHigh, high, low, green, blue);
        }
    }
    // Closes the two ends; they look in opposite directions, hence the reversed corners.
    for (float x : {snow, end}) {
        float height = SnowAt(x);
        Vector3 corners[] = {
            {x, -1, foot(height)}, {x, height, half}, {x, height, -half}, {x, -1, -foot(height)}};
        if (x == snow) {
            shape.AddFace(corners[0], corners[1], corners[2], corners[3], green, blue);
        } else {
            shape.AddFace(corners[3], corners[2], corners[1], corners[0], green, blue);
        }
    }
    shape.Save("maps/SkiSnow.mesh");
}

void SaveTrack() {
    const Color white = Tone(0xFDFDFF);
    const Color coral = Tone(0xF6A591);
    const Color wood = Tone(0xDDAE82);
    constexpr float half = 1.5F;
    constexpr float thick = 0.5F;
    constexpr float step = 1;
    Shape shape;
    // Starts 3 metres before the top, where the height is held, which gives a level place to stand
    // on.
    for (float x = top - 3; x < edge; x += step) {
        float next = x + step;
        float a = TrackAt(std::max(x, top));
        float b = TrackAt(std::max(next, top));
        shape.AddFace({x, a, -half}, {x, a, half}, {next, b, half}, {next, b, -half}, white, white);
        shape.AddFace({next, b - thick, -half}, {next, b - thick, half}, {x, a - thick, half},
                      {x, a - thick, -half}, coral, coral);
        for (float side : {-1.0F, 1.0F}) {
            // A rail stands a little higher than the snow.
            constexpr float rail = 0.35F;
            Vector3 low(x, a - thick, side * half);
            Vector3 high(x, a + rail, side * half);
            Vector3 nextHigh(next, b + rail, side * half);
            Vector3 nextLow(next, b - thick, side * half);
            // Each side is added in both directions, since the rail is seen from the track as well
            // as from outside.
            shape.AddFace(low, high, nextHigh, nextLow, coral, coral);
            shape.AddFace(nextLow, nextHigh, high, low, coral, coral);
        }
    }
    for (float x = top - 2; x < edge; x += 6) {
        float height = TrackAt(std::max(x, top)) - thick;
        for (float side : {-1.2F, 1.2F}) {
            shape.AddBox({x - 0.2F, -2, side - 0.2F}, {x + 0.2F, height, side + 0.2F}, wood);
        }
        // Beams every 5 metres from 3 upwards, ending at least a metre below the track: five at
        // the highest posts, 3 to 23, and two at the last ones.
        for (float beam = 3; beam < height - 1; beam += 5) {
            shape.AddBox({x - 0.12F, beam, -1.2F}, {x + 0.12F, beam + 0.3F, 1.2F}, wood);
        }
    }
    // A hut, below: whoever starts is looked at from behind.
    float floor = TrackAt(top) - thick;
    shape.AddBox({top - 6, floor - 3, -2.2F}, {top - 1, floor - 0.3F, 2.2F}, Tone(0xFFF7EC));
    shape.AddBox({top - 6.4F, floor - 0.3F, -2.6F}, {top - 0.6F, floor, 2.6F}, coral);
    shape.Save("maps/SkiTrack.mesh");
}

// --- The ways --------------------------------------------------------------------------------------

/// Where the skier is after so many seconds: x and y.
using Way = std::function<Vector2(float seconds)>;

/// Leans with the way.
std::string SaveWay(const char* name, float length, bool loops, const Way& way) {
    constexpr int keys = 44;
    engine::Curve x;
    engine::Curve y;
    engine::ClipTrack turn{"Rider", engine::TrackKind::Rotation, "", {{}, {}, {}, {}}};
    float step = length / keys;
    for (int i = 0; i <= keys; ++i) {
        float time = step * float(i);
        Vector2 at = way(time);
        Vector2 before = way(std::max(time - step / 2, 0.0F));
        Vector2 after = way(std::min(time + step / 2, length));
        Vector2 moved = after - before;
        Vector2 speed = moved / step;
        x.keys.push_back({time, at.x, speed.x, speed.x});
        y.keys.push_back({time, at.y, speed.y, speed.y});
        // Standing still, one stands upright.
        float rise = glm::length(moved) > 0.02F ? std::atan2(moved.y, moved.x) : 0;
        constexpr float soft = 0.6F;
        // The rider takes over 0.6 of the slope: on a descent of 30 degrees it leans by 18. The 90
        // degrees turn it towards x.
        engine::Quaternion look = engine::FromAngles({-glm::degrees(rise) * soft, 90, 0});
        const float parts[] = {look.x, look.y, look.z, look.w};
        for (size_t k = 0; k < 4; ++k) turn.curves[k].keys.push_back({time, parts[k], 0, 0});
    }
    std::string path = std::string("maps/Ski") + name;
    clips::Save((path + ".clip").c_str(), name, length, loops,
                {clips::Moved("Rider", std::move(x), std::move(y), {}), std::move(turn)});
    return path;
}

// The clamp comes first because a negative number to a broken power is not a number; shares before
// the start or after the end simply stay at 0 or 1.
float Eased(float share, float power) { return std::pow(std::clamp(share, 0.0F, 1.0F), power); }

Json StateOf(const char* name) {
    Json state;
    return std::move(state.Set("name", name).Set("transitions", Json::List()));
}
/// Shorter and longer ones, by the score.
Json Blended(const char* name, float length,
             const std::function<Vector2(float far, float time)>& way) {
    Json blends = Json::List();
    const std::pair<const char*, float> reaches[] = {{"Near", 0}, {"Middle", 0.5F}, {"Far", 1}};
    for (auto [reach, far] : reaches) {
        std::string path = SaveWay((std::string(name) + reach).c_str(), length, false,
                                   [&, far](float time) { return way(far, time); });
        Json blend;
        blends.Add(std::move(blend.Set("clip", path).Set("at", far)));
    }
    return std::move(
        StateOf(name).Set("blends", std::move(blends)).Set("blendParameter", "BlendScore"));
}

void SaveWays() {
    constexpr float stands = 4.4F;
    constexpr float slides = 8;
    constexpr float flies = 11;
    // Landing places are at x 6, 21 and 36 for the three reaches. Both JUMP and LAND use them, so
    // at equal scores one ends where the other begins.
    auto landsAt = [](float far) { return 6 + 30 * far; };
    Json states = Json::List();
    auto add = [&states](const char* state, const char* name, float length, const Way& way) {
        std::string path = SaveWay(name, length, false, way);
        states.Add(std::move(StateOf(state).Set("clip", path)));
    };
    add("WAIT", "Wait", 1, [](float) { return Vector2(top, TrackAt(top)); });
    // For 4.4 seconds the share is negative and the rider stays at the top; then the power of 1.7
    // lets it gather speed. Halfway through the slide it is at about x -48, not yet a third of the
    // way.
    add("DOWNHILL", "Down", stands + slides, [](float time) {
        float x = top + (edge - top) * Eased((time - stands) / slides, 1.7F);
        return Vector2(x, TrackAt(x));
    });
    states.Add(Blended("JUMP", flies, [=](float far, float time) {
        float share = time / flies;
        float x = landsAt(far) + (edge - landsAt(far)) * Eased(1 - share, 1.25F);
        // Zero at both ends and highest in the middle: 3 metres for the shortest jump, 6 for the
        // farthest.
        float arc = (3 + 3 * far) * 4 * share * (1 - share);
        return Vector2(x, glm::mix(TrackAt(edge), SnowAt(landsAt(far)), share) + arc);
    }));
    states.Add(Blended("LAND", flies, [=](float far, float time) {
        // Slides 17 metres in 4.5 seconds, ever slower, then stands for the rest of the clip. The
        // farthest ends at 53, before the snow does at 62.
        float x = landsAt(far) + 17 * (1 - Eased(1 - time / 4.5F, 2));
        return Vector2(x, SnowAt(x));
    }));
    add("FAIL", "Fall", 6, [](float time) {
        float x = edge + 18 * (1 - Eased(1 - time / 3.4F, 1.8F));
        // Drops from the edge to the snow within 1.4 seconds, faster and faster, and then follows
        // the snow while still sliding until 3.4.
        float falls = Eased(time / 1.4F, 2);
        return Vector2(x, glm::mix(TrackAt(edge), SnowAt(x), falls));
    });
    Json parameter;
    Json layer;
    layer.Set("name", "Base").Set("states", std::move(states)).Set("weight", 1);
    Json graph;
    graph.Set("type", "engine.MotionGraph");
    // The name has to match the `blendParameter` of the blended states.
    graph.Set("parameters", Json::List().Add(std::move(parameter.Set("name", "BlendScore"))));
    graph.Set("layers", Json::List().Add(std::move(layer)));
    Write("maps/SkiWays.data", graph.Write());
}

}  // namespace

void MakeSkiHill() {
    SaveSnow();
    SaveTrack();
    SaveWays();
}
