/*
 * Builds the keyframes of the party games' animations in code and writes each clip under
 * PartyGame/. Through and Lines make curves from times and values; Pop, Move, Scale and Turn
 * append tracks to a clip, each aimed at an object by its path. For all clips but the arrow,
 * SavePop sets name, length and loops, hands the clip to a callback that adds the tracks, then
 * saves it. The groups that MakePartyClips runs share only helpers and constant curves, so their
 * order is free.
 */
#include <cmath>
#include <numbers>
#include <string>

#include "engine/animation/Clip.h"
#include "engine/base/Math.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/party/Party.h"

using engine::Clip;
using engine::Curve;
using engine::TrackKind;
using engine::Vector3;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

// The two zeros are the slopes into and out of a key, so the curve is level at each one. Points
// must come in order of time.
Curve Through(std::initializer_list<std::pair<float, float>> points) {
    Curve curve;
    for (auto [time, value] : points) curve.keys.push_back({time, value, 0, 0});
    return curve;
}
/// Seen from one moment to another, when it pops up and shrinks away again.
void Pop(Clip& clip, const std::string& path, float from, float to) {
    // Overshoots to 1.18, then holds 1 until shortly before the end. The keys stay in order only
    // if to is more than 0.36 above from. With from at 0 the first two keys coincide, which is
    // fine for Through, while Lines would divide by zero.
    Curve size = Through(
        {{0, 0}, {from, 0}, {from + 0.14F, 1.18F}, {from + 0.24F, 1}, {to - 0.12F, 1}, {to, 0}});
    clip.tracks.push_back({path, TrackKind::Scale, "", {size, size, size}});
}

// Length and loops are set before fill runs, so a callback can read the one and override the
// other, as in MakeVisitors. A name without a slash is kept whole: rfind gives npos, and adding 1
// wraps it to 0.
void SavePop(const std::string& name, float length, const auto& fill) {
    auto clip = engine::Make<Clip>();
    clip->name = name.substr(name.rfind('/') + 1);
    clip->length = length;
    clip->loops = false;
    fill(*clip);
    Save("PartyGame/" + name + ".clip", *clip);
}
/// From one value to the next, as fast on all of the way.
Curve Lines(std::initializer_list<std::pair<float, float>> points) {
    Curve curve = Through(points);
    // Each side of a key gets the slope to its neighbour, and the outer sides of the first and
    // last stay 0. Two keys must not share a time. From 8.55 at 0 to -3.15 at 1.3 the slope is
    // -11.7 / 1.3 = -9.
    for (size_t i = 0; i < curve.keys.size(); ++i) {
        auto slope = [&](size_t a, size_t b) {
            return (curve.keys[b].value - curve.keys[a].value) /
                   (curve.keys[b].time - curve.keys[a].time);
        };
        if (i > 0) curve.keys[i].in = slope(i - 1, i);
        if (i + 1 < curve.keys.size()) curve.keys[i].out = slope(i, i + 1);
    }
    return curve;
}
void Move(Clip& clip, const std::string& path, Curve x, Curve y, Curve z) {
    clip.tracks.push_back(
        {path, TrackKind::Position, "", {std::move(x), std::move(y), std::move(z)}});
}
void Scale(Clip& clip, const std::string& path, Curve x, Curve y, Curve z) {
    clip.tracks.push_back({path, TrackKind::Scale, "", {std::move(x), std::move(y), std::move(z)}});
}
/// About an axis, by degrees.
void Turn(Clip& clip, const std::string& path, Vector3 axis,
          std::initializer_list<std::pair<float, float>> degrees) {
    // The four curves are a quaternion's x, y, z and w. The axis must have length 1, or the result
    // is no pure rotation.
    engine::ClipTrack track{path, TrackKind::Rotation, "", {{}, {}, {}, {}}};
    Curve angle = Lines(degrees);
    // Short steps keep the turn close to the angle's own curve: 540 degrees in a second become
    // 21.6 from key to key. Angles past 360 are not wrapped, so neighbouring quaternions stay
    // close.
    constexpr float step = 0.04F;
    float length = angle.keys.back().time;
    // Half a step of slack keeps the last sample although rounding adds up in time; the angle is
    // never read past its last key.
    for (float time = 0; time < length + step / 2; time += step) {
        float half = glm::radians(angle.At(std::min(time, length))) / 2;
        const float parts[] = {axis.x * std::sin(half), axis.y * std::sin(half),
                               axis.z * std::sin(half), std::cos(half)};
        for (size_t i = 0; i < 4; ++i) track.curves[i].keys.push_back({time, parts[i], 0, 0});
    }
    clip.tracks.push_back(std::move(track));
}
const Curve none = Through({{0, 0}});
const Curve whole = Through({{0, 1}});

