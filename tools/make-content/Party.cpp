/*
 * Makes what the party games need from formulas: sounds, body motions, clips for things popping up
 * on the screen, and a few meshes with a picture. MakePartyThings runs six steps, and none takes a
 * result from another; each writes its files through Save or SavePicture. Sounds are lists of
 * Voice that SaveVoices mixes into samples. Motions are pose functions over a share of the clip
 * from 0 to 1 that Bake turns into clips. Pops are scale curves from one shared pattern, and the
 * meshes are built point by point.
 */
#include "tools/make-content/Party.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/audio/Sound.h"
#include "engine/base/Random.h"
#include "engine/graphics/Mesh.h"
#include "tools/make-content/Content.h"
#include "tools/make-content/Pose.h"

using engine::Clip;
using engine::Vector2;
using engine::Vector3;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

// --- Sounds ----------------------------------------------------------------------------------------

constexpr int rate = 22050;

/// A voice that glides from one pitch to another while it fades; noise makes it a drum or a crowd.
struct Voice {
    double at;
    double hertz;
    double endHertz;
    double seconds;
    float loudness = 0.4F;
    float noise = 0;
    /// How soon it is loud.
    double swell = 0.005;
};

void SaveVoices(const std::string& name, double length, const std::vector<Voice>& voices) {
    // Starts as silence, and the voices are added on top. Where many sound together each needs a
    // lower loudness, as the chords in SaveMusic have.
    std::vector<float> samples(size_t(length * rate));
    // A fixed seed gives the same noise on each run. Every sample of every voice draws a number,
    // even without noise, so a new voice or a longer one changes the noise of those after it.
    engine::SeededRandom random(7);
    for (const Voice& voice : voices) {
        double turn = 0;
        auto first = size_t(voice.at * rate);
        // A voice that runs past the end is cut off there. It has to start before the end, though:
        // the subtraction is unsigned and would wrap around.
        auto count = std::min(size_t(voice.seconds * rate), samples.size() - first);
        for (size_t i = 0; i < count; ++i) {
            double share = double(i) / (voice.seconds * rate);
            // The phase is summed sample by sample because the pitch moves; multiplying the
            // current pitch by the time would bend the glide. Two quieter overtones make the tone
            // fuller.
            turn += std::lerp(voice.hertz, voice.endHertz, share) / rate;
            double tone = std::sin(2 * pi * turn) + 0.35 * std::sin(4 * pi * turn) +
                          0.12 * std::sin(6 * pi * turn);
            double sound = std::lerp(tone, double(random.Range(-1.0F, 1.0F)), double(voice.noise));
            // Share times seconds is the time since the voice began, so loudness climbs in a
            // straight line until `swell` has passed. The fade runs at the same time over the
            // whole length: halfway through, 0.5 to the power 1.6 leaves about a third.
            double swell = std::min(1.0, share * voice.seconds / voice.swell);
            samples[first + i] += float(voice.loudness * swell * std::pow(1 - share, 1.6) * sound);
        }
    }
    Save("PartyGame/" + name + ".wav", engine::SoundClip(std::move(samples), 1, rate));
}

/// By half tones from the middle A.
double Pitch(int tone) { return 440 * std::pow(2, tone / 12.0); }

/// Two bars a chord: a bouncing bass, offbeats, and a tune on top in the second half.
void SaveMusic(const std::string& name, double beat, int shift) {
    // The bass notes of the four chords, moved as a whole by shift. With shift 0 the first is -21,
    // about 131 hertz.
    const int roots[] = {shift - 21, shift - 16, shift - 19, shift - 14};
    // Half tones from root to third: the third chord is minor, the others major.
    constexpr int thirds[] = {4, 4, 3, 4};
    // One row of eight notes a chord, 32 in all, for steps 32 to 63. A note added or removed here
    // needs the same change in the loop.
    constexpr int tune[] = {3, 7, 10, 7,  12, 10, 7, 3, 8,  12, 15, 12, 10, 7,  5, 7,
                            3, 3, 6,  10, 12, 10, 6, 3, 10, 14, 17, 14, 12, 10, 7, 5};
    std::vector<Voice> voices;
    for (int step = 0; step < 64; ++step) {
        // Eight steps a chord, so the four chords pass twice in 64 steps. `beat` is the length of
        // one step in seconds: 0.26 makes a piece of 16.64 seconds.
        int chord = step / 8 % 4;
        double at = step * beat;
        if (step % 4 == 0) {
            voices.push_back({at, Pitch(roots[chord]), Pitch(roots[chord]), 0.34, 0.3F});
            // Falls from 110 to 50 hertz within 0.12 seconds, which sounds as a drum under the
            // bass note.
            voices.push_back({at, 110, 50, 0.12, 0.28F});
        }
        if (step % 4 == 2) voices.push_back({at, 900, 700, 0.07, 0.1F, 0.9F});
        if (step % 2 == 1) {
            // Root, third and fifth, an octave above the bass; 19 is the fifth, 7, plus 12.
            for (int tone : {12, 12 + thirds[chord], 19})
                voices.push_back(
                    {at, Pitch(roots[chord] + tone), Pitch(roots[chord] + tone), 0.16, 0.06F});
        }
        if (step >= 32) {
            double pitch = Pitch(shift + tune[step - 32]);
            voices.push_back({at, pitch, pitch, 0.3, 0.09F});
        }
    }
    SaveVoices(name, 64 * beat, voices);
}

