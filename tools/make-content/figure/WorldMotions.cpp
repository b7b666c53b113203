/*
 * Bakes the clips avatars move with and writes the motion graph that picks and mixes them. Pose
 * functions turn a time t within the clip into joint turns in degrees. The table in
 * SaveWorldMotions gives them a name and a length, and the graph's states refer to clips by the
 * same names, so a clip renamed in one place must be renamed in the other. The graph grows from
 * small Json helpers: conditions go into transitions, transitions into states, states into layers.
 * The base layer follows "State" and "JumpState"; further layers add manners, activities, the left
 * arm and hand, and the selfie.
 */
#include "tools/make-content/figure/WorldMotions.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Motions.h"
#include "tools/make-content/common/Pose.h"
#include "tools/make-content/common/Skeleton.h"
#include "tools/make-content/figure/ActivityMotions.h"

using engine::Json;
using engine::Vector3;

namespace {

// --- In the air ------------------------------------------------------------------------------------

/// Both arms up, for whoever leaves the ground.
void RaiseArms(Pose& pose, float up) {
    pose.Both("upperArm_L", "upperArm_R", {-26 * up, 0, -62 * up});
    pose.Both("lowerArm_L", "lowerArm_R", {-14 * up, 0, 8 * up});
}

/// Straight up from where one stands.
Pose Hopping(float t) {
    Pose pose = Standing(0);
    // With Wave between -1 and 1 this runs from 0.8 to 1. It scales the turns below together, so
    // the figure loosens and tightens as one: the left upper leg goes between -27.2 and -34
    // degrees.
    float air = 0.9F + 0.1F * Wave(t);
    RaiseArms(pose, air);
    pose.turns["upperLeg_L"] += Vector3(-34 * air, 0, 0);
    pose.turns["lowerLeg_L"] += Vector3(66 * air, 0, 0);
    pose.turns["upperReg_R"] += Vector3(-10 * air, 0, 0);
    pose.turns["lowerReg_R"] += Vector3(28 * air, 0, 0);
    pose.Both("foot_L", "foot_R", {30 * air, 0, 0});
    pose.turns["spine"] += Vector3(-5 * air, 0, 0);
    // It comes last because it works on the pose as it is at that moment. A turn changed after
    // this call would not be taken into account.
    LiftOffTheGround(pose);
    return pose;
}

/// From a run: one leg ahead, one behind, no farther apart than a skirt is wide.
Pose Leaping(float t) {
    Pose pose = Standing(0);
    float air = 0.9F + 0.1F * Wave(t);
    pose.turns["hips"] += Vector3(8 * air, 0, 0);
    pose.turns["upperLeg_L"] += Vector3(-44 * air, 0, 0);
    pose.turns["lowerLeg_L"] += Vector3(52 * air, 0, 0);
    pose.turns["upperReg_R"] += Vector3(14 * air, 0, 0);
    pose.turns["lowerReg_R"] += Vector3(64 * air, 0, 0);
    pose.Both("foot_L", "foot_R", {24 * air, 0, 0});
    pose.turns["upperArm_L"] += Vector3(42 * air, 0, -14 * air);
    pose.turns["upperArm_R"] += Vector3(-74 * air, 0, 12 * air);
    pose.turns["lowerArm_R"] += Vector3(-24 * air, 0, 0);
    pose.turns["head"] += Vector3(-6 * air, 0, 0);
    LiftOffTheGround(pose);
    return pose;
}

/// Arms at the sides, as straight as a rocket.
Pose Shooting(float t) {
    Pose pose = Standing(0);
    // Three shakes in a clip of half a second are six a second, so one degree to either side is
    // enough to look like a tremble.
    float shake = Wave(t, 3);
    pose.Both("upperArm_L", "upperArm_R", {12, 0, 8 + shake});
    pose.Both("lowerArm_L", "lowerArm_R", {12, 0, -4});
    pose.Both("foot_L", "foot_R", {52, 0, 0});
    pose.turns["spine"] += Vector3(-6, 0, shake);
    pose.turns["head"] = {-16, 0, 0};
    LiftOffTheGround(pose);
    return pose;
}

/// Below a parachute, with both hands on its lines.
Pose Hanging(float t) {
    Pose pose = Standing(0);
    float sway = Wave(t);
    pose.Both("upperArm_L", "upperArm_R", {-18, 0, -92});
    pose.Both("lowerArm_L", "lowerArm_R", {-10, 0, -38});
    pose.Fingers('L', 58);
    pose.Fingers('R', 58);
    // The roll runs a quarter of a cycle apart from the pitch, so the body circles below the lines
    // instead of swinging to and fro on one track.
    pose.turns["hips"] += Vector3(4 * sway, 0, 3 * Wave(t, 1, 0.25F));
    // The legs swing against each other around -16 degrees: at sway = 1 the left one is at -6 and
    // the right one at -26, apart from what Standing gives them.
    pose.turns["upperLeg_L"] += Vector3(-16 + 10 * sway, 0, 3);
    pose.turns["upperReg_R"] += Vector3(-16 - 10 * sway, 0, -3);
    pose.Both("lowerLeg_L", "lowerReg_R", {30, 0, 0});
    pose.Both("foot_L", "foot_R", {30, 0, 0});
    pose.turns["head"] = {8, 6 * sway, 0};
    LiftOffTheGround(pose);
    return pose;
}

// One number, deep, drives knees, spine and arms, so they rise together. At t = 0 the crouch is
// already 52 * 0.7 = 36.4 degrees, from 0.14 to 0.32 it is the full 52, and by 0.85 the figure
// stands again.
Pose Landing(float t) {
    Pose pose = Standing(0);
    // It comes out of the air: deep at once, then slowly up.
    float deep = Keyed(t, {{0, 0.7F}, {0.14F, 1}, {0.32F, 1}, {0.85F, 0}});
    Crouch(pose, 52 * deep);
    pose.turns["spine"] += Vector3(14 * deep, 0, 0);
    pose.Both("upperArm_L", "upperArm_R", {10 * deep, 0, -26 * deep});
    return pose;
}

// --- Backwards and aside ---------------------------------------------------------------------------

/// The same steps the other way round. Nobody leans ahead who goes backwards.
Pose Backwards(Pose pose, float lean) {
    // The hips carry the whole body, legs included. What is taken from their lean is given back to
    // the upper legs, so that the steps still meet the ground at the same angle.
    pose.turns["hips"].x -= lean;
    pose.Both("upperLeg_L", "upperReg_R", {lean, 0, 0});
    return pose;
}
// Time runs from 0.5 down to -0.5, so the gait must accept negative times and repeat after 1. The
// half cycle keeps it in phase with walking ahead: sin(2π(0.5 - t)) is sin(2πt). That matters
// where "Forward" mixes both clips.
Pose WalkingBack(float t) { return Backwards(WalkingFast(0.5F - t), 5); }
Pose RunningBack(float t) { return Backwards(RunningFast(0.5F - t), 14); }

/// The feet part and meet, twice: the same whichever side one goes to.
Pose Sidling(float t, float widest, float knees, float hop) {
    Pose pose = Standing(0);
    // From 0 with the feet together to 1 with them widest. The legs' angle then goes from 3 to 23
    // degrees for walking and from 3 to 30 for running, while the knees straighten by up to 40
    // percent.
    float apart = 0.5F + 0.5F * Wave(t, 2);
    float wide = 3 + widest * apart;
    Crouch(pose, knees * (1 - 0.4F * apart));
    constexpr float leg = 0.46F;
    // A slanted leg reaches less far down, so the hips sink by the difference or the feet would
    // hover. At 23 degrees that is 0.46 * (1 - 0.921), about 0.037; at 30 degrees about 0.062.
    pose.hips.y -= leg * (1 - std::cos(glm::radians(wide)));
    // In the air while they meet.
    pose.hips.y += hop * std::max(-Wave(t, 2, 0.12F), 0.0F);
    pose.Both("upperLeg_L", "upperReg_R", {0, 0, -wide});
    // The opposite of the upper legs' turn, which keeps the soles level however far the legs are
    // apart.
    pose.Both("foot_L", "foot_R", {0, 0, wide});
    pose.Both("upperArm_L", "upperArm_R", {-8, 0, -6 - 8 * apart});
    pose.Both("lowerArm_L", "lowerArm_R", {-24 - knees, 0, 6});
    return pose;
}
Pose WalkingAside(float t) { return Sidling(t, 20, 10, 0); }
Pose RunningAside(float t) { return Sidling(t, 27, 26, 0.03F); }

// --- Women and men ---------------------------------------------------------------------------------

/// At ease as well, but with square shoulders and the arms away from the body.
Pose StandingLikeAMan(float t) {
    Pose pose = AtEase(t);
    pose.Both("upperArm_L", "upperArm_R", {0, 0, -5});
    pose.Both("lowerArm_L", "lowerArm_R", {-3, 0, 4});
    pose.turns["chest"] += Vector3(-3, 0, 0);
    return pose;
}

/// What these add to each step: the hips sway, and the elbows are close to the body.
Pose SteppingLikeAWoman(float t) {
    float sway = Wave(t);
    // These are differences for an additive layer, hence no Standing to begin with. Spine and
    // chest undo the roll of the hips, -7 + 5 + 2 = 0, so the shoulders stay level. Both upper
    // legs take +7 with the same sign, since they cancel one common roll.
    Pose pose{.turns = {{"hips", {0, 0, -7 * sway}},
                        {"spine", {0, 0, 5 * sway}},
                        {"chest", {0, 0, 2 * sway}},
                        {"upperLeg_L", {0, 0, 7 * sway}},
                        {"upperReg_R", {0, 0, 7 * sway}}}};
    pose.Both("upperArm_L", "upperArm_R", {0, 0, 5});
    pose.Both("lowerArm_L", "lowerArm_R", {0, 0, -12});
    return pose;
}
/// The shoulders sway, the arms are wide, the feet apart.
Pose SteppingLikeAMan(float t) {
    float sway = Wave(t);
    constexpr float wide = 4;
    // Hips and spine are listed although they do not turn. So this pose names each bone that the
    // woman's names, and the two can be mixed bone by bone.
    Pose pose{.turns = {{"hips", {}}, {"spine", {}}, {"chest", {-2, 0, 4 * sway}}}};
    pose.Both("upperLeg_L", "upperReg_R", {0, 0, -wide});
    pose.Both("foot_L", "foot_R", {0, 0, wide});
    pose.Both("upperArm_L", "upperArm_R", {0, 0, -10});
    pose.Both("lowerArm_L", "lowerArm_R", {0, 0, 8});
    return pose;
}

// --- In the water ----------------------------------------------------------------------------------

/// Upright, with hands and feet that keep it there.
Pose Floating(float t) {
    Pose pose = Standing(0);
    float beat = Wave(t, 2);
    // So high that the toes, which point down, stay above the ground of shallow water.
    pose.hips.y += 0.035F + 0.012F * Wave(t);
    // Assigned, not added, so nothing of the standing arms remains. Left and right have opposite
    // signs about y and z, which makes the hands sweep as mirror images.
    pose.turns["upperArm_L"] = {-16, 22 * beat, 16};
    pose.turns["upperArm_R"] = {-16, -22 * beat, -16};
    pose.Both("lowerArm_L", "lowerArm_R", {-40, 0, 0});
    // The legs tread in turn: at beat = 1 the left one gets -6 degrees and the right one -38, at
    // beat = -1 the other way round.
    pose.turns["upperLeg_L"] += Vector3(-22 + 16 * beat, 0, 6);
    pose.turns["upperReg_R"] += Vector3(-22 - 16 * beat, 0, -6);
    pose.Both("lowerLeg_L", "lowerReg_R", {40, 0, 0});
    pose.Both("foot_L", "foot_R", {28, 0, 0});
    pose.turns["head"] = {-8, 0, 3 * Wave(t)};
    return pose;
}

/// Flat on the water: the arms reach ahead in turn, the legs kick.
Pose Swimming(float t) {
    Pose pose = Standing(0);
    pose.hips = {0, 0.02F * Wave(t, 2), 0};
    pose.turns["hips"] = {68, 0, 10 * Wave(t)};
    pose.turns["spine"] = {0, 0, 0};
    // Neck and head bend back against the hips' 68 degrees: 68 - 22 - 36 leaves 10, so the swimmer
    // looks ahead and not down at the ground.
    pose.turns["neck"] = {-22, 0, 0};
    pose.turns["head"] = {-36, 0, 0};
    for (char side : {'L', 'R'}) {
        float sign = side == 'L' ? 1 : -1;
        // Half a cycle lies between the two sides, so one arm reaches ahead while the other pulls.
        // The upper arm swings between -156 and 16 degrees. The legs do the same at three times
        // the pace.
        float stroke = Wave(t, 1, side == 'L' ? 0 : 0.5F);
        float kick = Wave(t, 3, side == 'L' ? 0 : 0.5F);
        // The leg bones' names differ by side in more than the last letter, so this part is chosen
        // as a whole. It must give the names the other poses use, "upperLeg_L" and "upperReg_R".
        std::string legs = side == 'L' ? "Leg_L" : "Reg_R";
        pose.turns[std::string("upperArm_") + side] = {-70 - 86 * stroke, 0, sign * 30};
        pose.turns[std::string("lowerArm_") + side] = {-26 + 18 * stroke, 0, 0};
        pose.turns["upper" + legs] = {-4 + 14 * kick, 0, 0};
        pose.turns["lower" + legs] = {14 - 10 * kick, 0, 0};
        pose.turns[std::string("foot_") + side] = {50, 0, 0};
    }
    return pose;
}

// --- What only an arm or a hand does ---------------------------------------------------------------

/// Holds something up before the chest.
Pose Holding(float t) {
    // The same base and length as "hold_not", which is plain Standing. The layer "LeftArm" mixes
    // the two, so only the arm differs between its ends.
    Pose pose = Standing(t);
    pose.turns["upperArm_L"] = {-20, 0, 20};
    pose.turns["lowerArm_L"] = {-88, 0, 30};
    return pose;
}
Pose Fist(float) {
    Pose pose;
    pose.Fingers('L', 66);
    pose.turns["thumbPro_L"] = {0, 24, 18};
    return pose;
}
Pose OpenHand(float) {
    Pose pose;
    pose.Fingers('L', 10);
    // A zero turn is still an entry. It gives the thumb a place to return to when the grip mixes
    // from the fist back to the open hand.
    pose.turns["thumbPro_L"] = {};
    return pose;
}
// The end of the twist at which nothing is added: the layer is additive and this turn is zero.
// Halfway to TwistedHand the hand is turned by about -40 degrees.
Pose StraightHand(float) { return {.turns = {{"hand_L", Vector3()}}}; }
Pose TwistedHand(float) { return {.turns = {{"hand_L", {0, -80, 0}}}}; }

/// The camera in the outstretched hand.
Pose TakingSelfie(float t) {
    Pose pose = Standing(t);
    pose.turns["upperArm_R"] = {0, -78, 10 + Wave(t)};
    pose.turns["lowerArm_R"] = {0, -8, 0};
    pose.Fingers('R', 54);
    return pose;
}

Pose Hit(float t) {
    Pose pose = Standing(0);
    float shake = Wave(t, 3);
    Crouch(pose, 14);
    pose.turns["hips"] += Vector3(-6, 8 * shake, 0);
    pose.turns["spine"] += Vector3(18, 0, 6 * shake);
    // The head turns against the hips, -10 to their 8, so it shakes while the body is thrown about
    // below it.
    pose.turns["head"] = {14, -10 * shake, 0};
    pose.Both("upperArm_L", "upperArm_R", {-60, 0, -10});
    pose.Both("lowerArm_L", "lowerArm_R", {-80, 0, 20});
    return pose;
}

// --- The graph -------------------------------------------------------------------------------------

Json Condition(const char* parameter, const char* test, float value = 0) {
    Json condition;
    condition.Set("parameter", parameter).Set("test", test).Set("value", value);
    return condition;
}
Json Transition(const char* to, Json conditions, float duration = 0.2F) {
    Json transition;
    transition.Set("to", to).Set("conditions", std::move(conditions)).Set("duration", duration);
    return transition;
}

/// A character's states by their numbers "State" and "JumpState"; in the air both count.
struct Way {
    const char* name;
    const char* clip;
    // The value "State" must have, or inAir if more than one will do.
    int state;
    // The value "JumpState" must have as well; 0 means that it is not asked.
    int jump = 0;
};
constexpr int inAir = -1;
// Manners takes WALK and RUN from here by their places 1 and 2, so new entries belong behind them.
// The names also serve as keys into the mixes; a way found there uses its mix and not the clip
// given here.
constexpr Way ways[] = {{"IDLE", "idle", 0},
                        {"WALK", "stride", 1},
                        {"RUN", "sprint", 2},
                        {"JUMP_IDLE", "hop", 3, 100},
                        {"JUMP_MOVE", "leap", 4, 100},
                        {"ROCKET_JUMP", "rocket", inAir, 101},
                        {"SUPER_JUMP", "rocket", inAir, 102},
                        {"FALL", "fall", inAir, 200},
                        {"PARACHUTE", "parachute", inAir, 201},
                        {"LAND", "land", inAir, 300}};

/// A state that mixes clips, each in full where the parameter has its value.
struct Mix {
    const char* parameter;
    std::vector<std::pair<const char*, float>> clips;
};
/// Of the ways above. "Forward" is -90 ahead, 90 backwards; "BlendIsMale" is -1 for women, 1 for men.
const std::map<std::string_view, Mix> mixes = {
    {"IDLE", {"BlendIsMale", {{"idle", -1}, {"idle_man", 1}}}},
    {"WALK", {"Forward", {{"stride", -90}, {"stride_aside", 0}, {"stride_back", 90}}}},
    {"RUN", {"Forward", {{"sprint", -90}, {"sprint_aside", 0}, {"sprint_back", 90}}}}};

// The transition into a way, the same from wherever one comes. For whole numbers "greater than 2
// and less than 5" is 3 or 4, the two jumping states. ROCKET_JUMP is thus reached with State 3 or
// 4 and JumpState 101, IDLE with State 0 alone.
Json Leading(const Way& way) {
    Json conditions = Json::List();
    if (way.state == inAir) {
        conditions.Add(Condition("State", "Greater", 2)).Add(Condition("State", "Less", 5));
    } else {
        conditions.Add(Condition("State", "Equals", float(way.state)));
    }
    if (way.jump > 0) conditions.Add(Condition("JumpState", "Equals", float(way.jump)));
    return Transition(way.name, std::move(conditions));
}

Json State(const char* name, const std::string& clip, Json transitions = Json::List()) {
    Json state;
    state.Set("name", name);
    // An empty name leaves "clip" out altogether. States that do nothing rely on this, and so do
    // states that get "blends" instead.
    if (!clip.empty()) state.Set("clip", "figures/" + clip);
    state.Set("transitions", std::move(transitions));
    return state;
}

Json State(const char* name, const Mix& mix, Json transitions = Json::List()) {
    Json blends = Json::List();
    for (auto [clip, at] : mix.clips) {
        Json blend;
        blend.Set("clip", std::string("figures/") + clip).Set("at", at);
        blends.Add(std::move(blend));
    }
    Json state = State(name, "", std::move(transitions));
    state.Set("blends", std::move(blends)).Set("blendParameter", mix.parameter);
    return state;
}

Json Moving() {
    Json states = Json::List();
    for (const Way& way : ways) {
        Json transitions = Json::List();
        // Added before the transitions to the other ways, and with half the usual duration, so
        // that a hit shows quickly.
        transitions.Add(Transition("HIT", Json::List().Add(Condition("Hited", "If")), 0.1F));
        for (const Way& other : ways) {
            // Each way leads directly to the nine others, so no change of the numbers has to pass
            // through a state in between. A way never leads to itself, or it would start over
            // while its own condition holds.
            if (&other != &way) transitions.Add(Leading(other));
        }
        auto mix = mixes.find(way.name);
        states.Add(mix == mixes.end() ? State(way.name, way.clip, std::move(transitions))
                                      : State(way.name, mix->second, std::move(transitions)));
    }
    states.Add(
        State("HIT", "hit",
              Json::List().Add(Transition("IDLE", Json::List().Add(Condition("Hited", "IfNot"))))));
    // Each has a clip of its own, which a gesture replaces.
    for (const char* gesture : {"ACTION1", "ACTION2"}) {
        // A gesture is left for whatever moves, but not for IDLE by its number: State is 0 while
        // one stands and gestures, so that transition would end the gesture at once. IDLE is
        // reached only at the end of the clip and without "Repeat".
        Json transitions = Json::List();
        for (const Way& way : ways) {
            if (way.state != 0) transitions.Add(Leading(way));
        }
        Json over = Transition("IDLE", Json::List().Add(Condition("Repeat", "IfNot")));
        transitions.Add(std::move(over.Set("exitTime", 0.97F)));
        // The clip is the state's name in small letters: "ACTION1" plays "figures/action1", which
        // the table in SaveWorldMotions bakes.
        std::string clip = gesture;
        std::ranges::transform(clip, clip.begin(), [](char c) { return char(std::tolower(c)); });
        states.Add(State(gesture, clip, std::move(transitions)));
    }
    return states;
}

Json Layer(const char* name, Json states, float weight = 1, const char* bone = nullptr) {
    Json layer;
    layer.Set("name", name).Set("states", std::move(states)).Set("weight", weight);
    // Without a bone the layer has no "only" and is for the whole figure. The bone is stored as
    // its path, not as the name used in the poses.
    if (bone) layer.Set("only", Json::List().Add(PathOf(BoneNumber(bone))));
    return layer;
}

/// One state that mixes two clips by a number from 0 to 1.
Json Mixing(const char* name, const char* parameter, const char* none, const char* full) {
    return Json::List().Add(State(name, Mix{parameter, {{none, 0}, {full, 1}}}));
}

/// In step with the states of the same names.
Json Manners() {
    Json states = Json::List();
    auto leading = [](std::initializer_list<const Way*> others) {
        Json transitions = Json::List();
        for (const Way* way : others) transitions.Add(Leading(*way));
        return transitions;
    };
    const Way& walk = ways[1];
    const Way& run = ways[2];
    Json walking = leading({&run});
    Json running = leading({&walk});
    for (Json* each : {&walking, &running}) {
        // Two transitions because either test is enough, while the conditions within one
        // transition must hold together. State 0 leaves by the first, State 3 or 4 by the second.
        each->Add(Transition("", Json::List().Add(Condition("State", "Less", 1))));
        each->Add(Transition("", Json::List().Add(Condition("State", "Greater", 2))));
    }
    // These clips last as long as the steps they are added to, 0.74 for the stride and 0.42 for
    // the sprint. With another length the sway would drift away from the feet.
    const Mix stride{"BlendIsMale", {{"stride_woman", -1}, {"stride_man", 1}}};
    const Mix sprint{"BlendIsMale", {{"sprint_woman", -1}, {"sprint_man", 1}}};
    return states.Add(State("", "", leading({&walk, &run})))
        .Add(State(walk.name, stride, std::move(walking)))
        .Add(State(run.name, sprint, std::move(running)));
}

}  // namespace

