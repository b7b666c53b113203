/*
 * Computes the figure's movements as poses for a moment `t`, where 0 to 1 is one round, and has
 * them baked into clips. Walking and Running read a table of strides for both legs and derive the
 * height of the hips from it; the others start from a common stance or an empty pose and add turns
 * to it. Motions lists the functions with their names and durations and passes them to Bake. Turn
 * fills a clip by hand, without poses.
 */
#include "tools/make-content/common/Motions.h"

#include <cmath>
#include <numbers>
#include <span>

#include "tools/make-content/common/Pose.h"
#include "tools/make-content/common/Skeleton.h"

using engine::Clip;
using engine::Vector3;

namespace {

/// One leg's step, from the moment its heel lands: degrees.
struct Stride {
    // Share of the round, from 0 to 1.
    float at;
    // Above 0 the thigh points forward.
    float thigh;
    // The bend of the knee; 0 is a straight leg.
    float knee;
    /// The sole's own slope; above 0 the toes point down.
    float sole;
};
// Rows must rise in time from 0 to 1, as StrideAt searches them without a check for the end. The
// last row repeats the first, or the leg would jump when the round starts again.
constexpr Stride strides[] = {{0, 24, 5, -16},     {0.10F, 21, 15, 0},   {0.26F, 5, 10, 0},
                              {0.42F, -12, 8, 2},  {0.54F, -18, 22, 30}, {0.62F, -10, 44, 48},
                              {0.74F, 12, 58, 26}, {0.87F, 26, 30, -6},  {1, 24, 5, -16}};

// Keeps the same rules as the walking table. The knee bends up to 104 degrees here while the leg
// comes forward, against 58 in a walk.
constexpr Stride runningStrides[] = {
    {0, 34, 22, -8},      {0.10F, 24, 38, 0},   {0.24F, -4, 24, 6},
    {0.38F, -26, 18, 38}, {0.48F, -22, 58, 62}, {0.64F, 14, 104, 50},
    {0.80F, 48, 84, 10},  {0.92F, 44, 40, -6},  {1, 34, 22, -8}};

// Finds the two rows around the moment and blends them. With the walking table, 1.18 becomes 0.18,
// halfway between the rows at 0.10 and 0.26, which gives a thigh of 13, a knee of 12.5 and a sole
// of 0.
Stride StrideAt(std::span<const Stride> rows, float t) {
    // Wraps into the round, so callers may add half a round for the other leg. The result stays
    // below 1, where the search needs it.
    t -= std::floor(t);
    size_t i = 0;
    while (rows[i + 1].at < t) ++i;
    const Stride& a = rows[i];
    const Stride& b = rows[i + 1];
    float share = (t - a.at) / (b.at - a.at);
    // Eases in and out at each row, so the joints don't change speed abruptly there.
    share = share * share * (3 - 2 * share);
    auto mix = [share](float from, float to) { return from + (to - from) * share; };
    return {t, mix(a.thigh, b.thigh), mix(a.knee, b.knee), mix(a.sole, b.sole)};
}

// Widens only the swing of the thigh. It has to happen before Reach, so that the height of the
// hips fits the longer step.
Stride Longer(Stride stride, float length) {
    stride.thigh *= length;
    return stride;
}

/// How far the lowest part of a leg's foot lies below the hip.
float Reach(const Stride& stride) {
    // Adds up the heights of the thigh, the lower leg and the foot. A straight leg on a flat sole
    // gives 0.208 + 0.224 + 0.058 = 0.490.
    constexpr float degree = std::numbers::pi_v<float> / 180;
    float slope = std::sin(stride.sole * degree);
    // The last term picks the lower end of the sole: with the toes 30 degrees down it adds 0.0375,
    // and with the toes up the shorter heel side counts.
    return 0.208F * std::cos(stride.thigh * degree) +
           0.224F * std::cos((stride.knee - stride.thigh) * degree) +
           0.058F * std::cos(stride.sole * degree) + std::max(slope * 0.075F, slope * -0.030F);
}

// The hips hang above whichever leg reaches lower, measured against the 0.490 of a straight leg.
// At the start of a normal step both legs reach about 0.466, so the hips sink by 0.024.
Pose Walking(float t, float length) {
    Pose pose;
    const Stride left = Longer(StrideAt(strides, t), length);
    // Half a round apart: the right heel lands when `t` is 0.5.
    const Stride right = Longer(StrideAt(strides, t + 0.5F), length);
    // The foot that carries stays on the ground.
    pose.hips = {0.006F * Wave(t, 1, 0.02F), std::max(Reach(left), Reach(right)) - 0.490F, 0};
    // Turns add up along the body. Sideways, 6 - 4 - 7 leaves the chest at -5 against the hips,
    // and the head's 4 brings it back to -1, so the face stays nearly to the front.
    pose.turns["hips"] = {2, 6 * Wave(t, 1, 0.25F), 2.0F * Wave(t)};
    pose.turns["spine"] = {1, -4 * Wave(t, 1, 0.25F), -1.5F * Wave(t)};
    pose.turns["chest"] = {0, -7 * Wave(t, 1, 0.25F), -1.0F * Wave(t)};
    pose.turns["head"] = {-2 + 1.0F * Wave(t, 2), 4 * Wave(t, 1, 0.25F), 0};
    for (char side : {'L', 'R'}) {
        const Stride& stride = side == 'L' ? left : right;
        // The right leg's bones are spelled "Reg" throughout; a key spelled otherwise would be a
        // different entry.
        std::string legs = side == 'L' ? "Leg_L" : "Reg_R";
        // The 2 takes back the forward lean of the hips, so the thigh keeps the angle that Reach
        // counted with.
        pose.turns["upper" + legs] = {-stride.thigh - 2, 0, 0};
        pose.turns["lower" + legs] = {stride.knee, 0, 0};
        // Undoes the thigh and the knee, so that the sole ends at its slope from the table: at the
        // landing, -16 + 24 - 5 gives 3, and -24 + 5 + 3 is -16 again.
        pose.turns[std::string("foot_") + side] = {stride.sole + stride.thigh - stride.knee, 0, 0};
        // Arms swing against the legs.
        float forward = Wave(t, 1, side == 'L' ? 0.75F : 0.25F);
        // Mirrors the turns about z for the right side; turns about x are alike on both sides.
        float sign = side == 'L' ? 1 : -1;
        pose.turns[std::string("upperArm_") + side] = {-4 - 22 * forward, 0, sign * 24};
        pose.turns[std::string("lowerArm_") + side] = {-20 - 12 * forward, 0, sign * 5};
        pose.Fingers(side, 14);
    }
    return pose;
}

Pose Waving(float t) {
    // Only the right arm and hand are set anew; elsewhere the sway of the easy stance stays, and
    // small turns are added to it.
    Pose pose = AtEase(t);
    pose.turns["upperArm_R"] = {-12, 0, 74 + 3 * Wave(t, 2)};
    pose.turns["lowerArm_R"] = {-8, 0, 62 + 17 * Wave(t, 3)};
    // The palm shows to the front; the forearm turns with it.
    Vector3 along = glm::normalize(Joint("hand_R") - Joint("lowerArm_R"));
    // Turns about the forearm's own direction, from the elbow to the hand. The twist is shared
    // between a bone in the forearm and the hand, so the skin needn't take it all at the wrist.
    auto twist = [along](float degrees) { return engine::AngleAxis(degrees, along); };
    pose.turns["lowerArmTwist_R"] = engine::ToAngles(twist(-40));
    // The product twists the hand first and then swings it; its swing is shifted a little against
    // that of the forearm.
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

Pose Running(float t, float length) {
    Pose pose;
    const Stride left = Longer(StrideAt(runningStrides, t), length);
    // The hips follow the longer reach as in a walk, then rise by up to 0.020 above it. The lift
    // is cut off at 0, so that it can't push the feet into the ground.
    const Stride right = Longer(StrideAt(runningStrides, t + 0.5F), length);
    // Both feet leave the ground twice in a round.
    pose.hips = {
        0,
        std::max(Reach(left), Reach(right)) - 0.492F + 0.020F * std::max(-Wave(t, 2, 0.10F), 0.0F),
        0};
    // The same balance as in a walk: 9 - 7 - 11 + 8 leaves the head at -1 sideways. Forward, the
    // trunk leans 16 degrees and the head takes 13 of them back.
    pose.turns["hips"] = {10, 9 * Wave(t, 1, 0.25F), 1.5F * Wave(t)};
    pose.turns["spine"] = {3, -7 * Wave(t, 1, 0.25F), 0};
    pose.turns["chest"] = {3, -11 * Wave(t, 1, 0.25F), 0};
    pose.turns["head"] = {-13 + 1.5F * Wave(t, 2), 8 * Wave(t, 1, 0.25F), 0};
    for (char side : {'L', 'R'}) {
        const Stride& stride = side == 'L' ? left : right;
        std::string legs = side == 'L' ? "Leg_L" : "Reg_R";
        // Makes up for the 10 degrees that the hips lean forward.
        pose.turns["upper" + legs] = {-stride.thigh - 10, 0, 0};
        pose.turns["lower" + legs] = {stride.knee, 0, 0};
        pose.turns[std::string("foot_") + side] = {stride.sole + stride.thigh - stride.knee, 0, 0};
        float forward = Wave(t, 1, side == 'L' ? 0.75F : 0.25F);
        float sign = side == 'L' ? 1 : -1;
        pose.turns[std::string("upperArm_") + side] = {4 - 40 * forward, 0, sign * 20};
        pose.turns[std::string("lowerArm_") + side] = {-78 - 14 * forward, 0, sign * 12};
        pose.Fingers(side, 48);
    }
    return pose;
}

// Crouches until 0.20, is highest at 0.50, gives way again at the landing around 0.78 and stands
// at 1. The curves for the knees, height, arms and spine are tuned to the same moments, so shift
// them together.
Pose Jumping(float t) {
    Pose pose = Standing(0);
    Crouch(
        pose,
        Keyed(t, {{0, 0}, {0.20F, 36}, {0.32F, 0}, {0.50F, 14}, {0.66F, 4}, {0.78F, 34}, {1, 0}}));
    // Added to the height that the crouch has left, not put in its place.
    pose.hips.y += Keyed(t, {{0.28F, 0}, {0.50F, 0.175F}, {0.70F, 0}});
    // Below 0 the arms swing back to gather pace, and the cut at 0 keeps them from spreading
    // meanwhile: -0.3 gives 7.2 degrees about x and 0 about z, while 1 gives -24 and -78.
    float up = Keyed(t, {{0, 0}, {0.20F, -0.3F}, {0.38F, 1}, {0.58F, 0.8F}, {0.78F, 0.1F}, {1, 0}});
    pose.Both("upperArm_L", "upperArm_R", {-24 * up, 0, -78 * std::max(up, 0.0F)});
    pose.Both("lowerArm_L", "lowerArm_R", {-24 * up, 0, 0});
    // Back to 0 at 0.68, just before the hips are down at 0.70, so the figure lands on both legs.
    float air = Keyed(t, {{0.30F, 0}, {0.48F, 1}, {0.68F, 0}});
    // One leg is drawn up in the air, toes point down.
    pose.turns["lowerLeg_L"] += Vector3(52 * air, 0, 0);
    pose.Both("foot_L", "foot_R", {34 * air, 0, 0});
    pose.turns["spine"] += Vector3(
        Keyed(t, {{0, 0}, {0.20F, 16}, {0.36F, -6}, {0.60F, -2}, {0.78F, 14}, {1, 0}}), 0, 0);
    return pose;
}

Pose Falling(float t) {
    Pose pose;
    pose.turns["hips"] = {6, 0, 2 * Wave(t)};
    pose.turns["spine"] = {4, 0, 0};
    pose.turns["chest"] = {4, 3 * Wave(t), 0};
    pose.turns["head"] = {10, 0, 0};
    for (char side : {'L', 'R'}) {
        float sign = side == 'L' ? 1 : -1;
        // The right side is shifted by about a third of a round, so the limbs don't beat in step.
        float beat = Wave(t, 1, side == 'L' ? 0 : 0.35F);
        std::string legs = side == 'L' ? "Leg_L" : "Reg_R";
        pose.turns[std::string("upperArm_") + side] = {-10 + 14 * beat, 0,
                                                       sign * (-72 + 12 * beat)};
        pose.turns[std::string("lowerArm_") + side] = {-22 - 10 * beat, 0, sign * -14};
        // A beat of 1 stretches the leg, to -8 at the thigh and 28 at the knee; a beat of -1 draws
        // it up, to -40 and 68.
        pose.turns["upper" + legs] = {-24 + 16 * beat, 0, sign * -7};
        pose.turns["lower" + legs] = {48 - 20 * beat, 0, 0};
        pose.turns[std::string("foot_") + side] = {26, 0, 0};
        pose.Fingers(side, -4);
    }
    LiftOffTheGround(pose);
    return pose;
}

Pose Dancing(float t) {
    Pose pose;
    // Four beats a round: the weight goes from side to side, the knees give on each beat.
    float side = Wave(t, 2);
    // Runs from 0 to 1 and back four times a round; the first peak is at 0.125. The crouch goes
    // between 10 and 19 with it.
    float beat = 0.5F - 0.5F * std::cos(t * 8 * std::numbers::pi_v<float>);
    Crouch(pose, 10 + 9 * beat);
    pose.hips.x = 0.022F * side;
    pose.turns["hips"] = {2, 12 * Wave(t, 1), 7 * side};
    pose.turns["spine"] = {-2, -5 * Wave(t, 1), -6 * side};
    pose.turns["chest"] = {-3, -8 * Wave(t, 1), -5 * side};
    pose.turns["head"] = {2 + 4 * beat, 5 * Wave(t, 1), 7 * side};
    // Takes back the roll of the hips, so the legs stay upright, and sets them 5 degrees apart;
    // the turns of the feet below undo those 5, which keeps the soles level.
    pose.turns["upperLeg_L"] += Vector3(0, 0, -7 * side - 5);
    pose.turns["upperReg_R"] += Vector3(0, 0, -7 * side + 5);
    pose.turns["foot_L"] += Vector3(0, 0, 5);
    pose.turns["foot_R"] += Vector3(0, 0, -5);
    // One arm goes up while the other one swings low; in the second half they change.
    float left = 0.5F + 0.5F * Wave(t, 1);
    float right = 1 - left;
    // At 1 the arm is up at -106 degrees, at 0 it hangs at 16. Both shares add up to 1, so the
    // arms trade places smoothly.
    pose.turns["upperArm_L"] = {-24, 0, 16 - 122 * left};
    pose.turns["upperArm_R"] = {-24, 0, -16 + 122 * right};
    pose.turns["lowerArm_L"] = {-62 + 30 * left, 0, -26 * left + 10 * side};
    pose.turns["lowerArm_R"] = {-62 + 30 * right, 0, 26 * right + 10 * side};
    pose.Fingers('L', 20);
    pose.Fingers('R', 20);
    return pose;
}

Pose Cheering(float t) {
    Pose pose = Standing(0);
    // The absolute value makes two hops out of one wave. At 0 the knees are bent most, and they
    // stretch as the hips rise.
    float hop = std::abs(Wave(t, 1));
    Crouch(pose, 18 * (1 - hop));
    pose.hips.y += 0.050F * hop;
    pose.Both("foot_L", "foot_R", {26 * hop, 0, 0});
    float shake = Wave(t, 4);
    // Wide enough for the brim of a hat.
    pose.turns["upperArm_L"] = {-14, 0, -92 - 6 * hop + 4 * shake};
    // The hop has opposite signs on the two arms and spreads them; the shake has the same sign, so
    // both sway to one side together.
    pose.turns["upperArm_R"] = {-14, 0, 92 + 6 * hop + 4 * shake};
    pose.turns["lowerArm_L"] = {-20, 0, -4};
    pose.turns["lowerArm_R"] = {-20, 0, 4};
    pose.turns["spine"] = {-5, 0, 0};
    pose.turns["head"] = {-8 * hop, 0, 4 * Wave(t)};
    pose.Both("hand_L", "hand_R", {0, 0, -8});
    pose.Fingers('L', -6);
    pose.Fingers('R', -6);
    return pose;
}

Pose Bowing(float t) {
    Pose pose = Standing(0);
    // Down by 0.36, held until 0.62 and up again by 0.95. All turns of the bow scale with this one
    // share.
    float deep = Keyed(t, {{0.05F, 0}, {0.36F, 1}, {0.62F, 1}, {0.95F, 0}});
    pose.turns["hips"] += Vector3(22 * deep, 0, 0);
    // The thighs take back the 22 degrees of the hips, so the legs stay upright while the trunk
    // folds. From the hips to the head the bow adds up to 22 + 14 + 10 + 8 + 12 = 66 degrees.
    pose.turns["upperLeg_L"] += Vector3(-22 * deep, 0, 0);
    pose.turns["upperReg_R"] += Vector3(-22 * deep, 0, 0);
    pose.hips.z -= 0.020F * deep;
    pose.turns["spine"] += Vector3(14 * deep, 0, 0);
    pose.turns["chest"] += Vector3(10 * deep, 0, 0);
    pose.turns["neck"] += Vector3(8 * deep, 0, 0);
    pose.turns["head"] = Vector3(12 * deep, 0, 0);
    // The hands meet in front.
    pose.turns["upperArm_L"] += Vector3(-22 * deep, 0, 8 * deep);
    pose.turns["upperArm_R"] += Vector3(-22 * deep, 0, -8 * deep);
    pose.turns["lowerArm_L"] += Vector3(-14 * deep, 0, 30 * deep);
    pose.turns["lowerArm_R"] += Vector3(-14 * deep, 0, -30 * deep);
    return pose;
}

/// At ease for long. Once, the head follows the eyes aside, so slowly that the picture can rest meanwhile.
Pose Idling(float t) {
    // Two rounds of the easy stance fit into this one, so at 10 against 5 it sways at the same
    // pace as the clips that play AtEase alone.
    Pose pose = AtEase(2 * t);
    const float aside = Keyed(t, {{0.44F, 0}, {0.61F, 1}, {0.66F, 1}, {0.88F, 0}});
    pose.turns["head"] += Vector3(0, -9 * aside, -3 * aside);
    pose.turns["chest"] += Vector3(0, -2 * aside, 0);
    return pose;
}

/// The same, but the look goes to both sides.
Pose LookingAround(float t) {
    Pose pose = AtEase(t);
    // Degrees to one side, then to the other. Head and neck share the look, and the chest adds a
    // little: 26 becomes 18.2, 7.8 and about 3.1.
    const float look =
        Keyed(t, {{0, 0}, {0.16F, 26}, {0.36F, 26}, {0.52F, -20}, {0.72F, -20}, {0.90F, 0}});
    pose.turns["head"] += Vector3(0, look * 0.7F, -look * 0.10F);
    pose.turns["neck"] += Vector3(0, look * 0.3F, 0);
    pose.turns["chest"] += Vector3(0, look * 0.12F, 0);
    return pose;
}

/// Hands behind the back, on tiptoe now and then.
Pose Rocking(float t) {
    Pose pose = Standing(t);
    float toes = Keyed(t, {{0.10F, 0}, {0.22F, 1}, {0.34F, 0}, {0.44F, 1}, {0.56F, 0}});
    // The hips lie 0.003 low with the heels down and 0.018 high on tiptoe, which happens twice a
    // round, at 0.22 and 0.44.
    pose.hips += Vector3(-0.008F, -0.003F + 0.021F * toes, 0);
    pose.turns["upperArm_L"] = {24, 0, 19};
    pose.turns["upperArm_R"] = {24, 0, -19};
    pose.turns["lowerArm_L"] = {10, 0, 44};
    pose.turns["lowerArm_R"] = {10, 0, -44};
    pose.turns["chest"] += Vector3(-4, 0, 0);
    pose.turns["head"] = {-2 - 3 * toes, 4 * Wave(t), 7 * Wave(t, 1, 0.2F)};
    StandAtEase(pose, 22 * toes);
    return pose;
}

// --- For pictures ----------------------------------------------------------------------------------

/// Two fingers beside the cheek.
Pose VictorySign(float t) {
    Pose pose = Standing(t);
    pose.turns["hips"] += Vector3(0, 6, 3);
    pose.turns["spine"] += Vector3(0, 0, -4);
    pose.turns["head"] = {0, -4, -9 + Wave(t)};
    // Places the hand against the head bone instead of turning the arm, so it can stay by the
    // cheek while the head tilts.
    pose.hands['R'] = {.bone = "head",
                       .wrist = {-0.128F, 0.815F, 0.070F},
                       .fingers = {0.10F, 1, 0.05F},
                       .palm = {0.1F, 0, 1},
                       .elbow = {-0.7F, -1, 0}};
    // Straightens four fingers first, so that no bend from the stance is left in the two that are
    // shown.
    for (const char* finger : {"index", "middle", "ring", "little"}) {
        for (const char* part : {"Pro_R", "Int_R", "Dis_R"})
            pose.turns[std::string(finger) + part] = {};
    }
    // Opposite signs spread the two fingers 18 degrees apart.
    pose.turns["indexPro_R"] = {-10, 0, 0};
    pose.turns["middlePro_R"] = {8, 0, 0};
    // The others lie in the palm, below the thumb.
    for (auto [finger, aside] : {std::pair("ring", 20.0F), {"little", 38.0F}}) {
        const std::string name = finger;
        pose.turns[name + "Pro_R"] = {0, aside, -95};
        pose.turns[name + "Int_R"] = {0, 0, -90};
        pose.turns[name + "Dis_R"] = {0, 0, -35};
    }
    pose.turns["thumbPro_R"] = {38, 0, -30};
    pose.turns["thumbInt_R"] = {25, 0, -20};
    return pose;
}

/// Shows the nails of both hands, before the chest.
Pose ShowingNails(float t) {
    Pose pose = Standing(t);
    pose.turns["head"] = {9, 0, 3 + Wave(t)};
    for (char side : {'L', 'R'}) {
        // Both sides get the same numbers; unlike the turns of the arms, no sign changes here.
        pose.hands[side] = {.bone = "chestUpper",
                            .wrist = {-0.060F, 0.715F, 0.135F},
                            .fingers = {0.10F, 1, 0.10F},
                            .palm = {0, 0, -1},
                            .elbow = {-1, -0.8F, 0}};
    }
    pose.Fingers('L', -9);
    pose.Fingers('R', -9);
    return pose;
}

/// A hand on the hip.
Pose HandOnHip(float t) {
    Pose pose = Standing(t);
    pose.hips.x -= 0.014F;
    // The spine and the chest turn back what the hips turn: 8 - 3 - 4 leaves 1 degree. The left
    // thigh undoes the tilt of 5, so that leg stands upright.
    pose.turns["hips"] += Vector3(0, 8, -5);
    pose.turns["spine"] += Vector3(0, -3, 5);
    pose.turns["chest"] += Vector3(-2, -4, 3);
    pose.turns["upperLeg_L"] += Vector3(0, 0, 5);
    pose.turns["upperReg_R"] += Vector3(-10, -8, 9);
    pose.turns["lowerReg_R"] = {13, 0, 0};
    pose.turns["head"] = {0, -6, 7 + Wave(t)};
    pose.turns["upperArm_R"] = {14, 0, 24};
    pose.turns["lowerArm_R"] = {-26, 0, -96};
    pose.turns["hand_R"] = {0, 0, -24};
    return pose;
}

/// Hands in the pockets.
Pose Relaxed(float t) {
    Pose pose = Standing(t);
    pose.turns["hips"] += Vector3(0, -5, 3);
    pose.turns["spine"] += Vector3(0, 2, -3);
    pose.turns["upperLeg_L"] += Vector3(-6, 6, -6);
    pose.turns["lowerLeg_L"] = {8, 0, 0};
    pose.turns["upperReg_R"] += Vector3(0, 0, -3);
    pose.turns["upperArm_L"] = {12, 0, 10};
    pose.turns["upperArm_R"] = {12, 0, -10};
    pose.turns["lowerArm_L"] = {-34, 0, 30};
    pose.turns["lowerArm_R"] = {-34, 0, -30};
    pose.turns["head"] = {-2, 5, -5 + Wave(t)};
    return pose;
}

// --- Reactions to something new --------------------------------------------------------------------

/// Looks at it for a while, by so much of the head, the chest, and both arms.
Pose LookingAt(float t, Vector3 head, Vector3 chest = {}, Vector3 arms = {}) {
    // Quickly there, and back at the end.
    float there = std::min(1.0F, 3 * std::sin(t * std::numbers::pi_v<float>));
    // Full from about 0.11 to 0.89 of the time, where three times the sine is over 1, with a soft
    // start and end. It is 0 at both ends, so the clip begins and ends in the easy stance.
    there = there * there * (3 - 2 * there);
    Pose pose = AtEase(t);
    pose.turns["head"] += head * there;
    pose.turns["chest"] += chest * there;
    pose.turns["upperArm_L"] += arms * there;
    // Mirrors the left arm's turns: -8 about z becomes 8 on the right.
    pose.turns["upperArm_R"] += arms * Vector3(1, -1, -1) * there;
    return pose;
}

}  // namespace

Pose Sitting(float t) {
    Pose pose = Standing(t);
    pose.hips = {0, -0.206F - 0.001F * Wave(t), -0.030F};
    // Level thighs, hanging lower legs and feet at 2 add up to -90 + 88 + 2 = 0, so the soles lie
    // flat.
    pose.turns["upperLeg_L"] = {-90, -3, 5};
    pose.turns["upperReg_R"] = {-90, 3, -5};
    pose.turns["lowerLeg_L"] = {88, 0, 0};
    pose.turns["lowerReg_R"] = {88, 0, 0};
    pose.Both("foot_L", "foot_R", {2, 0, 0});
    pose.turns["spine"] = {3, 0, -0.8F * Wave(t)};
    for (char side : {'L', 'R'}) {
        pose.hands[side] = {.bone = "upperLeg_L",
                            .wrist = {-0.058F, 0.405F, 0.066F},
                            .fingers = {0.25F, -1, -0.05F},
                            .palm = {0, 0, -1}};
    }
    pose.turns["head"] += Vector3(-2, 8 * Wave(t), 0);
    return pose;
}

// Only the swing of the thighs grows, from 24 to 33.6 degrees at the landing; the moments of the
// step stay the same.
Pose WalkingFast(float t) { return Walking(t, 1.4F); }
Pose RunningFast(float t) { return Running(t, 1.15F); }

// Bakes the table row by row, so the clips come in its order. The small lambdas fix the further
// arguments of functions that take more than the moment.
std::vector<engine::Shared<Clip>> Motions() {
    static const Motion motions[] = {
        {"idle", 10, Idling, {100}},
        {"ANI_001", 5, Standing},
        // What plays there is chosen later.
        {"dynamic1", 5, AtEase},
        {"dynamic2", 5, AtEase},
        {"idle_look", 7, LookingAround},
        {"idle_rock", 6, Rocking},
        {"walk", 0.95F, [](float t) { return Walking(t, 1); }},
        {"run", 0.62F, [](float t) { return Running(t, 1); }},
        {"jump", 1.1F, Jumping, {60, 25}, false},
        {"fall", 0.9F, Falling, {0, 60, 70}},
        {"sit", 5, Sitting},
        {"wave", 2.6F, Waving, {80, 20}},
        {"dance", 2, Dancing, {80, 20}},
        {"cheer", 0.9F, Cheering, {90, 55}},
        {"bow", 2.4F, Bowing, {35}, false},
        {"pose_victory", 4, VictorySign, {85, 15}},
        {"pose_relaxed", 4, Relaxed, {45}},
        {"pose_nail", 4, ShowingNails, {50}},
        {"shop_coordi_pose", 4, HandOnHip, {55}},
        {"look_up", 2, [](float t) { return LookingAt(t, {-22, 8, 4}); }, {30}, false},
        {"look_down", 2, [](float t) { return LookingAt(t, {20, 0, 0}); }, {}, false},
        {"smile", 2, [](float t) { return LookingAt(t, {0, 6, 9}); }, {95}, false},
        {"look_at_top",
         2.4F,
         [](float t) { return LookingAt(t, {24, 0, 0}, {4, 0, 0}, {-14, 0, 0}); },
         {50},
         false},
        {"look_at_bottom",
         2.4F,
         [](float t) { return LookingAt(t, {26, 14, 0}, {8, 12, 0}, {0, 0, -8}); },
         {40},
         false},
        {"look_at_shoes",
         2.4F,
         [](float t) { return LookingAt(t, {28, 0, 0}, {16, 0, 0}, {-10, 0, -4}); },
         {40},
         false},
    };
    std::vector<engine::Shared<Clip>> clips;
    for (const Motion& motion : motions) clips.push_back(Bake(motion));
    return clips;
}

// One full turn about z in a time of 1, in the negative direction: at 0.25 it has reached -90
// degrees.
engine::Shared<Clip> Turn() {
    auto clip = engine::Make<Clip>();
    clip->name = "turn";
    engine::ClipTrack track{"", engine::TrackKind::Rotation, "", {{}, {}, {}, {}}};
    constexpr int keys = 8;
    for (int i = 0; i <= keys; ++i) {
        float time = float(i) / keys;
        float half = -time * std::numbers::pi_v<float>;
        float speed = -std::numbers::pi_v<float>;
        track.curves[0].keys.push_back({time, 0, 0, 0});
        track.curves[1].keys.push_back({time, 0, 0, 0});
        // The exact rates of the sine and the cosine, so the speed stays even between the keys. At
        // the end w is -1 instead of 1, which is the same rotation, so a repeat shows no jump.
        float z = std::cos(half) * speed;
        float w = -std::sin(half) * speed;
        track.curves[2].keys.push_back({time, std::sin(half), z, z});
        track.curves[3].keys.push_back({time, std::cos(half), w, w});
    }
    clip->tracks.push_back(std::move(track));
    return clip;
}
