/*
 * Makes poses as turns by bone name, and bakes a motion's poses into a clip. Turns add up in a
 * pose, while feet and hands that have to be in a certain place are solved backwards: Find follows
 * the parents down to the hip or shoulder, BendOf places the knee or elbow, and the result
 * overwrites the limb's turns. So whatever moves the hips or the trunk has to come before the
 * solving. Bake samples the motion, finishes shoulders and hands, and writes curves in each bone's
 * own axes, with the face on top.
 */
#include "tools/make-content/common/Pose.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "tools/make-content/common/Skeleton.h"

using engine::Quaternion;
using engine::Vector3;

// Adds to what is there, so calls pile up; a bone not yet named starts from zero. Mirroring across
// x keeps a turn about x and flips those about y and z.
void Pose::Both(const std::string& left, const std::string& right, Vector3 turn) {
    turns[left] += turn;
    turns[right] += Vector3(turn.x, -turn.y, -turn.z);
}

void Pose::Fingers(char side, float bend, std::initializer_list<const char*> fingers) {
    float sign = side == 'L' ? 1 : -1;
    for (const char* finger : fingers) {
        for (const char* part : {"Pro_", "Int_", "Dis_"}) {
            turns[std::string(finger) + part + side] += Vector3(0, 0, sign * bend);
        }
    }
}

// Needs at least one key, in ascending order. Before the first key and after the last their values
// hold. Between {0, 0} and {0.5, 10}, t = 0.125 is a share of 0.25, eased to 0.156, which gives
// 1.56.
float Keyed(float t, std::initializer_list<std::pair<float, float>> keys) {
    const auto* last = keys.begin();
    for (const auto& key : keys) {
        if (key.first >= t) {
            // True for the first key, where `last` is still that key itself; the division below
            // would be by zero.
            if (key.first <= last->first) return key.second;
            float share = (t - last->first) / (key.first - last->first);
            return glm::mix(last->second, key.second, share * share * (3 - 2 * share));
        }
        last = &key;
    }
    return last->second;
}

// A sine between -1 and 1. With whole `times` the end meets the beginning, which a looping clip
// needs.
float Wave(float share, float times, float shift) {
    return std::sin((share * times + shift) * 2 * std::numbers::pi_v<float>);
}

Pose Standing(float t) {
    Pose pose;
    // The height goes from 0 down to -0.003 and not above rest, where straight legs could not
    // follow.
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
    // Both would mirror a turn about z, but the legs need the same sign on both sides to cancel
    // the roll of the hips, 1.0 * Wave(t).
    pose.turns["upperLeg_L"] += Vector3(0, 0, -1.0F * Wave(t));
    pose.turns["upperReg_R"] += Vector3(0, 0, -1.0F * Wave(t));
    return pose;
}

