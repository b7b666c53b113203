/*
 * Computes the figure's idle, walk and wave clips from formulas, and a separate clip of one full
 * turn. A pose function gives the whole body at a share of the clip from 0 to 1, as turns about
 * the world's axes. Bake samples it at even steps, converts each turn into the bone's own frame
 * through the Skeleton and lays smooth looping curves through the results. For that loop a pose
 * function has to give the same pose at 0 and at 1, and it has to name the same bones at every
 * moment.
 */
#include "tools/make-content/Motions.h"

#include <cmath>
#include <map>
#include <numbers>

#include "tools/make-content/Skeleton.h"

using engine::Clip;
using engine::Quaternion;
using engine::Vector3;

namespace {

/// How a bone differs from its rest: degrees about the world's axes (x: forward is negative), and for the hips
/// metres.
struct Pose {
    // Keyed by the bone names that BoneNumber knows. A bone named for the first time starts at 0,
    // so adding with += works without setting it before.
    std::map<std::string, Vector3> turns;
    Vector3 hips;

    /// Both sides alike; turns about y and z are mirrored.
    void Both(const std::string& left, const std::string& right, Vector3 turn) {
        turns[left] += turn;
        turns[right] += Vector3(turn.x, -turn.y, -turn.z);
    }
    void Fingers(char side, float bend) {
        // Left and right bend about z with opposite signs, so the same bend closes both hands
        // alike. The thumbs stay as they are.
        float sign = side == 'L' ? 1 : -1;
        for (const char* finger : {"index", "middle", "ring", "little"}) {
            for (const char* part : {"Pro_", "Int_", "Dis_"}) {
                turns[std::string(finger) + part + side] += Vector3(0, 0, sign * bend);
            }
        }
    }
};

/// From 0 to 1 and back, `times` within the clip.
float Wave(float share, float times = 1, float shift = 0) {
    // The result swings between -1 and 1. `times` has to be whole for the clip to loop without a
    // jump; `shift` moves the start by a share of one swing.
    return std::sin((share * times + shift) * 2 * std::numbers::pi_v<float>);
}

Pose Standing(float t) {
    Pose pose;
    // The height runs from 0 to -3 mm: the hips sink from their rest and never rise above it.
    pose.hips = {0.004F * Wave(t), -0.0015F * (1 + Wave(t, 2)), 0};
    pose.turns["hips"] = {0, 3, 1.0F * Wave(t)};
    pose.turns["spine"] = {-1, -1.5F, -1.2F * Wave(t)};
    pose.turns["chest"] = {-1.2F * Wave(t, 2, 0.1F), 0, 0};
    pose.turns["neck"] = {1, 0, 0.5F * Wave(t)};
    pose.turns["head"] = {1.0F * Wave(t, 2, 0.25F), 3.0F * Wave(t, 1, 0.2F),
                          2.5F + 1.0F * Wave(t, 1, 0.1F)};
    pose.Both("upperArm_L", "upperArm_R", {2.5F * Wave(t, 2), 0, 21 + 1.2F * Wave(t, 2, 0.15F)});
    pose.Both("lowerArm_L", "lowerArm_R", {-14, 0, 6});
    pose.Both("hand_L", "hand_R", {4, 0, 3});
    pose.Fingers('L', 11);
    pose.Fingers('R', 11);
    // The feet stay while the hips sway.
    pose.Both("upperLeg_L", "upperReg_R", {-1, 0, 0});
    // The hips roll by 1.0 * Wave(t) about z and the legs inherit it; the same amount with the
    // opposite sign cancels it, which keeps the legs upright.
    pose.turns["upperLeg_L"] += Vector3(0, 0, -1.0F * Wave(t));
    pose.turns["upperReg_R"] += Vector3(0, 0, -1.0F * Wave(t));
    return pose;
}

/// One leg's step, from the moment its heel lands: degrees.
struct Stride {
    float at;
    float thigh;
    float knee;
    /// The sole's own slope; above 0 the toes point down.
    float sole;
};
// The moments rise from 0 to 1, and the last entry repeats the first so that the step closes.
// StrideAt relies on both. A change of the first entry has to be made in the last one too.
constexpr Stride strides[] = {{0, 24, 5, -16},     {0.10F, 21, 15, 0},   {0.26F, 5, 10, 0},
                              {0.42F, -12, 8, 2},  {0.54F, -18, 22, 30}, {0.62F, -10, 44, 48},
                              {0.74F, 12, 58, 26}, {0.87F, 26, 30, -6},  {1, 24, 5, -16}};

Stride StrideAt(float t) {
    // Takes any t back into one step, so the other leg can simply ask for t + 0.5. The search
    // below then ends at the last entry at the latest, since its moment is 1.
    t -= std::floor(t);
    size_t i = 0;
    while (strides[i + 1].at < t) ++i;
    const Stride& a = strides[i];
    const Stride& b = strides[i + 1];
    float share = (t - a.at) / (b.at - a.at);
    // Eases in and out, so the angles have no sudden change of speed at an entry. At t = 0.18,
    // halfway from 0.10 to 0.26, the share stays 0.5 and the thigh stands at 13 degrees, between
    // 21 and 5.
    share = share * share * (3 - 2 * share);
    auto mix = [share](float from, float to) { return from + (to - from) * share; };
    return {t, mix(a.thigh, b.thigh), mix(a.knee, b.knee), mix(a.sole, b.sole)};
}

/// How far the lowest part of a leg's foot lies below the hip.
float Reach(const Stride& stride) {
    // Adds up the upright shares of thigh, shin and foot. The shin's slope is knee minus thigh, as
    // the knee bends back what the thigh lifts. The last term is the toes, 0.075 ahead of the
    // ankle, when the sole points down, or the heel, 0.030 behind it, when it points up.
    constexpr float degree = std::numbers::pi_v<float> / 180;
    float slope = std::sin(stride.sole * degree);
    return 0.208F * std::cos(stride.thigh * degree) +
           0.224F * std::cos((stride.knee - stride.thigh) * degree) +
           0.058F * std::cos(stride.sole * degree) + std::max(slope * 0.075F, slope * -0.030F);
}

Pose Walking(float t) {
    Pose pose;
    const Stride left = StrideAt(t);
    const Stride right = StrideAt(t + 0.5F);
    // The foot that carries stays on the ground.
    pose.hips = {0.006F * Wave(t, 1, 0.02F), std::max(Reach(left), Reach(right)) - 0.490F, 0};
    pose.turns["hips"] = {2, 6 * Wave(t, 1, 0.25F), 2.0F * Wave(t)};
    pose.turns["spine"] = {1, -4 * Wave(t, 1, 0.25F), -1.5F * Wave(t)};
    pose.turns["chest"] = {0, -7 * Wave(t, 1, 0.25F), -1.0F * Wave(t)};
    pose.turns["head"] = {-2 + 1.0F * Wave(t, 2), 4 * Wave(t, 1, 0.25F), 0};
    for (char side : {'L', 'R'}) {
        const Stride& stride = side == 'L' ? left : right;
        std::string legs = side == 'L' ? "Leg_L" : "Reg_R";
        // The -2 takes back the 2 degrees by which the hips lean.
        pose.turns["upper" + legs] = {-stride.thigh - 2, 0, 0};
        pose.turns["lower" + legs] = {stride.knee, 0, 0};
        // Undoes the turns of the leg above it, so that the sole ends up at its own slope. With
        // 24, 5 and -16 the foot turns by 3, and 2 - 26 + 5 + 3 along the chain is -16 again.
        pose.turns[std::string("foot_") + side] = {stride.sole + stride.thigh - stride.knee, 0, 0};
        // Arms swing against the legs.
        float forward = Wave(t, 1, side == 'L' ? 0.75F : 0.25F);
        float sign = side == 'L' ? 1 : -1;
        pose.turns[std::string("upperArm_") + side] = {-4 - 22 * forward, 0, sign * 24};
        pose.turns[std::string("lowerArm_") + side] = {-20 - 12 * forward, 0, sign * 5};
        pose.Fingers(side, 14);
    }
    return pose;
}

Pose Waving(float t) {
    Pose pose = Standing(t);
    // Assigned, not added: the waving arm drops what Standing gave it, while the other bones keep
    // their sway.
    pose.turns["upperArm_R"] = {-12, 0, 74 + 3 * Wave(t, 2)};
    pose.turns["lowerArm_R"] = {-8, 0, 62 + 17 * Wave(t, 3)};
    // The palm shows to the front; the forearm turns with it.
    Vector3 along = glm::normalize(Joint("hand_R") - Joint("lowerArm_R"));
    auto twist = [along](float degrees) { return engine::AngleAxis(degrees, along); };
    pose.turns["lowerArmTwist_R"] = engine::ToAngles(twist(-40));
    // The twist acts first and the sideways wave after it, so the hand still swings about the
    // world's z axis although its palm has turned.
    pose.turns["hand_R"] =
        engine::ToAngles(engine::FromAngles({0, 0, 8 * Wave(t, 3, -0.1F)}) * twist(-78));
    pose.turns["head"] += Vector3(0, 0, -6);
    pose.turns["chest"] += Vector3(0, 0, -2);
    for (const char* finger : {"index", "middle", "ring", "little"}) {
        for (const char* part : {"Pro_R", "Int_R", "Dis_R"})
            pose.turns[std::string(finger) + part] = {0, 0, -2};
    }
    return pose;
}

/// A smile, and a blink every few seconds.
void AddFace(Clip& clip) {
    auto add = [&clip](const char* shape, std::vector<engine::CurveKey> keys) {
        for (const char* side : {"Left", "Right"}) {
            clip.tracks.push_back({"skin",
                                   engine::TrackKind::Shape,
                                   std::string("quvelo.") + shape + side,
                                   {engine::Curve{keys}}});
        }
    };
    add("mouthSmile", {{0, 45, 0, 0}});
    // The blink lasts 0.20 seconds from 62 percent of the clip, so a clip has to be at least about
    // 0.53 seconds long to hold it. The length must be set before AddFace is called.
    float at = clip.length * 0.62F;
    add("eyeBlink",
        {{at, 0, 0, 0}, {at + 0.07F, 100, 0, 0}, {at + 0.10F, 100, 0, 0}, {at + 0.20F, 0, 0, 0}});
}

engine::Shared<Clip> Bake(const char* name, float length, Pose (*poseAt)(float)) {
    constexpr int keys = 24;
    auto clip = engine::Make<Clip>();
    clip->name = name;
    clip->length = length;
    // The last key is the first one again.
    std::vector<Pose> poses;
    for (int i = 0; i < keys; ++i) poses.push_back(poseAt(float(i) / keys));
    float gap = length / keys;
    auto curve = [gap](const std::vector<float>& values) {
        engine::Curve made;
        for (int i = 0; i <= keys; ++i) {
            // Wraps around at both ends: before the first key comes the last pose, and key 24 is
            // pose 0 again. The slopes therefore match where the clip starts over.
            auto at = [&](int k) { return values[size_t((k + keys) % keys)]; };
            float slope = (at(i + 1) - at(i - 1)) / (2 * gap);
            made.keys.push_back({float(i) * gap, at(i), slope, slope});
        }
        return made;
    };
    // The first pose decides which bones get a track. One that is missing from a later pose makes
    // `at` below throw, and one that only turns up later is ignored.
    for (const auto& [name, unused] : poses[0].turns) {
        int number = BoneNumber(name);
        const Bone& bone = Skeleton()[size_t(number)];
        std::vector<float> values[4];
        Quaternion last = bone.localTurn;
        for (const Pose& pose : poses) {
            Quaternion turn = engine::FromAngles(pose.turns.at(name));
            // Carries the turn from the world's axes into the bone's resting frame and puts it on
            // top of the local rest. A turn of 0 leaves just localTurn.
            Quaternion local = bone.localTurn * (engine::Inverse(bone.turn) * turn * bone.turn);
            // q and -q are the same turn. Staying on the side of the previous key keeps the four
            // curves from passing through 0 between two keys.
            if (glm::dot(last, local) < 0) local = -local;
            last = local;
            const float parts[] = {local.x, local.y, local.z, local.w};
            for (size_t k = 0; k < 4; ++k) values[k].push_back(parts[k]);
        }
        engine::ClipTrack track{PathOf(number), engine::TrackKind::Rotation, "", {}};
        for (const auto& each : values) track.curves.push_back(curve(each));
        clip->tracks.push_back(std::move(track));
    }
    int hips = BoneNumber("hips");
    const Bone& bone = Skeleton()[size_t(hips)];
    const Bone& above = Skeleton()[size_t(bone.parent)];
    engine::ClipTrack track{PathOf(hips), engine::TrackKind::Position, "", {}};
    for (int axis = 0; axis < 3; ++axis) {
        std::vector<float> values;
        for (const Pose& pose : poses) {
            // The offset is in the world's axes, but the track is relative to the parent, so the
            // parent's resting turn is taken out. The hips need a parent for this.
            values.push_back((bone.localAt + engine::Inverse(above.turn) * pose.hips)[axis]);
        }
        track.curves.push_back(curve(values));
    }
    clip->tracks.push_back(std::move(track));
    AddFace(*clip);
    return clip;
}

}  // namespace

