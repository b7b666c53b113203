/*
 * Writes two sets of JSON: face expressions as shape weights, and body poses taken from motion
 * clips. MakePoses writes the expressions first, then has MakeHuman build one figure with its
 * bones and a Humanoid on it. That one figure serves every moment in turn: it goes back to its
 * rest pose, a clip is sampled onto it, and the Humanoid reads the resulting pose for the file.
 */
#include "tools/make-content/icons/Poses.h"

#include <algorithm>

#include "engine/animation/Humanoid.h"
#include "engine/base/Record.h"
#include "module/QUVELO/wardrobe/QuveloCustomAvatarBuilder.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Motions.h"
#include "tools/make-content/common/Skeleton.h"

using engine::SceneObject;

namespace {

/// As a share of the motion.
struct Moment {
    // Has to equal a clip's name in Motions(); it also becomes the name of the file.
    const char* motion;
    float at = 0;
};
// Entries without a number are taken at 0, the start of the clip. With 0.2, a clip of length 2 is
// sampled at 0.4.
constexpr Moment moments[] = {
    {"wave", 0.2F}, {"dance", 0.25F}, {"cheer", 0.5F},  {"bow", 0.5F},       {"jump", 0.5F},
    {"idle_look"},  {"idle_rock"},    {"pose_victory"}, {"pose_relaxed"},    {"pose_nail"},
    {"sit"},        {"fall"},         {"run", 0.2F},    {"shop_coordi_pose"}};

// Makes one object per bone below its parent. A parent has to come before its children in
// Skeleton(), because it is looked up among the bones already made.
engine::Humanoid& MakeHuman(SceneObject& figure) {
    // Keeps the numbering of Skeleton(): the figure itself takes place 0, so the loop starts at 1.
    std::vector<SceneObject*> bones{&figure};
    for (size_t i = 1; i < Skeleton().size(); ++i) {
        const Bone& bone = Skeleton()[i];
        SceneObject& made = SceneObject::Create(bone.name, *bones[size_t(bone.parent)]);
        made.SetLocalPosition(bone.localAt);
        made.SetLocalRotation(bone.localTurn);
        bones.push_back(&made);
    }
    // The Humanoid lists its bones in the order of BoneNames(), not of the skeleton, and
    // BoneNumber leads from one to the other. The callback holds a reference to a local list, so
    // it must run before this function returns.
    return figure.Add<engine::Humanoid>([&bones](engine::Humanoid& human) {
        for (const char* name : Quvelo::QuveloCustomAvatarBuilder::BoneNames()) {
            human.bones.emplace_back(bones[size_t(BoneNumber(name))]);
        }
    });
}

/// Shapes of the face and how much of them shows, in percent.
struct Expression {
    const char* name;
    std::vector<std::pair<const char*, int>> shapes;
};
// Shape names stand here without the "quvelo." that MakeExpressions puts before them.
const std::vector<Expression>& Expressions() {
    static const std::vector<Expression> expressions = {
        {"smile",
         {{"mouthSmileLeft", 90},
          {"mouthSmileRight", 90},
          {"cheekSquintLeft", 40},
          {"cheekSquintRight", 40}}},
        {"laugh",
         {{"mouthSmileLeft", 80},
          {"mouthSmileRight", 80},
          {"jawOpen", 60},
          {"eyeBlinkLeft", 100},
          {"eyeBlinkRight", 100},
          {"eyeSquintLeft", 100},
          {"eyeSquintRight", 100}}},
        {"wink",
         {{"eyeBlinkLeft", 100},
          {"mouthSmileLeft", 90},
          {"mouthSmileRight", 60},
          {"browDownLeft", 30}}},
        {"surprise",
         {{"browInnerUp", 100},
          {"browOuterUpLeft", 80},
          {"browOuterUpRight", 80},
          {"eyeWideLeft", 100},
          {"eyeWideRight", 100},
          {"jawOpen", 50}}},
        {"sad",
         {{"browInnerUp", 100},
          {"mouthFrownLeft", 90},
          {"mouthFrownRight", 90},
          {"mouthShrugLower", 40},
          {"eyeLookDownLeft", 40},
          {"eyeLookDownRight", 40}}},
        {"cry",
         {{"browInnerUp", 100},
          {"mouthFrownLeft", 100},
          {"mouthFrownRight", 100},
          {"mouthShrugLower", 70},
          {"eyeSquintLeft", 70},
          {"eyeSquintRight", 70},
          {"eyeBlinkLeft", 25},
          {"eyeBlinkRight", 25}}},
        {"angry",
         {{"browDownLeft", 100},
          {"browDownRight", 100},
          {"mouthFrownLeft", 60},
          {"mouthFrownRight", 60},
          {"noseSneerLeft", 60},
          {"noseSneerRight", 60},
          {"eyeSquintLeft", 40},
          {"eyeSquintRight", 40}}},
        {"kiss", {{"mouthPucker", 100}, {"eyeBlinkLeft", 100}, {"eyeBlinkRight", 100}}},
        {"tongue",
         {{"tongueOut", 100},
          {"jawOpen", 30},
          {"eyeBlinkRight", 100},
          {"mouthSmileLeft", 50},
          {"mouthSmileRight", 50}}},
        {"sleepy",
         {{"eyeBlinkLeft", 70}, {"eyeBlinkRight", 70}, {"browInnerUp", 40}, {"mouthFunnel", 30}}},
        {"puff",
         {{"cheekPuff", 100}, {"browDownLeft", 60}, {"browDownRight", 60}, {"mouthPucker", 30}}},
    };
    return expressions;
}

// The entry "smile" becomes smile.json, where "quvelo.mouthSmileLeft" is 90.
void MakeExpressions() {
    for (const Expression& expression : Expressions()) {
        engine::Json shapes;
        for (const auto& [shape, percent] : expression.shapes)
            shapes.Set(std::string("quvelo.") + shape, percent);
        Write(std::string("streaming/expressions/") + expression.name + ".json", shapes.Write());
    }
}

}  // namespace

void MakePoses() {
    MakeExpressions();
    SceneObject& figure = SceneObject::Create("figure");
    engine::Humanoid& human = MakeHuman(figure);
    // Taken before the first clip is sampled, while the bones still stand as the skeleton has
    // them.
    const engine::HumanPose atRest = human.Pose();
    const auto motions = Motions();
    for (const Moment& moment : moments) {
        auto motion = std::ranges::find(motions, moment.motion,
                                        [](const auto& clip) -> const auto& { return clip->name; });
        // A misspelt moment stops the run here; poses written before it stay.
        if (motion == motions.end())
            throw std::logic_error(std::string("no motion ") + moment.motion);
        // Without this, bones that a clip does not move would keep their turn from the moment
        // before.
        human.SetPose(atRest);
        (*motion)->Sample(figure, moment.at * (*motion)->length);
        Write(std::string("streaming/poses/") + moment.motion + ".json",
              engine::ToJson(human.Pose()).Write());
    }
}