void MakeSounds() {
    auto notes = [](std::initializer_list<int> tones, double step, double seconds, float loudness) {
        std::vector<Voice> voices;
        for (int tone : tones) {
            double pitch = Pitch(tone);
            // The number of voices so far sets the start. A step of 0 lets all start together,
            // 0.01 makes nearly a chord, and 0.1 or more a run of notes.
            voices.push_back({double(voices.size()) * step, pitch, pitch, seconds, loudness});
        }
        return voices;
    };
    SaveVoices("game_common_tip", 0.5, notes({10, 15}, 0.1, 0.35, 0.3F));
    SaveVoices("game_common_ready", 0.45, notes({3}, 0, 0.4, 0.4F));
    SaveVoices("game_common_start", 0.8, notes({15, 19, 22}, 0.01, 0.7, 0.22F));
    SaveVoices("game_common_finish", 1.1,
               {{0, 1900, 2300, 0.22, 0.3F, 0.1F}, {0.24, 2300, 1800, 0.7, 0.34F, 0.12F}});
    SaveVoices("game_common_alarm", 0.18, notes({22}, 0, 0.15, 0.3F));
    SaveVoices("game_common_ranking", 1.2, notes({3, 7, 10, 15, 19}, 0.09, 0.6, 0.25F));
    // One long rush of noise that takes half a second to swell, with 26 short claps over it, 0.11
    // seconds apart. The last begins at 2.95, well within the 4 seconds.
    std::vector<Voice> crowd{{0, 400, 300, 3.6, 0.22F, 0.96F, 0.5}};
    for (int i = 0; i < 26; ++i) crowd.push_back({0.2 + i * 0.11, 1500, 900, 0.05, 0.16F, 0.8F});
    SaveVoices("game_common_acclamation", 4, crowd);
    SaveVoices("lobby_1", 0.5, {{0, 300, 900, 0.25, 0.3F}, {0.14, 900, 1500, 0.25, 0.2F}});
    SaveVoices("lobby_2", 3.2, notes({-9, -5, -2, 3, 7, 10, 15, 10, 15, 19, 22}, 0.18, 1.1, 0.16F));
    SaveVoices("lobby_3", 0.9, notes({7, 11, 14}, 0.12, 0.5, 0.25F));
    SaveVoices("lobby_4", 0.14, notes({12}, 0, 0.12, 0.35F));
    SaveVoices("lobby_getcoin", 0.6, notes({22, 27}, 0.07, 0.45, 0.25F));
    SaveMusic("lobby_bgm", 0.26, 0);

    SaveMusic("CrushMineral/game_4_bgm", 0.19, 2);
    SaveVoices("CrushMineral/game_4_intro", 2.4,
               notes({-9, -2, 3, -2, 3, 7, 3, 7, 10}, 0.2, 0.5, 0.22F));
    SaveVoices("CrushMineral/game_4_alarm", 0.6,
               {{0, 330, 300, 0.25, 0.35F, 0.1F}, {0.28, 260, 230, 0.3, 0.35F, 0.1F}});
    SaveVoices("CrushMineral/game_4_crush", 0.25,
               {{0, 900, 300, 0.2, 0.4F, 0.7F}, {0, 1400, 1000, 0.08, 0.2F}});
    SaveVoices("CrushMineral/game_4_fire", 0.16, {{0, 1900, 500, 0.14, 0.2F}});
    std::vector<Voice> thuds;
    for (int i = 0; i < 6; ++i) thuds.push_back({0.28 + 0.08 * i, 130, 50, 0.14, 0.45F, 0.25F});
    SaveVoices("CrushMineral/game_4_blockdrop", 1, thuds);

    SaveMusic("UFO/game_1_ambient", 0.3, -5);
    SaveVoices("UFO/game_1_beginning", 1.6, notes({3, 7, 10, 14, 15}, 0.16, 0.7, 0.2F));
    SaveVoices("UFO/game_1_shutter", 0.16,
               {{0, 2600, 1200, 0.04, 0.4F, 0.6F}, {0.08, 1800, 900, 0.05, 0.4F, 0.6F}});
    std::vector<Voice> hum;
    for (int i = 0; i < 10; ++i)
        hum.push_back(
            {0.16 * i, 520.0 + 160 * (i % 2), 680.0 - 160 * (i % 2), 0.3, 0.16F, 0, 0.06});
    SaveVoices("UFO/game_1_flying", 2, hum);
}