std::string PathOf(int bone) {
    std::string path;
    // Climbs from the bone to the root and puts each name in front. Bone 0 itself is left out, so
    // paths start below it.
    for (; bone > 0; bone = Skeleton()[size_t(bone)].parent) {
        const std::string& name = Skeleton()[size_t(bone)].name;
        path = path.empty() ? name : name + "/" + path;
    }
    return path;
}

std::vector<engine::Shared<Clip>> Motions() {
    return {Bake("idle", 5, Standing), Bake("walk", 0.95F, Walking), Bake("wave", 2.6F, Waving)};
}

engine::Shared<Clip> Turn() {
    auto clip = engine::Make<Clip>();
    clip->name = "turn";
    engine::ClipTrack track{"", engine::TrackKind::Rotation, "", {{}, {}, {}, {}}};
    constexpr int keys = 8;
    for (int i = 0; i <= keys; ++i) {
        float time = float(i) / keys;
        // Half the angle, as quaternions need it. After the full turn the sine is 0 and the cosine
        // -1, which is the same turn as at the start.
        float half = -time * std::numbers::pi_v<float>;
        float speed = -std::numbers::pi_v<float>;
        track.curves[0].keys.push_back({time, 0, 0, 0});
        track.curves[1].keys.push_back({time, 0, 0, 0});
        // The exact slopes of sine and cosine, so that the curves between the keys stay close to
        // an even turn.
        float z = std::cos(half) * speed;
        float w = -std::sin(half) * speed;
        track.curves[2].keys.push_back({time, std::sin(half), z, z});
        track.curves[3].keys.push_back({time, std::cos(half), w, w});
    }
    clip->tracks.push_back(std::move(track));
    return clip;
}