// --- What pops up on the screen --------------------------------------------------------------------

void MakeRounds() {
    for (int round = 1; round <= 5; ++round) {
        // Each clip has a track for all five rounds and holds the other four at size 0, so it also
        // hides what another clip has shown.
        SavePop("round" + std::to_string(round), 2, [round](Clip& clip) {
            for (int each = 1; each <= 5; ++each) {
                std::string path = "Round" + std::to_string(each);
                engine::Curve none = Through({{0, 0}});
                if (each == round) {
                    Pop(clip, path, 0, 1);
                } else {
                    clip.tracks.push_back({path, engine::TrackKind::Scale, "", {none, none, none}});
                }
            }
            Pop(clip, "Start", 1, 2);
        });
    }
}

void MakeArrow() {
    auto arrow = engine::Make<Clip>();
    arrow->name = "arrow";
    arrow->length = 2;
    engine::ClipTrack turn{"", engine::TrackKind::Rotation, "", {{}, {}, {}, {}}};
    constexpr int keys = 16;
    for (int i = 0; i <= keys; ++i) {
        float time = arrow->length * float(i) / keys;
        // A quaternion holds half the angle, so 0 to pi is one full turn about Y. At key 8, after
        // 1 second, y is 1 and w is 0: 180 degrees. The end, w = -1, is the same pose as the
        // start.
        float half = pi * float(i) / keys;
        // How fast half grows, in radians a second. With it the slopes below are the exact
        // derivatives of sine and cosine, which keeps the turn even.
        float speed = pi / arrow->length;
        turn.curves[0].keys.push_back({time, 0, 0, 0});
        turn.curves[1].keys.push_back(
            {time, std::sin(half), std::cos(half) * speed, std::cos(half) * speed});
        turn.curves[2].keys.push_back({time, 0, 0, 0});
        turn.curves[3].keys.push_back(
            {time, std::cos(half), -std::sin(half) * speed, -std::sin(half) * speed});
    }
    arrow->tracks.push_back(std::move(turn));
    Save("PartyGame/arrow.clip", *arrow);
}

void MakePops() {
    SavePop("finish", 1, [](Clip& clip) { Pop(clip, "Text", 0, 1); });
    SavePop("UIFX_GC_Candy_Score", 1, [](Clip& clip) {
        Pop(clip, "Score", 0, 1);
        engine::Curve still = Through({{0, 0}});
        engine::Curve rise = Through({{0, 0}, {1, 60}});
        clip.tracks.push_back({"Score", engine::TrackKind::Position, "", {still, rise, still}});
    });
    SavePop("burst", 1.5F, [](Clip& clip) {
        constexpr int stars = 10;
        for (int i = 0; i < stars; ++i) {
            float turn = 2 * pi * float(i) / stars;
            // Long and short rays take turns. Each star lasts 0.04 seconds longer than the one
            // before; the last shrinks away at 1.46, just within the clip's 1.5.
            float reach = i % 2 ? 150 : 210;
            engine::Curve x = Through({{0, 0}, {0.5F, reach * std::cos(turn)}});
            engine::Curve y = Through(
                {{0, 0}, {0.5F, reach * std::sin(turn)}, {1.5F, reach * std::sin(turn) - 90}});
            std::string path = "Star" + std::to_string(i);
            clip.tracks.push_back(
                {path, engine::TrackKind::Position, "", {x, y, Through({{0, 0}})}});
            Pop(clip, path, 0, 1.1F + 0.04F * float(i));
        }
    });
    SavePop("touch", 0.4F, [](Clip& clip) {
        Curve grows = Through({{0, 0.7F}, {0.4F, 1.35F}});
        Scale(clip, "Ring", grows, grows, whole);
        clip.tracks.push_back(
            {"Ring", TrackKind::Field, "Fade.alpha", {Through({{0, 0.9F}, {0.4F, 0}})}});
    });
}

// --- The games' own --------------------------------------------------------------------------------

/// What comes at the players reaches them at 0.95 seconds.
void MakeObstacles() {
    constexpr float length = 1.3F;
    constexpr float speed = 9;
    // Z is (0.95 - time) * 9, so it passes 0 at 0.95 seconds and runs on to -3.15. The level keys
    // of Through would shift that moment.
    Curve comes = Lines({{0, 0.95F * speed}, {length, (0.95F - length) * speed}});
    SavePop("Obstacle/obstacle1", length, [&](Clip& clip) {
        Move(clip, "Log", none, Through({{0, 0.17F}}), comes);
        Scale(clip, "Log", whole, whole, whole);
        Scale(clip, "Stone", none, none, none);
        Turn(clip, "Log", {1, 0, 0}, {{0, 0}, {length, -900}});
    });
    SavePop("Obstacle/obstacle2", length, [&](Clip& clip) {
        Move(clip, "Stone", none, Through({{0, 1.12F}}), comes);
        Scale(clip, "Stone", whole, whole, whole);
        Scale(clip, "Log", none, none, none);
    });
    SavePop("Obstacle/lost", 1.4F, [](Clip& clip) {
        Pop(clip, "Mark", 0, 1.3F);
        Move(clip, "Mark", none, Through({{0, 0}, {1.3F, 50}}), none);
    });
    SavePop("Obstacle/out", 2, [](Clip& clip) { Pop(clip, "Text", 0, 2); });
}