namespace {

/// Where a limb bends that reaches from one place to another; its joint points aside. What is too far away comes nearer,
/// so that no limb is quite straight.
Vector3 BendOf(Vector3 from, Vector3& to, float upper, float lower, Vector3 aside) {
    // `from` and `to` must differ, and `aside` must not run along the limb, or there is no
    // direction to normalize.
    const Vector3 way = glm::normalize(to - from);
    const float far = std::min(glm::distance(to, from), (upper + lower) * 0.998F);
    // The law of cosines: how far along the way the joint lies. Limbs of 5 and 5 with 8 between
    // the ends give 4 along, and the root below gives 3 aside.
    const float along = (upper * upper - lower * lower + far * far) / (2 * far);
    aside = glm::normalize(aside - way * glm::dot(aside, way));
    // The caller's target moves too, so that the lower limb is later aimed at a place it can
    // reach.
    to = from + way * far;
    // A target nearer than the difference of both lengths would ask for the root of a negative
    // number; it counts as 0.
    return from + way * along + aside * std::sqrt(std::max(upper * upper - along * along, 0.0F));
}

/// Where a foot stands: below its ankle, and so many degrees outwards.
struct Footprint {
    char side;
    Vector3 at;
    float outwards;
};

/// Bends the leg so that the foot stands there, on tiptoe by so many degrees.
void PutFoot(Pose& pose, const Footprint& print, float tiptoe) {
    // Turns are looked up by exact bone name, and the right leg's bones are spelt with "Reg".
    const std::string legs = print.side == 'L' ? "Leg_L" : "Reg_R";
    const std::string upper = "upper" + legs;
    const std::string lower = "lower" + legs;
    const std::string foot = std::string("foot_") + print.side;
    const Quaternion aside =
        engine::AngleAxis(print.side == 'L' ? -print.outwards : print.outwards, {0, 1, 0});
    const Quaternion turnFoot = aside * engine::AngleAxis(tiptoe, {1, 0, 0});
    // It rises over its ball.
    const Vector3 ball(0, 0, 0.070F);
    const float high = Joint(foot).y;
    // Turns the foot about its ball, which stays on the print while the ankle rises. With tiptoe 0
    // the ball cancels out and the ankle is straight above the print at its rest height.
    Vector3 ankle = print.at + aside * ball + turnFoot * (Vector3(0, high, 0) - ball);

    const Vector3 thigh = Joint(lower) - Joint(upper);
    const Vector3 shin = Joint(foot) - Joint(lower);
    const Vector3 ahead = aside * Vector3(0, 0, 1);
    const Quaternion pelvis = Find(pose, BoneNumber("pelvis")).turn;
    // Reads the pose as it is now, so hips and pelvis must have their final turns and places
    // before this.
    const Vector3 hip = Find(pose, BoneNumber(upper)).at;
    const Vector3 knee = BendOf(hip, ankle, glm::length(thigh), glm::length(shin), ahead);
    // Matches two directions, the bone's and the one ahead, so that the knee also faces where the
    // foot points. A shortest turn would leave that open.
    auto turned = [ahead](Vector3 bone, Vector3 to) {
        return engine::LookRotation(to, ahead) *
               engine::Inverse(engine::LookRotation(bone, {0, 0, 1}));
    };
    const Quaternion turnThigh = turned(thigh, knee - hip);
    const Quaternion turnShin = turned(shin, ankle - knee);
    // Find multiplies a bone's own turn onto its parent's, so the parent's whole turn is taken off
    // here: pelvis for the thigh, thigh for the shin, shin for the foot.
    pose.turns[upper] = engine::ToAngles(engine::Inverse(pelvis) * turnThigh);
    pose.turns[lower] = engine::ToAngles(engine::Inverse(turnThigh) * turnShin);
    pose.turns[foot] = engine::ToAngles(engine::Inverse(turnShin) * turnFoot);
}

}  // namespace

// The prints are fixed places on the ground, whatever the hips do. The left foot stands 0.028 m
// ahead of the right and is turned out further, 22 degrees against 7.
void StandAtEase(Pose& pose, float tiptoe) {
    for (const Footprint& print :
         {Footprint{'R', {0.037F, 0, -0.010F}, 7}, {'L', {-0.071F, 0, 0.018F}, 22}})
        PutFoot(pose, print, tiptoe);
}

Pose AtEase(float t) {
    Pose pose = Standing(t);
    // The hips tilt by this and the spine takes it back, so that the chest's own -5 leans the
    // shoulders the other way.
    constexpr float lean = 9;
    // They stay where they are, so that knees and feet do, too.
    pose.hips = {0, -0.0110F, 0};
    pose.turns["hips"] += Vector3(0, -7, lean);
    pose.turns["spine"] += Vector3(0, 2, -lean);
    pose.turns["chest"] += Vector3(0, 4, -5);
    pose.turns["neck"] += Vector3(0, 0, 1);
    pose.turns["head"] += Vector3(0, 0, 3);
    // One arm hangs a little behind the other.
    pose.turns["upperArm_L"] += Vector3(8, 0, 2);
    pose.turns["lowerArm_L"] += Vector3(-8, 0, 3);
    pose.turns["upperArm_R"] += Vector3(-2, 0, 0);
    pose.turns["lowerArm_R"] += Vector3(-12, 0, -3);
    for (char side : {'L', 'R'}) {
        // Comes on top of the 11 from Standing: 23 for each finger, and 30 for ring and little.
        pose.Fingers(side, 12);
        pose.Fingers(side, 7, {"ring", "little"});
    }
    pose.Both("thumbPro_L", "thumbPro_R", {16, 0, 12});
    // Has to be last: it solves the legs from the final hips, and replaces the leg turns that
    // Standing made.
    StandAtEase(pose);
    return pose;
}