void SaveWorldMotions() {
    // Length and speed belong together: at 1.2 metres a second one cycle of "stride" covers 1.2 *
    // 0.74 = 0.89 metres, one of "sprint" 3.45 * 0.42 = 1.45. Whoever changes a length changes the
    // speed at which the feet do not slide.
    static const Motion motions[] = {
        // At 1.2 and 3.45 metres a second.
        {"stride", 0.74F, WalkingFast},
        {"sprint", 0.42F, RunningFast},
        {"stride_back", 0.74F, WalkingBack},
        {"sprint_back", 0.42F, RunningBack},
        {"stride_aside", 0.74F, WalkingAside},
        {"sprint_aside", 0.60F, RunningAside},
        {"idle_man", 5, StandingLikeAMan},
        {"stride_woman", 0.74F, SteppingLikeAWoman},
        {"sprint_woman", 0.42F, SteppingLikeAWoman},
        {"stride_man", 0.74F, SteppingLikeAMan},
        {"sprint_man", 0.42F, SteppingLikeAMan},
        {"hop", 1, Hopping, {60, 30}},
        {"leap", 1, Leaping, {60, 30}},
        {"rocket", 0.5F, Shooting, {80, 40, 60}},
        {"parachute", 2.4F, Hanging, {70}},
        // As long as nobody can move on.
        {"land", 1, Landing, {40}, false},
        {"float", 2, Floating, {50}},
        {"swim", 1.3F, Swimming, {30, 20}},
        {"hold_not", 5, Standing},
        {"hold", 5, Holding},
        {"hand_open", 1, OpenHand},
        {"hand_fist", 1, Fist},
        {"hand_straight", 1, StraightHand},
        {"hand_twisted", 1, TwistedHand},
        {"selfie", 5, TakingSelfie, {80}},
        {"hit", 0.8F, Hit, {0, 40, 0, 100}},
        {"action1", 5, Standing},
        {"action2", 5, Standing},
    };
    for (const Motion& motion : motions)
        Save(std::string("figures/") + motion.name + ".clip", *Bake(motion));

    Json parameters = Json::List();
    for (const char* name : {"State", "JumpState", "Repeat", "Hited", "LandingRequired",
                             "BlendRightHand", "LeftArmRaised", "LeftHandGrip", "LeftHandTwisted",
                             "BlendGame", "BlendSkiJump", "VehicleHandle", "VehicleAccelerator"}) {
        Json parameter;
        parameters.Add(std::move(parameter.Set("name", name)));
    }
    // These two need a value from the start because 0 is not neutral for them: "Forward" 0 is a
    // step aside, and "BlendIsMale" 0 is halfway between the two manners.
    for (auto [name, value] : {std::pair("Forward", -90), {"BlendIsMale", -1}}) {
        Json parameter;
        parameters.Add(std::move(parameter.Set("name", name).Set("value", value)));
    }
    // The arm is free in the unnamed state. "BlendRightHand" at 1 leads into SELFIE and at 0 back
    // out; a value in between meets both tests, so it should be switched and not faded.
    Json selfie = Json::List();
    selfie.Add(State("", "",
                     Json::List().Add(Transition(
                         "SELFIE", Json::List().Add(Condition("BlendRightHand", "Greater"))))));
    selfie.Add(State("SELFIE", "selfie",
                     Json::List().Add(Transition(
                         "", Json::List().Add(Condition("BlendRightHand", "Less", 1))))));
    Json layers = Json::List();
    layers.Add(Layer("Base", Moving()));
    // The face stays as it is.
    layers.Add(std::move(Layer("Manner", Manners(), 1, "hips").Set("additive", true)));
    AddActivityLayers(layers);
    // Arm and grip begin with weight 0 and do not show until it is raised. The twist below can
    // have its full weight from the start, since its clip for 0 adds nothing.
    layers.Add(
        Layer("LeftArm", Mixing("HOLD", "LeftArmRaised", "hold_not", "hold"), 0, "upperArm_L"));
    layers.Add(
        Layer("LeftHand", Mixing("GRIP", "LeftHandGrip", "hand_open", "hand_fist"), 0, "hand_L"));
    layers.Add(std::move(Layer("LeftTwist",
                               Mixing("TWIST", "LeftHandTwisted", "hand_straight", "hand_twisted"),
                               1, "hand_L")
                             .Set("additive", true)));
    layers.Add(Layer("RightArm", std::move(selfie), 1, "upperArm_R"));
    Json graph;
    graph.Set("type", "engine.MotionGraph")
        .Set("parameters", std::move(parameters))
        .Set("layers", std::move(layers));
    Write("figures/WorldMotions.data", graph.Write());
}