// --- Motions ---------------------------------------------------------------------------------------

/// From behind the shoulder, with a step ahead.
Pose Throwing(float t) {
    Pose pose = Standing(0);
    // `back` winds up until 0.3 and `ahead` takes over from there. Their factors for the throwing
    // arm, 64 and -86, have opposite signs, so the arm passes from one side of its rest to the
    // other.
    float back = Keyed(t, {{0, 0}, {0.3F, 1}, {0.45F, 0}});
    float ahead = Keyed(t, {{0.3F, 0}, {0.48F, 1}, {0.65F, 0.9F}, {1, 0}});
    pose.turns["chest"] += Vector3(6 * ahead, 26 * back - 20 * ahead, 0);
    pose.turns["upperArm_R"] += Vector3(64 * back - 86 * ahead, 0, 30 * back);
    pose.turns["lowerArm_R"] += Vector3(-96 * back - 14 * ahead, 0, 0);
    pose.turns["upperArm_L"] += Vector3(-40 * back + 20 * ahead, 0, 0);
    pose.turns["upperLeg_L"] += Vector3(-20 * ahead, 0, 0);
    pose.turns["lowerLeg_L"] += Vector3(18 * ahead, 0, 0);
    return pose;
}

/// Down to let something pass overhead.
Pose Bending(float t) {
    Pose pose = Standing(0);
    // Starts and ends at 0, so the motion begins and ends in the standing pose. In between it
    // stays fully down from 0.2 to 0.75.
    float deep = Keyed(t, {{0, 0}, {0.2F, 1}, {0.75F, 1}, {1, 0}});
    Crouch(pose, 62 * deep);
    pose.turns["spine"] += Vector3(34 * deep, 0, 0);
    pose.turns["head"] = {26 * deep, 0, 0};
    pose.Both("upperArm_L", "upperArm_R", {-120 * deep, 0, 18 * deep});
    pose.Both("lowerArm_L", "lowerArm_R", {-96 * deep, 0, 0});
    return pose;
}

/// The phone up in the right hand, two fingers of the left beside the face.
Pose TakingSelfie(float t) {
    Pose pose = Standing(t);
    pose.turns["upperArm_R"] = {-86, 0, 20};
    pose.turns["lowerArm_R"] = {-18, 0, 0};
    pose.turns["upperArm_L"] = {-36, 0, 10};
    pose.turns["lowerArm_L"] = {-118, 0, -10};
    // Only these two are folded away, which leaves the index and middle fingers stretched.
    pose.Fingers('L', 74, {"ring", "little"});
    pose.turns["head"] = {-6, -6, 9 + 2 * Wave(t)};
    pose.turns["spine"] += Vector3(-3, 0, 5);
    return pose;
}

/// A hand comes down on a button before the hips.
Pose Pressing(float t) {
    Pose pose = Standing(0);
    // Starts and ends at 0.35, so repeated presses join without a jump. At 1 the upper arm is
    // turned by -100 degrees, at 0 by -34, and it rests there from 0.5 to 0.75 as the hand lies on
    // the button.
    float up = Keyed(t, {{0, 0.35F}, {0.3F, 1}, {0.5F, 0}, {0.75F, 0}, {1, 0.35F}});
    pose.turns["upperArm_R"] = {-34 - 66 * up, 0, -10};
    pose.turns["lowerArm_R"] = {-34 - 44 * up, 0, 0};
    pose.turns["spine"] += Vector3(12 * (1 - up), 0, 0);
    pose.turns["head"] = {14, 0, 0};
    return pose;
}

