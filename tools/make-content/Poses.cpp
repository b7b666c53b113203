/*
 * Writes one JSON pose for each listed moment of a motion. A figure is built bone by bone from the
 * skeleton, a clip is sampled onto its objects, and the humanoid then reads the pose back from
 * them. The same figure serves for all moments, so it returns to its rest pose before each sample.
 */
#include "tools/make-content/Poses.h"

#include <algorithm>

#include "engine/animation/Humanoid.h"
#include "engine/base/Record.h"
#include "module/QUVELO/wardrobe/QuveloCustomAvatarBuilder.h"
#include "tools/make-content/Content.h"
#include "tools/make-content/Motions.h"

using engine::SceneObject;

namespace {

/// As a share of the motion.
struct Moment {
    const char* motion;
    // With 0.25, a motion of 2 seconds is sampled at 0.5 seconds.
    float at = 0;
};
constexpr Moment moments[] = {
    {"wave", 0.2F}, {"dance", 0.25F}, {"cheer", 0.5F},  {"bow", 0.5F},       {"jump", 0.5F},
    {"idle_look"},  {"idle_rock"},    {"pose_victory"}, {"pose_relaxed"},    {"pose_nail"},
    {"sit"},        {"fall"},         {"run", 0.2F},    {"shop_coordi_pose"}};

// Number 0 is the figure itself, so the loop begins at 1. A bone's parent must have a lower
// number, because it is looked up among the objects already made.
engine::Humanoid& MakeHuman(SceneObject& figure) {
    std::vector<SceneObject*> bones{&figure};
    for (size_t i = 1; i < Skeleton().size(); ++i) {
        const Bone& bone = Skeleton()[i];
        SceneObject& made = SceneObject::Create(bone.name, *bones[size_t(bone.parent)]);
        made.SetLocalPosition(bone.localAt);
        made.SetLocalRotation(bone.localTurn);
        bones.push_back(&made);
    }
    return figure.Add<engine::Humanoid>([&bones](engine::Humanoid& human) {
        // The humanoid gets its bones in the order of these names, not in that of the skeleton.
        for (const char* name : Quvelo::QuveloCustomAvatarBuilder::BoneNames()) {
            human.bones.emplace_back(bones[size_t(BoneNumber(name))]);
        }
    });
}

}  // namespace

void MakePoses() {
    SceneObject& figure = SceneObject::Create("figure");
    engine::Humanoid& human = MakeHuman(figure);
    const engine::HumanPose atRest = human.Pose();
    const auto motions = Motions();
    for (const Moment& moment : moments) {
        auto motion = std::ranges::find(motions, moment.motion,
                                        [](const auto& clip) -> const auto& { return clip->name; });
        if (motion == motions.end())
            throw std::logic_error(std::string("no motion ") + moment.motion);
        // Bones without a track in this motion would otherwise keep the pose of the one before.
        human.SetPose(atRest);
        (*motion)->Sample(figure, moment.at * (*motion)->length);
        Write(std::string("streaming/poses/") + moment.motion + ".json",
              engine::ToJson(human.Pose()).Write());
    }
}