void Crouch(Pose& pose, float degrees) {
    // At 60 degrees the hips sink by 0.432 * 0.5 = 0.216 m. The turns below add up to zero, -60 +
    // 120 - 60, so the feet keep their angle to the ground.
    float drop = 0.432F * (1 - std::cos(degrees * std::numbers::pi_v<float> / 180));
    pose.hips.y -= drop;
    pose.Both("upperLeg_L", "upperReg_R", {-degrees, 0, 0});
    pose.Both("lowerLeg_L", "lowerReg_R", {2 * degrees, 0, 0});
    pose.Both("foot_L", "foot_R", {-degrees, 0, 0});
}

// Climbs to the root by recursion and comes back down, so a bone inherits every turn above it. The
// turn is counted from rest: a pose without turns gives the identity for all bones.
Posed Find(const Pose& pose, int number) {
    const Bone& bone = Skeleton()[size_t(number)];
    Posed found{bone.at, {1, 0, 0, 0}};
    if (bone.parent >= 0) {
        Posed above = Find(pose, bone.parent);
        found = {above.Point(Skeleton()[size_t(bone.parent)], bone.at), above.turn};
    }
    // Added in the world's axes after the parent has placed the bone; whatever hangs below the
    // hips moves along.
    if (bone.name == "hips") found.at += pose.hips;
    auto own = pose.turns.find(bone.name);
    if (own != pose.turns.end()) found.turn = found.turn * engine::FromAngles(own->second);
    return found;
}

namespace {
/// How high above the ground the lowest place of both shoes is.
float LowestSole(const Pose& pose) {
    constexpr int corners = 16;
    float lowest = 1;
    for (const char* name : {"foot_L", "foot_R"}) {
        const int number = BoneNumber(name);
        const Bone& foot = Skeleton()[size_t(number)];
        const Posed posed = Find(pose, number);
        for (int i = 0; i < corners; ++i) {
            const float turn = float(i) / corners * 2 * std::numbers::pi_v<float>;
            // An oval on the ground at rest, around the ankle's x: from 0.063 m behind to 0.091 m
            // ahead, and 0.033 m to each side.
            const Vector3 sole(foot.at.x + 0.033F * std::sin(turn), 0,
                               0.014F + 0.077F * std::cos(turn));
            lowest = std::min(lowest, posed.Point(foot, sole).y);
        }
    }
    return lowest;
}
}  // namespace

// Only lifts. A lowest place of -0.02 raises the hips by 0.02; one of 0.05 changes nothing, so
// jumps stay in the air.
void LiftOffTheGround(Pose& pose) { pose.hips.y += std::max(-LowestSole(pose), 0.0F); }

