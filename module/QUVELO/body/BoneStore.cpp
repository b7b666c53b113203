/*
 * Saves local poses when a store is made and puts them back when it ends. The figure's store wraps
 * the one for bones and also moves the root.
 */
#include "module/QUVELO/body/BoneStore.h"

namespace Quvelo {

using engine::SceneObject;
using engine::Vector3;

LocalPose LocalPose::Of(const SceneObject& object) {
    return {object.LocalPosition(), object.LocalRotation(), object.LocalScale()};
}

void LocalPose::Put(SceneObject& object) const {
    object.SetLocalPosition(position);
    object.SetLocalRotation(rotation);
    object.SetLocalScale(scale);
}

// The pose is saved before the rest pose overwrites it. Empty references are skipped, yet `i`
// still counts them, so `rest` must be in the order of `bones`.
BoneStore::BoneStore(const Bones& bones, const std::vector<LocalPose>& rest) {
    stored_.reserve(bones.size());
    for (size_t i = 0; i < bones.size(); ++i) {
        if (!bones[i]) continue;
        stored_.push_back({bones[i], LocalPose::Of(*bones[i])});
        if (rest.size() == bones.size()) rest[i].Put(*bones[i]);
    }
}

BoneStore::~BoneStore() {
    for (const Stored& each : stored_) {
        if (each.bone) each.pose.Put(*each.bone);
    }
}

RootBoneStore::RootBoneStore(SceneObject& root, const BoneStore::Bones& bones,
                             const std::vector<LocalPose>& rest)
    : root_(root), pose_(LocalPose::Of(root)), bones_(bones, rest) {
    // The parent's scale is cancelled out: below a parent of scale 2 the root gets 0.5.
    Vector3 above = root.Parent() ? root.Parent()->Scale() : Vector3(1);
    // A parent without any size can't be made up for.
    auto share = [](float scale) { return scale == 0 ? 1 : 1 / scale; };
    root.SetLocalScale({share(above.x), share(above.y), share(above.z)});
    root.SetRotation({1, 0, 0, 0});
    root.SetPosition({0, 0, 0});
}

// Runs before `bones_` is destroyed, so the root returns first and its bones after it.
RootBoneStore::~RootBoneStore() {
    if (root_) pose_.Put(*root_);
}

}  // namespace Quvelo