void MakeVisitors() {
    // Hops, leans and looks of those who sit in a bus.
    for (int i = 1; i <= 5; ++i) {
        SavePop("VisiterAlien/Take 00" + std::to_string(i), 0.8F + 0.12F * float(i),
                [i](Clip& clip) {
                    // Overrides what SavePop has set. The tracks end on the values they began
                    // with, so the loop has no jump.
                    clip.loops = true;
                    float end = clip.length;
                    float lean = i % 2 == 0 ? 12 : -10;
                    Move(clip, "Body", none,
                         Through({{0, 0},
                                  {end / 4, 0.02F * float(i)},
                                  {end / 2, 0},
                                  {end * 0.75F, 0.02F * float(i)},
                                  {end, 0}}),
                         none);
                    Turn(clip, "Body", i > 3 ? Vector3(0, 1, 0) : Vector3(0, 0, 1),
                         {{0, 0}, {end / 4, lean}, {end * 0.75F, -lean}, {end, 0}});
                });
    }
    for (const char* name : {"DogIdle", "PenguinIdle"}) {
        SavePop(std::string("VisiterAlien/") + name, 1.2F, [name](Clip& clip) {
            clip.loops = true;
            Turn(clip, "Body", *name == 'D' ? Vector3(0, 1, 0) : Vector3(0, 0, 1),
                 {{0, 0}, {0.3F, 12}, {0.9F, -12}, {1.2F, 0}});
        });
    }
    // Runs until it stumbles.
    SavePop("VisiterAlien/FollowAndFalldown", 4.4F, [](Clip& clip) {
        // Hops until 3.3 seconds, with every second key at 0.12. The turn below keeps its lean
        // just as long before the fall, so these times must change together.
        Curve hops;
        for (int i = 0; i <= 22; ++i)
            hops.keys.push_back({0.15F * float(i), i % 2 == 0 ? 0 : 0.12F, 0, 0});
        hops.keys.push_back({3.6F, 0.1F, 0, 0});
        Move(clip, "Body", none, hops, none);
        Turn(clip, "Body", {1, 0, 0}, {{0, 14}, {3.3F, 14}, {3.6F, 92}, {4.4F, 92}});
    });
    SavePop("VisiterAlien/question", 6, [](Clip& clip) { Pop(clip, "Bubble", 0.3F, 6); });
}

void MakeShutter() {
    auto save = [](const char* name, float from, float to) {
        SavePop(std::string("StopWatch/") + name, 0.25F, [from, to](Clip& clip) {
            Curve across = Through({{0, from}, {0.25F, to}});
            // Scales about each half's own origin. The Shutter mesh from MakeWatch has its outer
            // edge there, so a small x draws it aside to that edge.
            for (const char* half : {"Left", "Right"}) Scale(clip, half, across, whole, whole);
        });
    };
    save("StopWatch_ShutterOpen", 1, 0.001F);
    save("StopWatch_ShutterClose", 0.001F, 1);
}

void MakeRings() {
    // In an arc, and round and round.
    SavePop("ThrowRing/QG_Anim_NoticeRingFly", 1, [](Clip& clip) {
        Move(clip, "Body", none, Lines({{0, 0}, {0.2F, 0.5F}, {0.45F, 0.8F}, {0.7F, 0.6F}, {1, 0}}),
             none);
        Turn(clip, "Body", {0, 1, 0}, {{0, 0}, {1, 540}});
    });
    SavePop("ThrowRing/UIFX_GC_Candy_Circle", 1, [](Clip& clip) {
        clip.loops = true;
        Curve breathes = Through({{0, 1}, {0.5F, 1.07F}, {1, 1}});
        Scale(clip, "", breathes, breathes, whole);
    });
    SavePop("ThrowRing/UIFX_GC_Candy_Select", 0.4F, [](Clip& clip) {
        Curve jumps = Through({{0, 1}, {0.12F, 1.25F}, {0.4F, 1.1F}});
        Scale(clip, "", jumps, jumps, whole);
    });
}

}  // namespace

void MakePartyClips() {
    MakeRounds();
    MakeArrow();
    MakePops();
    MakeObstacles();
    MakeVisitors();
    MakeShutter();
    MakeRings();
}