/// On the knees, the face in both hands.
Pose Despairing(float t) {
    Pose pose = Standing(0);
    Crouch(pose, 70);
    pose.turns["spine"] += Vector3(26, 0, 0);
    // The only thing that moves here: the head shakes by 6 degrees to each side, twice within the
    // clip.
    pose.turns["head"] = {30, 6 * Wave(t, 2), 0};
    pose.Both("upperArm_L", "upperArm_R", {-70, 0, 20});
    pose.Both("lowerArm_L", "lowerArm_R", {-116, 0, 20});
    return pose;
}

/// Flat on the air, arms and legs spread.
Pose Gliding(float t) {
    Pose pose = Standing(0);
    float sway = Wave(t);
    // The whole body lies down through the hips, as everything else hangs from them. The head
    // bends back by 38 degrees to look ahead.
    pose.turns["hips"] = {74, 0, 7 * sway};
    pose.turns["head"] = {-38, 0, 0};
    pose.Both("upperArm_L", "upperArm_R", {0, 0, -74});
    pose.Both("lowerArm_L", "lowerArm_R", {0, 0, -24});
    pose.turns["upperLeg_L"] = {6 + 4 * sway, 0, -16};
    pose.turns["upperReg_R"] = {6 - 4 * sway, 0, 16};
    pose.Both("lowerLeg_L", "lowerReg_R", {24, 0, 0});
    return pose;
}

void MakeMotions() {
    constexpr Mood glad{85, 40};
    static const Motion motions[] = {
        {"throw", 1.1F, Throwing, {40, 20}, false}, {"bend", 0.8F, Bending, {0, 30, 40}, false},
        {"selfie", 3, TakingSelfie, {90, 15}},      {"press", 0.5F, Pressing, glad},
        {"despair", 2, Despairing, {0, 30, 0, 80}}, {"glide", 1.6F, Gliding, {20, 60, 60}},
    };
    for (const Motion& motion : motions) {
        Save(std::string("PartyGame/") + motion.name + ".clip", *Bake(motion));
    }
}

// --- What pops up on the screen --------------------------------------------------------------------

engine::Curve Through(std::initializer_list<std::pair<float, float>> points) {
    engine::Curve curve;
    for (auto [time, value] : points) curve.keys.push_back({time, value, 0, 0});
    return curve;
}
/// Seen from one moment to another, when it pops up and shrinks away again.
void Pop(Clip& clip, const std::string& path, float from, float to) {
    engine::Curve size = Through(
        {{0, 0}, {from, 0}, {from + 0.14F, 1.18F}, {from + 0.24F, 1}, {to - 0.12F, 1}, {to, 0}});
    clip.tracks.push_back({path, engine::TrackKind::Scale, "", {size, size, size}});
}

void SavePop(const std::string& name, float length, const auto& fill) {
    auto clip = engine::Make<Clip>();
    clip->name = name;
    clip->length = length;
    clip->loops = false;
    // Called after name and length are set; it only has to add the tracks.
    fill(*clip);
    Save("PartyGame/" + name + ".clip", *clip);
}

