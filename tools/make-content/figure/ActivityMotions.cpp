/*
 * Turns small pose functions into animation clips and strings those clips together as five layers
 * of a state graph. A pose function starts from a base such as Standing or Seated and sets or adds
 * bone turns for a time t. Tables of Act and Motion pair these functions with clip names, lengths
 * and moods. StatesOf and Mixed walk the tables, have SaveClip bake and save the clips, and
 * describe the states that play them as Json. States refer to one another by name alone, so a
 * renamed state must also be renamed wherever a table or transition leads to it.
 */
#include "tools/make-content/figure/ActivityMotions.h"

#include <cmath>
#include <span>
#include <string>

#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Motions.h"
#include "tools/make-content/common/Pose.h"

using engine::Json;
using engine::Vector3;

namespace {

// --- What several of them do -----------------------------------------------------------------------

void Arms(Pose& pose, Vector3 upper, Vector3 lower) {
    // Whatever the base pose had put into the arms is dropped first, so the two given turns alone
    // decide how they hang.
    for (const char* bone : {"upperArm_L", "upperArm_R", "lowerArm_L", "lowerArm_R"}) {
        pose.turns[bone] = {};
    }
    pose.Both("upperArm_L", "upperArm_R", upper);
    pose.Both("lowerArm_L", "lowerArm_R", lower);
}

/// Puts a hand somewhere beside the figure, whatever that does.
void PutHand(Pose& pose, char side, Vector3 wrist, Vector3 fingers, Vector3 palm, Vector3 elbow) {
    // Touches are told for the left hand.
    const Vector3 told(side == 'L' ? 1 : -1, 1, 1);
    // Callers give real places and directions for either hand; only x changes sign for the right
    // one. An elbow direction of (0.5, -1, 0) for 'R' is stored as (-0.5, -1, 0). The entry is
    // replaced as a whole, so a later call for the same side wins.
    pose.hands[side] = {.bone = "body",
                        .wrist = wrist * told,
                        .fingers = fingers * told,
                        .palm = palm * told,
                        .elbow = elbow * told};
}

/// Closes a hand around a bar, which runs towards the thumb.
void Grip(Pose& pose, char side, Vector3 bar, Vector3 way) {
    const float sign = side == 'L' ? 1 : -1;
    // Forward, less its part along the bar, leaves the direction in which fingers cross the bar at
    // a right angle. This needs `way` to have length 1 and not to run straight along z, or nothing
    // would be left to normalize.
    const Vector3 fingers = glm::normalize(Vector3(0, 0, 1) - way * way.z);
    // The two hands get opposite ways along the same bar, and the sign makes up for it. With way
    // (1, 0, 0) on the left and (-1, 0, 0) on the right, fingers are (0, 0, 1) and both palms come
    // out as (0, -1, 0), facing down.
    const Vector3 palm = glm::cross(way, fingers) * sign;
    // The wrist lies behind the bar and on the back side of the palm, so that the bar itself runs
    // through the hollow of the hand.
    PutHand(pose, side, bar - fingers * 0.036F - palm * 0.019F, fingers, palm,
            {-sign, -0.8F, -0.3F});
    pose.Fingers(side, 58);
    // A mirrored turn keeps its x angle and changes the sign of y and z, hence the sign on these
    // two.
    pose.turns[std::string("thumbPro_") + side] += Vector3(0, sign * 24, sign * 18);
}

/// Both arms up, with small hops.
Pose Happy(float t) {
    Pose pose = Standing(0);
    // Without the sign, one wave gives two hops, and the hips are never pushed below their
    // standing height. Knees are bent by 14 on the ground and straight at the top.
    float hop = std::abs(Wave(t, 2));
    Crouch(pose, 14 * (1 - hop));
    pose.hips.y += 0.03F * hop;
    Arms(pose, {-14, 0, -96 - 8 * hop}, {-24, 0, -8});
    pose.turns["head"] = {-8 * hop, 0, 4 * Wave(t)};
    return pose;
}

// The bend is spread over the back: 12 in the spine, 10 in the chest, 10 in the neck and 22 in the
// head, 54 in all. The base stands still, so only the slow waves here move it.
Pose Sad(float t) {
    Pose pose = Standing(0);
    pose.turns["spine"] += Vector3(12 + Wave(t), 0, 0);
    pose.turns["chest"] += Vector3(10, 0, 0);
    pose.turns["neck"] = {10, 0, 0};
    pose.turns["head"] = {22, 7 * Wave(t, 2), 0};
    Arms(pose, {-14, 0, 18}, {-8, 0, 4});
    return pose;
}

Pose Clapping(float t) {
    Pose pose = Standing(t);
    // Brings the wave from -1..1 to 0..1. The lower arms then go between 44, hands together, and
    // 22, hands apart.
    float apart = 0.5F + 0.5F * Wave(t, 4);
    Arms(pose, {-34, 0, 16}, {-66, 0, 44 - 22 * apart});
    pose.turns["head"] = {4 * Wave(t, 2), 0, 3};
    return pose;
}

Pose Shrugging(float t) {
    Pose pose = Standing(0);
    // Rises until 0.3, holds until 0.7 and is back at 0 by the end, so no shrug is left over when
    // GAME_IDLE follows.
    float up = Keyed(t, {{0, 0}, {0.3F, 1}, {0.7F, 1}, {1, 0}});
    pose.Both("upperArm_L", "upperArm_R", {-10 * up, 0, -10 * up});
    pose.Both("lowerArm_L", "lowerArm_R", {-58 * up, 0, -34 * up});
    pose.turns["head"] = {0, 0, 10 * up};
    return pose;
}

// --- The duel: arm against arm across a table ------------------------------------------------------

/// Both hands meet in the middle between two who stand so far from it.
constexpr float toTheMiddle = 0.30F;

/// `lead`: -1 is nearly down, 1 has nearly won.
Pose Wrestling(float t, float lead) {
    Pose pose = Standing(0);
    // Strain shakes the chest and the head but does not enter the place of the hands, which have
    // to stay on those of the other player.
    float strain = Wave(t, 5);
    pose.turns["hips"] = {14, 0, 0};
    pose.turns["spine"] = {6, -8, -4 * lead};
    pose.turns["chest"] = {2, 0, 0.6F * strain};
    pose.turns["neck"] = {-10, 0, 0};
    pose.turns["head"] = {-8, 0, 6 * lead + strain};
    pose.Both("upperLeg_L", "upperReg_R", {-14, 0, 0});
    // The other's hand is the same one turned half around, so both lie together however it stands.
    const engine::Quaternion fall = engine::FromAngles({0, 0, 42 * lead});
    // The hand swings on a circle of 0.116 around a point at table height. At lead 0 it is
    // straight above, at height 0.716; at lead 1 it has tipped by 42 degrees and dropped to about
    // 0.686. Hands of both players meet when one has the opposite lead of the other.
    const Vector3 palms = Vector3(0, 0.600F, toTheMiddle) + fall * Vector3(0, 0.116F, 0);
    const Vector3 fingers = fall * glm::normalize(Vector3(0, 0.8F, 0.6F));
    const Vector3 palm = fall * Vector3(-1, 0, 0);
    PutHand(pose, 'R', palms - fingers * 0.036F - palm * 0.013F, fingers, palm, {0.5F, -1, 0});
    pose.Fingers('R', 40);
    // The free hand lies flat, palm down, close to the height of 0.600 around which the other one
    // swings.
    PutHand(pose, 'L', {-0.030F, 0.597F, 0.165F}, {0.8F, 0, 0.6F}, {0, -1, 0}, {-1, -0.3F, 0});
    return pose;
}

/// Turns the arm round.
Pose WarmingUp(float t) {
    Pose pose = Standing(0);
    // Both angles wave at the same pace, but the second is a quarter ahead. That leads the arm
    // around a circle; in step, it would only go back and forth on a line.
    pose.turns["upperArm_R"] = {-40 + 30 * Wave(t, 2), 0, 46 + 30 * Wave(t, 2, 0.25F)};
    pose.turns["lowerArm_R"] = {-30, 0, 10};
    pose.turns["upperArm_L"] = {-30, 0, 10};
    pose.turns["lowerArm_L"] = {-70, 0, 60};
    pose.turns["head"] = {0, -14 * Wave(t), 8 * Wave(t, 2)};
    return pose;
}

// --- Fishing: the rod lies in the right hand -------------------------------------------------------

/// `up`: 0 holds it low, 1 straight up. `back`: how far one leans against the fish.
Pose Angling(float t, float up, float back = 0) {
    // `up` may go beyond 1: Casting reaches 1.7, which brings the right upper arm to -22 - 26 *
    // 1.7 = -66.2 and the lower one to -126.8.
    Pose pose = Standing(t);
    Crouch(pose, 10 * back);
    pose.turns["hips"] += Vector3(-8 * back, 0, 0);
    pose.turns["spine"] += Vector3(-8 * back, 0, 0);
    pose.turns["upperArm_R"] = {-22 - 26 * up, 0, -16};
    pose.turns["lowerArm_R"] = {-52 - 44 * up, 0, -14};
    pose.turns["upperArm_L"] = {-26 - 24 * up, 0, 6};
    pose.turns["lowerArm_L"] = {-46 - 36 * up, 0, 36};
    pose.turns["head"] = {8 - 10 * up, 3 * Wave(t), 0};
    pose.Fingers('R', 60);
    pose.Fingers('L', 44);
    return pose;
}
/// Over the shoulder, then far out.
Pose Casting(float t) {
    // Ends at 0.35, where FISHING_READY holds the rod, so the next state takes over without a
    // jerk. Time 0 keeps the body's idle movement out of the throw.
    return Angling(0, Keyed(t, {{0, 0}, {0.35F, 1.7F}, {0.55F, 0.1F}, {1, 0.35F}}));
}
// Starts from the 0.35 of FISHING_READY and ends at 0.8, around which Reeling moves the rod.
Pose Catching(float t) { return Angling(0, Keyed(t, {{0, 0.35F}, {0.4F, 1.2F}, {1, 0.8F}}), 0.6F); }
Pose Reeling(float t) { return Angling(t, 0.8F + 0.12F * Wave(t, 3), 0.8F); }
Pose PullingLeft(float t) {
    Pose pose = Angling(0, 0.8F + 0.3F * Keyed(t, {{0, 0}, {0.4F, 1}, {1, 0}}), 1);
    // The same curve lifts the rod from 0.8 to 1.1 and turns the back by 26. Both are undone at
    // the end, as the clip leads back to reeling.
    pose.turns["spine"].y -= 26 * Keyed(t, {{0, 0}, {0.4F, 1}, {1, 0}});
    return pose;
}
Pose PullingRight(float t) {
    Pose pose = PullingLeft(t);
    // Flips the whole sideways turn of the back, including what the base pose may have given it.
    // Arms and lift stay as they are to the left.
    pose.turns["spine"].y = -pose.turns["spine"].y;
    return pose;
}
Pose Landing(float t) {
    // Dips to 0.4 to gather way, swings up to 1.6 and settles at 1.
    return Angling(0, Keyed(t, {{0, 0.8F}, {0.3F, 0.4F}, {0.6F, 1.6F}, {1, 1}}), 1);
}

/// Shows what is in the right hand.
Pose ShowingCatch(float t, float pride) {
    Pose pose = Standing(t);
    // `pride` goes from 0 to 1 and lifts the catch: a small fish at 0.2 gives 16.8 here, a large
    // one at 1 gives 44. The left arm opens further along with it.
    pose.turns["upperArm_R"] = {-40, 0, 10 + 34 * pride};
    pose.turns["lowerArm_R"] = {-58, 0, 20 * pride};
    pose.turns["upperArm_L"] = {-6, 0, 14 - 20 * pride};
    pose.turns["lowerArm_L"] = {-40, 0, -60 * pride};
    pose.turns["spine"] += Vector3(-4 * pride, 0, 0);
    pose.turns["head"] = {2, -12, -5 + 2 * Wave(t)};
    pose.Fingers('R', 56);
    return pose;
}
Pose HoldingChest(float t) {
    Pose pose = Standing(t);
    Arms(pose, {-30, 0, 16}, {-62, 0, 10});
    pose.turns["head"] = {16, 0, 3 * Wave(t)};
    return pose;
}

// --- Ski jump --------------------------------------------------------------------------------------

/// Low over the skis, arms behind.
Pose Tucked(float t) {
    Pose pose = Standing(0);
    Crouch(pose, 58);
    pose.hips.z -= 0.04F;
    pose.turns["hips"] += Vector3(40, 0, 0.8F * Wave(t, 4));
    // The thighs turn back by the 40 that the hips lean forward, which keeps the legs over the
    // skis.
    pose.Both("upperLeg_L", "upperReg_R", {-40, 0, 0});
    pose.turns["spine"] = {14, 0, 0};
    // Hips and spine lean 54 forward together; raising the head by 38 keeps the eyes on the slope.
    pose.turns["head"] = {-38, 0, 0};
    Arms(pose, {46, 0, 16}, {-6, 0, 4});
    return pose;
}
Pose WaitingToSki(float t) {
    Pose pose = Standing(t);
    Crouch(pose, 24);
    pose.turns["spine"] += Vector3(14, 0, 0);
    pose.turns["head"] = {-10, 4 * Wave(t), 0};
    Arms(pose, {-24, 0, 18}, {-40, 0, 20});
    return pose;
}
/// Nearly flat over the skis, the tips apart.
Pose Flying(float shake, float roll, float arms) {
    // Nothing moves by itself here, as no time comes in: callers wave `shake` and `roll`
    // themselves. `shake` is a factor, `roll` an angle added as it is, and `arms` goes from 0,
    // along the body, to 1, spread out.
    Pose pose = Standing(0);
    pose.turns["hips"] = {52, 0, 5 * shake + roll};
    pose.turns["spine"] = {6, 0, 0};
    pose.turns["head"] = {-34, 0, 0};
    Arms(pose, {14, 0, 16 - 74 * arms + 8 * shake}, {-4, 0, 0});
    pose.Both("upperLeg_L", "upperReg_R", {-8, -12, -9});
    pose.Both("foot_L", "foot_R", {-26, 0, 0});
    return pose;
}
Pose TakingOff(float t) {
    float up = Keyed(t, {{0, 0}, {0.5F, 1}});
    Pose pose = Standing(0);
    Crouch(pose, 50 * (1 - up));
    pose.turns["hips"] += Vector3(40, 0, 0);
    pose.turns["head"] = {-34, 0, 0};
    // The arms end at 30 - 16 = 14, the angle at which Flying holds them, so JUMP_1 can follow.
    Arms(pose, {30 - 16 * up, 0, 16}, {-6, 0, 0});
    return pose;
}
Pose Tumbling(float t) {
    Pose pose = Flying(Wave(t, 3), 40 * Wave(t), 0.9F);
    // Added to what Flying gave the legs, so that they stay apart while one kicks and its knee
    // bends by 60.
    pose.turns["upperLeg_L"].x -= 50 + 20 * Wave(t, 2);
    pose.turns["lowerLeg_L"].x += 60;
    pose.turns["upperReg_R"].x += 16 * Wave(t, 2);
    return pose;
}
/// One ski ahead; the better, the wider the arms.
Pose Telemark(float t, float quality) {
    Pose pose = Standing(0);
    // Sinks deepest at 0.3, as the snow is met, then comes up a little to 0.8.
    float deep = Keyed(t, {{0, 0.3F}, {0.3F, 1}, {1, 0.8F}});
    Crouch(pose, 30 * deep);
    pose.turns["upperLeg_L"].x -= 22 * deep;
    pose.turns["upperReg_R"].x += 26 * deep;
    // Whatever quality lacks becomes a forward stoop and a wobble. At 0.1 the wobble is 9 wide, at
    // 1 it is gone.
    pose.turns["spine"] += Vector3(14 * (1 - quality), 0, (1 - quality) * 10 * Wave(t, 3));
    Arms(pose, {0, 0, 20 - 78 * quality}, {-10, 0, 0});
    return pose;
}
Pose LyingInSnow(float t) {
    Pose pose = Standing(0);
    // Begins with the fall already under way at 0.2 and lies still from 0.4 on. The pose can thus
    // stay as it ends, which LAND_FAIL needs: nothing follows it.
    float down = Keyed(t, {{0, 0.2F}, {0.4F, 1}, {1, 1}});
    pose.hips.y = -0.40F * down;
    pose.turns["hips"] = {-84 * down, 0, 0};
    pose.Both("upperLeg_L", "upperReg_R", {-10, 0, -18});
    Arms(pose, {0, 0, -50}, {-10, 0, 0});
    return pose;
}

// --- Shooting and driving --------------------------------------------------------------------------

Pose Aiming(float t) {
    Pose pose = Standing(0);
    // The body stands sideways while the face looks at the target: 28 in the hips, less 10 in the
    // spine and 14 in the head, leaves 4.
    pose.turns["hips"] = {0, 28, 0};
    pose.turns["spine"] = {2, -10, 0};
    pose.turns["head"] = {4 + 0.5F * Wave(t), -14, 6};
    pose.turns["upperArm_R"] = {-58, 0, 6};
    pose.turns["lowerArm_R"] = {-48, 0, -30};
    pose.turns["upperArm_L"] = {-70, 0, 4};
    pose.turns["lowerArm_L"] = {-16, 0, 20};
    pose.Fingers('R', 50);
    pose.Fingers('L', 40);
    return pose;
}

/// On a seat. `lean`: -1 to the left, 1 to the right. `ahead`: how fast it feels.
Pose Seated(float t, float lean, float ahead) {
    Pose pose = Standing(0);
    // Set outright, not added, so the seat's height does not depend on how the base pose stands.
    pose.hips = {0, -0.206F + 0.002F * Wave(t, 3), -0.030F};
    pose.Both("upperLeg_L", "upperReg_R", {-82, -3, 5});
    pose.Both("lowerLeg_L", "lowerReg_R", {76, 0, 0});
    pose.turns["spine"] = {4 + 8 * ahead, 0, 8 * lean};
    // The head works against the back: at full speed the spine leans 12 forward and the head goes
    // 10 back, so the eyes stay on the road.
    pose.turns["head"] = {-4 - 6 * ahead, -10 * lean, -6 * lean};
    return pose;
}

/// Both hands on a wheel, which turns below them.
Pose Driving(float t, float lean, float ahead = 0) {
    Pose pose = Seated(t, lean, ahead);
    // The hands hold on while the wheel turns, so both move along its rim the same way. Lean 1
    // takes the left from 70 to 45 and the right from -70 to -95.
    const float turn = 25 * lean;
    Grip(pose, 'L', steering::PointAt(steering::hands - turn),
         steering::WayAt(steering::hands - turn));
    // WayAt points away from the top on this side; the minus turns it towards the thumb, as Grip
    // wants it.
    Grip(pose, 'R', steering::PointAt(-steering::hands - turn),
         -steering::WayAt(-steering::hands - turn));
    return pose;
}

/// Both hands on a bar, which turns around an axis in front.
Pose Steering(float t, float lean, float ahead) {
    Pose pose = Seated(t, lean, ahead);
    const Vector3 axis(0, 0, steering::toTheAxis);
    const engine::Quaternion turn = engine::FromAngles({0, steering::most * lean, 0});
    for (char side : {'L', 'R'}) {
        // The hands keep their places on the bar at any lean, since here the whole bar swings, not
        // a rim beneath them.
        const float degrees = side == 'L' ? steering::hands : -steering::hands;
        const Vector3 way = steering::WayAt(degrees) * (side == 'L' ? 1.0F : -1.0F);
        // The grip is turned as seen from the axis and then moved back; `way` is a direction, so
        // it is turned but never moved.
        Grip(pose, side, axis + turn * (steering::PointAt(degrees) - axis), turn * way);
    }
    return pose;
}
Pose RidingAlong(float t) {
    Pose pose = Sitting(0);
    pose.turns["head"] = {-2, 16 * Wave(t), 0};
    return pose;
}
Pose Honking(float t) {
    Pose pose = Driving(t, 0);
    // Relies on Driving having placed the right hand, as `at` throws if there is none. The hand
    // rises by at most 0.012 and does not sink into the wheel.
    pose.hands.at('R').wrist.y += 0.012F * std::abs(Wave(t, 1));
    return pose;
}
Pose WavingAtTheWheel(float t) {
    Pose pose = Driving(t, 0);
    // The hand's place on the wheel is taken away, so it does not compete with the arm turns
    // below.
    pose.hands.erase('R');
    pose.turns["upperArm_R"] = {-12, 0, 74};
    pose.turns["lowerArm_R"] = {-8, 0, 60 + 18 * Wave(t, 3)};
    return pose;
}
Pose Bounced(float t) {
    Pose pose = Driving(t, 0);
    // Only the body is lifted; the hands keep the places on the wheel that Driving gave them. The
    // clip ends 0.02 above the seat, not on it.
    pose.hips.y += 0.05F * Keyed(t, {{0, 0}, {0.4F, 1}, {1, 0.4F}});
    return pose;
}

// --- The layers ------------------------------------------------------------------------------------

/// A state, and the clip that activities replace by their own. Where it leads to when it is over; "" repeats.
struct Act {
    const char* state;
    Motion motion;
    // StatesOf looks at the first character, so this must be a string, never null.
    const char* next = "";
};

// A readable word for the false that ends a Motion which plays a single time.
constexpr bool once = false;
constexpr Mood glad{85, 30};
constexpr Mood low{0, 0, 0, 30};

// GAME_IDLE, to which GAME_TIE leads, comes from DuelLayer. GAME_READY runs the strain at a fifth
// of the speed: five waves times 0.2 make one full wave per clip, so it repeats without a jump.
const Act duel[] = {
    {"GAME_WARMUP", {"game_warmup", 2, WarmingUp, {}, once}, "GAME_READY"},
    {"GAME_READY", {"game_ready", 3, [](float t) { return Wrestling(t * 0.2F, 0); }}},
    {"GAME_WIN", {"game_win", 1.6F, Happy, glad}},
    {"GAME_TIE", {"game_tie", 2, Shrugging, {}, once}, "GAME_IDLE"},
    {"GAME_LOSE", {"game_lose", 3, Sad, low}},
    {"GAME_HOORAY", {"game_hooray", 1.2F, Happy, glad}},
    {"GAME_ENCOURAGE", {"game_encourage", 1.6F, Clapping, {50}}},
    {"GAME_DEPRESSED", {"game_depressed", 3, Sad, low}},
};
const Motion wrestling[] = {
    {"game_weak", 1.4F, [](float t) { return Wrestling(t, -1); }, {0, 20, 0, 60}},
    {"game_neutral", 1.4F, [](float t) { return Wrestling(t, 0); }, {0, 10}},
    {"game_strong", 1.4F, [](float t) { return Wrestling(t, 1); }, {60, 20}},
};

// FISHING_CANCEL lowers the rod from the 0.35 of FISHING_READY to the 0 of FISHING_IDLE, passing
// 0.175 halfway, so it fits between the two.
const Act fishing[] = {
    {"FISHING_IDLE", {"fishing_idle", 5, [](float t) { return Angling(t, 0); }}},
    {"FISHING_SET", {"fishing_set", 1.4F, Casting, {}, once}, "FISHING_READY"},
    {"FISHING_READY", {"fishing_ready", 5, [](float t) { return Angling(t, 0.35F); }}},
    {"FISHING_START", {"fishing_start", 0.8F, Catching, {0, 20, 60}, once}, "FISHING_GAME_IDLE"},
    {"FISHING_CANCEL",
     {"fishing_cancel", 1, [](float t) { return Angling(t, 0.35F * (1 - t)); }, {}, once},
     "FISHING_IDLE"},
    {"FISHING_GAME_IDLE", {"fishing_game_idle", 1.2F, Reeling, {0, 20}}},
    {"FISHING_GAME_ACTION1",
     {"fishing_game_action1", 0.7F, PullingLeft, {0, 20}, once},
     "FISHING_GAME_IDLE"},
    {"FISHING_GAME_ACTION2",
     {"fishing_game_action2", 0.7F, PullingRight, {0, 20}, once},
     "FISHING_GAME_IDLE"},
    {"FISHING_GAME", {"fishing_game", 1.2F, Reeling, {0, 20}}},
    {"FISHING_GAME_END", {"fishing_game_end", 1.9F, Landing, {0, 30}, once}, "FISHING_RESULT_IDLE"},
    {"FISHING_RESULT_IDLE",
     {"fishing_result_idle", 4, [](float t) { return ShowingCatch(t, 0.3F); }, {60}}},
    {"FISHING_RESULT_TREASURE", {"fishing_result_treasure", 4, HoldingChest, glad}},
    {"FISHING_RESULT_SUCCESS_S",
     {"fishing_result_success1", 4, [](float t) { return ShowingCatch(t, 0.2F); }, {40}}},
    {"FISHING_RESULT_SUCCESS_M",
     {"fishing_result_success2", 4, [](float t) { return ShowingCatch(t, 0.6F); }, {70}}},
    {"FISHING_RESULT_SUCCESS_L",
     {"fishing_result_success3", 4, [](float t) { return ShowingCatch(t, 1); }, glad}},
    {"FISHING_RESULT_FAIL", {"fishing_result_fail", 3, Sad, low}},
};

/// For a great landing, too.
const Motion beautiful = {
    "ski_jump_landing_beautiful", 1.2F, [](float t) { return Telemark(t, 0.8F); }, {60}, once};
// Landings 0 to 4 get better, with qualities 0.1, 0.5, 0.8, 0.8 and 1, but 5 is a fall: the number
// is no plain ranking. JUMP_0, JUMP_2 and JUMP_3 are mixed from several clips and join in
// SkiJumpLayer.
const Act skiJump[] = {
    {"READY", {"ski_jump_ready", 4, WaitingToSki}},
    {"START", {"ski_jump_start", 0.4F, WaitingToSki, {}, once}, "DOWNHILL"},
    {"DOWNHILL", {"ski_jump_downhill", 1, Tucked}},
    {"JUMP_START", {"ski_jump_jump_start", 0.6F, TakingOff, {0, 20}, once}, "JUMP_1"},
    {"JUMP_1",
     {"ski_jump_jumping_steadying", 1.4F, [](float t) { return Flying(0.2F * Wave(t), 0, 0); }}},
    {"JUMP_END", {"ski_jump_jump_end", 1, [](float t) { return Telemark(t, 0.6F); }}},
    {"JUMP_FAIL_START",
     {"ski_jump_jump_fail_start", 0.6F, TakingOff, {0, 60, 70}, once},
     "JUMP_FAIL"},
    {"JUMP_FAIL", {"ski_jump_jump_fail", 1.2F, Tumbling, {0, 60, 70}}},
    {"LANDING_0",
     {"ski_jump_landing_not_good", 1.2F, [](float t) { return Telemark(t, 0.1F); }, {}, once},
     "END"},
    {"LANDING_1",
     {"ski_jump_landing_good", 1.2F, [](float t) { return Telemark(t, 0.5F); }, {40}, once},
     "END"},
    {"LANDING_2", beautiful, "END"},
    {"LANDING_3", beautiful, "END"},
    {"LANDING_4",
     {"ski_jump_landing_excellent", 1.2F, [](float t) { return Telemark(t, 1); }, glad, once},
     "END"},
    {"LANDING_5", {"ski_jump_landing_miss", 1.2F, LyingInSnow, {0, 40}, once}, "END"},
    {"LAND_FAIL", {"ski_jump_land_fail", 2, LyingInSnow, low, once}},
    {"END", {"ski_jump_end", 3, [](float t) { return Standing(t); }, {50}}},
};
const Motion shaking[] = {
    {"ski_jump_jumping_shake1", 0.8F, [](float t) { return Flying(Wave(t), 0, 0.2F); }, {0, 40}},
    {"ski_jump_jumping_shake2", 0.6F, [](float t) { return Flying(Wave(t), 6, 0.5F); }, {0, 50}},
};
// One full roll per clip, 0 to 360, ends as it began and can repeat. The two go round in opposite
// directions.
const Motion circus[] = {
    {"ski_jump_jumping_circus1", 1.4F, [](float t) { return Flying(0, 360 * t, 0); }, glad},
    {"ski_jump_jumping_circus2", 1.4F, [](float t) { return Flying(0, -360 * t, 1); }, glad},
};
const Motion gags[] = {
    {"ski_jump_jumping_gag1", 1.2F, [](float t) { return Flying(0, 0, 0.5F + 0.5F * Wave(t, 2)); },
     glad},
    {"ski_jump_jumping_gag2", 1.2F, [](float t) { return Flying(Wave(t, 2), 14 * Wave(t), 1); },
     glad},
};

const Act shooting[] = {{"SHOOTING_IDLE", {"shooting_idle", 4, Aiming}}};

// Left, straight, right: Mixed puts them at -1, 0 and 1, so the order has to match the sign of the
// steering. The same holds for the clips of driving.
const Motion standingStill[] = {
    {"Vehicle_Idle_Left_Q", 3, [](float t) { return Driving(t * 0.3F, -1); }},
    {"Vehicle_Idle_Q", 3, [](float t) { return Driving(t * 0.3F, 0); }},
    {"Vehicle_Idle_Right_Q", 3, [](float t) { return Driving(t * 0.3F, 1); }},
};
const Motion driving[] = {
    {"Vehicle_Run_Left_Q", 1, [](float t) { return Driving(t, -1, 1); }, {50}},
    {"Vehicle_Run_Q", 1, [](float t) { return Driving(t, 0, 1); }, {50}},
    {"Vehicle_Run_Right_Q", 1, [](float t) { return Driving(t, 1, 1); }, {50}},
};
/// For vehicles with a bar in place of a wheel, whose settings name them.
const Motion onABar[] = {
    {"Vehicle_Bar_Left", 3, [](float t) { return Steering(t * 0.3F, -1, 0); }},
    {"Vehicle_Bar_Right", 3, [](float t) { return Steering(t * 0.3F, 1, 0); }},
    {"Vehicle_Bar_RunLeft", 1, [](float t) { return Steering(t, -1, 1); }, {50}},
    {"Vehicle_Bar_RunRight", 1, [](float t) { return Steering(t, 1, 1); }, {50}},
};
// Vehicle_Idle is made in VehicleLayer. The last four rows name no next state because that
// function gives them ways out that depend on parameters.
const Act riding[] = {
    {"Passenger", {"Vehicle_Passenger_Q", 5, RidingAlong, {50}}},
    {"Vehicle_Horn", {"Vehicle_Horn_Q", 0.6F, Honking, {60}, once}, "Vehicle_Idle"},
    {"Vehicle_Action", {"Vehicle_Action_Q", 2, WavingAtTheWheel, glad, once}, "Vehicle_Idle"},
    {"Vehicle_Jump", {"Vehicle_Jump_Q", 0.6F, Bounced, {60, 30}}},
    {"Vehicle_Fall", {"Vehicle_Fall_Q", 0.8F, Bounced, {0, 50, 60}}},
    {"Vehicle_Land", {"Vehicle_Land_Q", 0.4F, Bounced, {}, once}},
    {"Vehicle_Hit", {"q_die", 0.8F, Honking, {0, 40, 0, 100}}},
};

// --- As a graph ------------------------------------------------------------------------------------

std::string SaveClip(const Motion& motion) {
    // The graph gets the path without its ending. Names have to differ between all tables, since
    // clips of one name would share one file; LANDING_2 and LANDING_3 do so on purpose with the
    // same motion.
    std::string path = std::string("figures/") + motion.name;
    Save(path + ".clip", *Bake(motion));
    return path;
}

/// Under the condition, or when the state is over.
Json Leading(const char* to, const char* parameter = nullptr, const char* test = "",
             float value = 0) {
    Json transition;
    transition.Set("to", to).Set("duration", 0.2F);
    // Without a parameter the state is left when 0.95 of it has played. With one, the condition
    // decides and no exit time is written.
    if (!parameter) return std::move(transition.Set("exitTime", 0.95F));
    Json condition;
    condition.Set("parameter", parameter).Set("test", test).Set("value", value);
    return std::move(transition.Set("conditions", Json::List().Add(std::move(condition))));
}

// A state made by this alone has neither clip nor blends; GAME_IDLE is used in that form.
Json StateOf(const char* name, Json transitions = Json::List()) {
    Json state;
    state.Set("name", name).Set("transitions", std::move(transitions));
    return state;
}
// Besides describing the states, this bakes and saves the clip of each one, so a call for a table
// also writes its files.
Json StatesOf(std::span<const Act> acts) {
    Json states = Json::List();
    for (const Act& act : acts) {
        Json transitions = Json::List();
        if (*act.next) transitions.Add(Leading(act.next));
        Json state = StateOf(act.state, std::move(transitions));
        states.Add(std::move(state.Set("clip", SaveClip(act.motion))));
    }
    return states;
}
/// Mixes clips by a number, which goes from `least` to 1.
Json Mixed(const char* name, const char* parameter, float least, std::span<const Motion> motions,
           Json transitions = Json::List()) {
    Json blends = Json::List();
    for (size_t i = 0; i < motions.size(); ++i) {
        // Spreads the clips evenly, which takes at least two of them, as one would divide by zero.
        // Three clips from -1 land at -1, 0 and 1; two clips from 0 land at 0 and 1.
        float share = float(i) / float(motions.size() - 1);
        Json blend;
        blend.Set("clip", SaveClip(motions[i])).Set("at", least + (1 - least) * share);
        blends.Add(std::move(blend));
    }
    Json state = StateOf(name, std::move(transitions));
    state.Set("blends", std::move(blends)).Set("blendParameter", parameter);
    return state;
}

Json LayerOf(const char* name, Json states) {
    Json layer;
    // Weight 0 keeps the layer from showing until something raises it.
    layer.Set("name", name).Set("states", std::move(states)).Set("weight", 0);
    return layer;
}

// Puts the state without a clip and the blended match in front of the states from the table.
// BlendGame runs from 0, nearly down, to 1, nearly won.
Json DuelLayer() {
    // Without a motion of its own one stands there as always.
    Json states = Json::List();
    states.Add(StateOf("GAME_IDLE")).Add(Mixed("GAME_PLAY", "BlendGame", 0, wrestling));
    for (const Json& state : StatesOf(duel)) states.Add(state);
    return LayerOf("Game", std::move(states));
}

// The three blended jumps share the parameter BlendSkiJump, so its value picks the variant in
// whichever of them is playing.
Json SkiJumpLayer() {
    Json states = StatesOf(skiJump);
    states.Add(Mixed("JUMP_0", "BlendSkiJump", 0, shaking))
        .Add(Mixed("JUMP_2", "BlendSkiJump", 0, circus))
        .Add(Mixed("JUMP_3", "BlendSkiJump", 0, gags));
    return LayerOf("SkiJump", std::move(states));
}

Json VehicleLayer() {
    // Standing and running lead to each other by the same parameter, tested the opposite way, so
    // exactly one of the two conditions holds at a time.
    Json faster = Json::List().Add(Leading("Vehicle_Run", "VehicleAccelerator", "If"));
    Json slower = Json::List().Add(Leading("Vehicle_Idle", "VehicleAccelerator", "IfNot"));
    Json states = Json::List();
    states.Add(Mixed("Vehicle_Idle", "VehicleHandle", -1, standingStill, std::move(faster)))
        .Add(Mixed("Vehicle_Run", "VehicleHandle", -1, driving, std::move(slower)));
    // Used twice below: to enter a state from anywhere when JumpState equals its number, and to
    // find the states that must lead back. At 200 the fall starts; at 0, being less than 100, it
    // returns to Vehicle_Idle.
    const std::pair<const char*, float> jumps[] = {
        {"Vehicle_Jump", 100}, {"Vehicle_Fall", 200}, {"Vehicle_Land", 300}};
    Json fromAny = Json::List().Add(Leading("Vehicle_Hit", "Hited", "If"));
    for (const auto& [state, jump] : jumps)
        fromAny.Add(Leading(state, "JumpState", "Equals", jump));
    // Each state is a copy, so it can be changed here and then moved into the list. The horn and
    // the action keep the way back that their rows name.
    for (Json state : StatesOf(riding)) {
        // Back on its wheels, and sound again.
        for (const auto& [name, jump] : jumps) {
            if (state["name"].Text() != name) continue;
            state.Set("transitions",
                      Json::List().Add(Leading("Vehicle_Idle", "JumpState", "Less", 100)));
        }
        // Being hit lasts as long as Hited is set, unlike the horn, which ends with its clip.
        if (state["name"].Text() == "Vehicle_Hit") {
            state.Set("transitions", Json::List().Add(Leading("Vehicle_Idle", "Hited", "IfNot")));
        }
        states.Add(std::move(state));
    }
    Json layer = LayerOf("Vehicle", std::move(states));
    return std::move(layer.Set("fromAny", std::move(fromAny)));
}

}  // namespace

namespace steering {
// 0 is the top, 90 the left end and -90 the right. At 70 the point is about (-0.113, 0.479,
// 0.183).
Vector3 PointAt(float degrees) {
    const float turn = glm::radians(degrees);
    return middle + (Vector3(-1, 0, 0) * std::sin(turn) + up * std::cos(turn)) * radius;
}
// Runs along the rim towards smaller degrees: to the top on the left side, away from it on the
// right, where callers turn it around. Its length is 1, because `up` has length 1 and stands at a
// right angle to x; Grip depends on that.
Vector3 WayAt(float degrees) {
    const float turn = glm::radians(degrees);
    return Vector3(1, 0, 0) * std::cos(turn) + up * std::sin(turn);
}
}  // namespace steering

void AddActivityLayers(Json& layers) {
    // No state here plays these clips, so they have to be saved on their own.
    for (const Motion& motion : onABar) SaveClip(motion);
    layers.Add(DuelLayer())
        .Add(LayerOf("Fishing", StatesOf(fishing)))
        .Add(SkiJumpLayer())
        .Add(LayerOf("Shooting", StatesOf(shooting)))
        .Add(VehicleLayer());
}