namespace {
/// The face of a motion. In longer ones it lives: the smile comes and goes, eyes look aside and back, brows follow,
/// and blinks come unevenly.
void AddFace(engine::Clip& clip, const Mood& mood) {
    using Keys = std::vector<std::pair<float, float>>;
    // Pairs of a share of the clip and a value.
    auto add = [&clip](const std::string& shape, const Keys& keys) {
        engine::Curve curve;
        // Slopes of 0 make the value rest at each key. A single key holds for the whole clip.
        for (auto [share, value] : keys) curve.keys.push_back({share * clip.length, value, 0, 0});
        clip.tracks.push_back({"skin", engine::TrackKind::Shape, "quvelo." + shape, {curve}});
    };
    // Short clips, those that do not loop and those with closed eyes keep a still face.
    const bool lives = clip.loops && clip.length >= 4 && mood.closed == 0;
    const float smile = mood.smile;
    for (const std::string side : {"Left", "Right"}) {
        if (lives) {
            add("mouthSmile" + side, {{0, 0.9F * smile},
                                      {0.22F, smile},
                                      {0.46F, 0.7F * smile},
                                      {0.60F, 0.7F * smile},
                                      {0.80F, smile},
                                      {1, 0.9F * smile}});
            add("mouthStretch" + side, {{0, 0.25F * smile}});
            add("cheekSquint" + side, {{0, 0.4F * smile}});
            add(side == "Left" ? "browUpAL" : "browUpAR",
                {{0, 40}, {0.30F, 58}, {0.52F, 45}, {0.70F, 62}, {1, 40}});
            // One eye turns outwards while the other turns inwards, so both look to the same side.
            // The glance sets in at 0.44, together with the second blink.
            add(side == "Left" ? "eyeLookOutLeft" : "eyeLookInRight",
                {{0, 0}, {0.44F, 0}, {0.46F, 34}, {0.60F, 30}, {0.62F, 0}, {1, 0}});
        } else {
            add("mouthSmile" + side, {{0, smile}});
        }
        if (mood.wide > 0) add("eyeWide" + side, {{0, mood.wide}});
        Keys blinks;
        if (mood.closed > 0) {
            blinks = {{0, mood.closed}};
        } else if (clip.length > 1.5F) {
            for (float at : lives ? std::vector{0.28F, 0.44F, 0.86F} : std::vector{0.62F}) {
                // These are seconds, divided by the length to become shares, so a blink takes 0.2
                // s in any clip. In one of 4 s, the blink at 0.28 starts at 1.12 s and is over at
                // 1.32 s.
                for (auto [after, value] :
                     {std::pair(0.0F, 0.0F), {0.07F, 100.0F}, {0.10F, 100.0F}, {0.20F, 0.0F}})
                    blinks.emplace_back(at + after / clip.length, value);
            }
        }
        if (!blinks.empty()) add("eyeBlink" + side, blinks);
    }
    if (mood.open > 0) add("jawOpen", {{0, mood.open}});
}

/// Whoever lifts an arm lifts the shoulder with it a little.
void LiftShoulders(Pose& pose) {
    for (char side : {'L', 'R'}) {
        auto arm = pose.turns.find(std::string("upperArm_") + side);
        if (arm == pose.turns.end()) continue;
        float sign = side == 'L' ? -1 : 1;
        // Raising is negative about z on the left and positive on the right; a hanging arm gives
        // 0. A left arm at -50 hands 7 degrees to the shoulder and keeps -43, so the sum stays.
        float lift = std::max(arm->second.z * sign, 0.0F) * 0.14F;
        // May insert the shoulder; `arm` stays valid, as a map's iterators survive insertion.
        pose.turns[std::string("shoulder_") + side].z += sign * lift;
        arm->second.z -= sign * lift;
    }
}

/// Bends the arm so that the hand lies where it is to touch.
void PutHand(Pose& pose, char side, const Touch& touch) {
    auto mirrored = [side](Vector3 p) { return side == 'L' ? p : Vector3(-p.x, p.y, p.z); };
    auto named = [side](const char* name) { return std::string(name) + side; };
    const std::string upper = named("upperArm_");
    const std::string lower = named("lowerArm_");
    const std::string hand = named("hand_");
    const int on = BoneNumber(side == 'L' ? touch.bone : OnTheRight(touch.bone));
    const Posed below = Find(pose, on);
    // The touched place is carried along by its bone, so the hand follows the body through the
    // motion.
    Vector3 wrist = below.Point(Skeleton()[size_t(on)], mirrored(touch.wrist));

    const Posed chest = Find(pose, BoneNumber(named("shoulder_")));
    const Vector3 shoulder = Find(pose, BoneNumber(upper)).at;
    const Vector3 upperArm = Joint(lower) - Joint(upper);
    const Vector3 lowerArm = Joint(hand) - Joint(lower);
    const Vector3 elbow = BendOf(shoulder, wrist, glm::length(upperArm), glm::length(lowerArm),
                                 mirrored(touch.elbow));

    // The shortest turn from where the shoulder already brings the arm, so that the arm gets no
    // needless roll. The forearm goes on from the upper arm in the same way.
    const Quaternion turnUpper =
        engine::FromTo(chest.turn * upperArm, elbow - shoulder) * chest.turn;
    const Quaternion turnLower = engine::FromTo(turnUpper * lowerArm, wrist - elbow) * turnUpper;
    const Vector3 fingers = Joint(named("middlePro_")) - Joint(hand);
    // Brings the hand's fingers and palm from their directions at rest to the told ones, then
    // turns both with the touched bone.
    const Quaternion turnHand =
        below.turn * engine::LookRotation(mirrored(touch.fingers), mirrored(touch.palm)) *
        engine::Inverse(engine::LookRotation(fingers, mirrored({0.82F, -0.565F, 0})));

    auto turn = [&pose, &touch](const std::string& bone, const Quaternion& whole) {
        Vector3& own = pose.turns[bone];
        // Blends from the pose's own turn: share 0 keeps it, 1 takes the solved one, and values
        // between let a hand come and go.
        own = engine::ToAngles(glm::slerp(engine::FromAngles(own), whole, touch.share));
    };
    const Quaternion bend = engine::Inverse(turnLower) * turnHand;
    turn(upper, engine::Inverse(chest.turn) * turnUpper);
    turn(lower, engine::Inverse(turnUpper) * turnLower);
    turn(hand, bend);
    // The forearm turns half as far as the hand.
    const Vector3 axis = glm::normalize(lowerArm);
    // The part of the hand's turn that goes around the forearm. Adding the identity and
    // normalizing halves it: a twist of 60 degrees becomes 30. The sign of w is evened out first,
    // so that the shorter way round is halved.
    const float twist = glm::dot(Vector3(bend.x, bend.y, bend.z), axis);
    turn(named("lowerArmTwist_"),
         glm::normalize(Quaternion(1, 0, 0, 0) + glm::normalize(Quaternion(bend.w, axis * twist)) *
                                                     (bend.w < 0 ? -1.0F : 1.0F)));
}
}  // namespace