void MakePops() {
    for (int round = 1; round <= 5; ++round) {
        SavePop("round" + std::to_string(round), 2, [round](Clip& clip) {
            for (int each = 1; each <= 5; ++each) {
                std::string path = "Round" + std::to_string(each);
                engine::Curve none = Through({{0, 0}});
                if (each == round) {
                    Pop(clip, path, 0, 1);
                } else {
                    // The other rounds are held at size 0, so that each clip sets all five and
                    // none stays visible from the clip played before.
                    clip.tracks.push_back({path, engine::TrackKind::Scale, "", {none, none, none}});
                }
            }
            // Begins just when the round's text has shrunk away.
            Pop(clip, "Start", 1, 2);
        });
    }
    auto arrow = engine::Make<Clip>();
    arrow->name = "arrow";
    arrow->length = 2;
    engine::ClipTrack turn{"", engine::TrackKind::Rotation, "", {{}, {}, {}, {}}};
    constexpr int keys = 16;
    for (int i = 0; i <= keys; ++i) {
        float time = arrow->length * float(i) / keys;
        // Half the angle of one full turn about y. At key 8, one second in, it is a quarter of a
        // circle, so y is 1 and w is 0: the arrow faces backwards.
        float half = pi * float(i) / keys;
        // How fast the half angle grows per second; times cosine and minus sine it gives the exact
        // slopes of the two curves.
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
    SavePop("finish", 1, [](Clip& clip) { Pop(clip, "Text", 0, 1); });
    SavePop("UIFX_GC_Candy_Score", 1, [](Clip& clip) {
        Pop(clip, "Score", 0, 1);
        engine::Curve still = Through({{0, 0}});
        // The score rises by 60 during the same second in which it pops up and shrinks.
        engine::Curve rise = Through({{0, 0}, {1, 60}});
        clip.tracks.push_back({"Score", engine::TrackKind::Position, "", {still, rise, still}});
    });
    SavePop("burst", 1.5F, [](Clip& clip) {
        constexpr int stars = 10;
        for (int i = 0; i < stars; ++i) {
            float turn = 2 * pi * float(i) / stars;
            // Even stars fly 210 far and odd ones 150, which gives the burst two rings, with 36
            // degrees from star to star.
            float reach = i % 2 ? 150 : 210;
            engine::Curve x = Through({{0, 0}, {0.5F, reach * std::cos(turn)}});
            // Flies out within half a second and then sinks by 90 during the second after it. The
            // sideways curve ends at 0.5, so only the fall is left.
            engine::Curve y = Through(
                {{0, 0}, {0.5F, reach * std::sin(turn)}, {1.5F, reach * std::sin(turn) - 90}});
            std::string path = "Star" + std::to_string(i);
            clip.tracks.push_back(
                {path, engine::TrackKind::Position, "", {x, y, Through({{0, 0}})}});
            // Each star leaves 0.04 seconds after the one before. The last, number 9, is gone at
            // 1.46, just before the clip ends at 1.5.
            Pop(clip, path, 0, 1.1F + 0.04F * float(i));
        }
    });
}

// --- What stands around ----------------------------------------------------------------------------

/// A round stand, a metre across and high, with a soft rim; darker towards its foot.
void MakeStand() {
    constexpr uint32_t around = 40;
    // The outline from foot to middle, as distance from the axis and height. The last point lies
    // on the axis and closes the top; the foot stays open. `normals` needs one entry for each
    // point here.
    constexpr Vector2 rim[] = {{0.5F, 0}, {0.5F, 0.93F}, {0.485F, 0.98F}, {0.45F, 1}, {0, 1}};
    constexpr Vector2 normals[] = {{1, 0}, {1, 0}, {0.7F, 0.7F}, {0, 1}, {0, 1}};
    engine::Geometry stand;
    stand.parts.resize(1);
    for (size_t ring = 0; ring < std::size(rim); ++ring) {
        // One point more than there are sides: the last lies on the first, so each ring holds 41
        // points. The index arithmetic below counts on that.
        for (uint32_t i = 0; i <= around; ++i) {
            float turn = 2 * pi * float(i) / around;
            Vector3 way(std::sin(turn), 0, std::cos(turn));
            auto shade = uint8_t(ring == 0 ? 205 : 255);
            stand.positions.push_back(way * rim[ring].x + Vector3(0, rim[ring].y, 0));
            stand.normals.push_back(way * normals[ring].x + Vector3(0, normals[ring].y, 0));
            stand.colors.push_back({shade, shade, shade, 255});
            // The foot has no ring below it to join with, and the last point of a ring has no
            // neighbour to its right.
            if (ring == 0 || i == around) continue;
            // a lies on the ring below and b straight above it. For ring 1 and i = 0 they are 0
            // and 41, and the triangles are 0, 42, 41 and 0, 1, 42. Point b + 1 is only added in
            // the next round, which is fine for an index.
            auto a = uint32_t((ring - 1) * (around + 1) + i);
            uint32_t b = a + around + 1;
            for (uint32_t corner : {a, b + 1, b, a, a + 1, b + 1}) stand.parts[0].push_back(corner);
        }
    }
    Save("PartyGame/Stand.mesh", engine::Mesh(std::move(stand)));
}

/// Points down at whom it hangs over.
void MakeArrow() {
    constexpr uint32_t around = 4;
    engine::Geometry arrow;
    arrow.parts.resize(1);
    // Two four-sided pyramids share the square at height 0.22: one ends in a point at 0, the other
    // at 0.34.
    for (float end : {0.0F, 0.34F}) {
        for (uint32_t i = 0; i < around; ++i) {
            float turn = 2 * pi * float(i) / around;
            Vector3 way(std::sin(turn) * 0.11F, 0.22F, std::cos(turn) * 0.11F);
            // The next corner of the square. pi / 2 is one step of four sides and has to change
            // along with `around`.
            Vector3 next(std::sin(turn + pi / 2) * 0.11F, 0.22F, std::cos(turn + pi / 2) * 0.11F);
            Vector3 point(0, end, 0);
            Vector3 normal = glm::normalize(glm::cross(next - point, way - point));
            if (glm::dot(normal, way + next) < 0) normal = -normal;
            auto first = uint32_t(arrow.positions.size());
            // Each triangle gets three points of its own, because shared ones could hold only one
            // normal and the edges would not look sharp. That makes 8 triangles with 24 points.
            for (Vector3 corner : {point, way, next}) {
                arrow.positions.push_back(corner);
                arrow.normals.push_back(normal);
            }
            bool isTop = end > 0;
            // Seen from outside, the corners of the upper and lower faces run in opposite
            // directions, so one of the two needs its order swapped.
            for (uint32_t corner : {0U, isTop ? 1U : 2U, isTop ? 2U : 1U})
                arrow.parts[0].push_back(first + corner);
        }
    }
    Save("PartyGame/Arrow.mesh", engine::Mesh(std::move(arrow)));
}

/// A wall with two looks side by side: a stage at night under two beams, and a bright morning.
void MakeWall() {
    constexpr int side = 512;
    engine::Image wall(side * 2, side);
    auto mix = [](Vector3 a, Vector3 b, float share) {
        return a + (b - a) * std::clamp(share, 0.0F, 1.0F);
    };
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side * 2; ++x) {
            float up = float(y) / side;
            // Starts again at 0 in the right half, so each look is drawn in its own square.
            float across = float(x % side) / side;
            Vector3 tone;
            if (x < side) {
                tone = mix({0.33F, 0.24F, 0.52F}, {0.15F, 0.11F, 0.32F}, up);
                for (float foot : {0.32F, 0.68F}) {
                    // Beams lean outwards as they rise: from 0.32 at the foot to 0.23 at the top,
                    // and from 0.68 to 0.77. They also widen from 0.05 to 0.12 and lose 60 percent
                    // of their light.
                    float middle = foot + (0.5F - foot) * up * -0.5F;
                    float beam =
                        std::exp(-std::pow((across - middle) / (0.05F + 0.07F * up), 2.0F));
                    tone += Vector3(0.4F, 0.34F, 0.42F) * beam * (1 - 0.6F * up);
                }
            } else {
                tone = mix({1, 0.93F, 0.86F}, {0.66F, 0.86F, 0.98F}, up * 1.2F);
                // Broad soft rays from below.
                float turn = std::atan2(across - 0.5F, up + 0.25F);
                tone += Vector3(0.05F) * (0.5F + 0.5F * std::sin(turn * 22)) * (1 - up);
            }
            uint8_t* pixel = &wall.pixels[size_t(y * wall.width + x) * 4];
            // Both beams are added to the ground colour, so a tone may pass 1 and has to be
            // clamped before it becomes a byte.
            for (int i = 0; i < 3; ++i) pixel[i] = uint8_t(std::clamp(tone[i], 0.0F, 1.0F) * 255);
            pixel[3] = 255;
        }
    }
    SavePicture("PartyGame/Wall.png", std::move(wall));

    engine::Geometry plane;
    plane.parts = {{0, 1, 2, 0, 2, 3}};
    // Bottom left, top left, top right, bottom right, the order that the two triangles above
    // expect. The wall is one unit wide and high, stands on its origin and faces along negative z.
    // Its texture coordinates span the whole picture, both looks together.
    for (Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
        plane.positions.emplace_back(corner.x - 0.5F, corner.y, 0);
        plane.normals.emplace_back(0, 0, -1);
        plane.uv.push_back(corner);
    }
    Save("PartyGame/Wall.mesh", engine::Mesh(std::move(plane)));
}

}  // namespace

// Runs after SetTarget, as one maker in main's table. The MakeSounds called here is private to
// this place; the one in that table is another function.
void MakePartyThings() {
    MakeSounds();
    MakeMotions();
    MakePops();
    MakeStand();
    MakeArrow();
    MakeWall();
}