engine::Shared<engine::Clip> Bake(const Motion& motion) {
    constexpr int keys = 24;
    const float length = motion.length;
    auto clip = engine::Make<engine::Clip>();
    clip->name = motion.name;
    clip->length = length;
    clip->loops = motion.loops;
    // The last key is the first one again.
    std::vector<Pose> poses;
    // Asks for shares 0 to 23/24 and not for 1, so a pose has to come back to its beginning by
    // itself.
    for (int i = 0; i < keys; ++i) poses.push_back(motion.poseAt(float(i) / keys));
    for (Pose& pose : poses) {
        // Before the hands, because PutHand solves the arm from where the shoulder is.
        LiftShoulders(pose);
        for (const auto& [side, touch] : pose.hands) PutHand(pose, side, touch);
    }
    float gap = length / keys;
    auto curve = [gap](const std::vector<float>& values) {
        engine::Curve made;
        // Most fingers stay as they are.
        auto [least, most] = std::ranges::minmax(values);
        if (most - least < 1e-6F) return engine::Curve{{{0, least, 0, 0}}};
        for (int i = 0; i <= keys; ++i) {
            auto at = [&](int k) { return values[size_t((k + keys) % keys)]; };
            // The slope between both neighbours, wrapped around the end: key 0 looks at 23 and 1,
            // and so does key 24. Value and slope agree at the seam.
            float slope = (at(i + 1) - at(i - 1)) / (2 * gap);
            made.keys.push_back({float(i) * gap, at(i), slope, slope});
        }
        return made;
    };
    // The first pose decides which bones get tracks. Every other pose must name them too, or `at`
    // throws; a bone that only later poses name is left out.
    for (const auto& [name, unused] : poses[0].turns) {
        int number = BoneNumber(name);
        const Bone& bone = Skeleton()[size_t(number)];
        std::vector<float> values[4];
        Quaternion last = bone.localTurn;
        for (const Pose& pose : poses) {
            Quaternion turn = engine::FromAngles(pose.turns.at(name));
            // The pose turns about the world's axes. Going through the bone's turn at rest puts
            // that into the bone's own axes, on top of its local rest.
            Quaternion local = bone.localTurn * (engine::Inverse(bone.turn) * turn * bone.turn);
            // A quaternion and its negative are the same turn, but the four parts have separate
            // curves, and a change of sign would send them through zero.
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
    // The hips must have a parent: their shift is in the world's axes and the track is in the
    // parent's.
    const Bone& above = Skeleton()[size_t(bone.parent)];
    engine::ClipTrack track{PathOf(hips), engine::TrackKind::Position, "", {}};
    for (int axis = 0; axis < 3; ++axis) {
        std::vector<float> values;
        for (const Pose& pose : poses) {
            values.push_back((bone.localAt + engine::Inverse(above.turn) * pose.hips)[axis]);
        }
        track.curves.push_back(curve(values));
    }
    clip->tracks.push_back(std::move(track));
    // Needs the clip's length and loops, which are set above.
    AddFace(*clip, motion.mood);
    return clip;
}
