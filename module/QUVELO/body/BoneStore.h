#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace Quvelo {

/// How an object stands below its parent, or by how much it moves there.
struct LocalPose {
    engine::Vector3 position{0, 0, 0};
    engine::Quaternion rotation{1, 0, 0, 0};
    engine::Vector3 scale{1, 1, 1};

    static LocalPose Of(const engine::SceneObject& object);
    void Put(engine::SceneObject& object) const;
};

/// While it lives the bones stand at rest; then they are back where they were.
class BoneStore {
public:
    using Bones = std::vector<engine::Ref<engine::SceneObject>>;

    /// `rest` has one pose for each bone; otherwise the bones stay as they stand.
    BoneStore(const Bones& bones, const std::vector<LocalPose>& rest);
    ~BoneStore();
    BoneStore(const BoneStore&) = delete;
    BoneStore& operator=(const BoneStore&) = delete;

private:
    struct Stored {
        engine::Ref<engine::SceneObject> bone;
        LocalPose pose;
    };
    std::vector<Stored> stored_;
};

/// The same for a whole figure, which stands in the world's origin meanwhile, neither turned nor stretched.
class RootBoneStore {
public:
    RootBoneStore(engine::SceneObject& root, const BoneStore::Bones& bones,
                  const std::vector<LocalPose>& rest);
    ~RootBoneStore();
    RootBoneStore(const RootBoneStore&) = delete;
    RootBoneStore& operator=(const RootBoneStore&) = delete;

private:
    engine::Ref<engine::SceneObject> root_;
    LocalPose pose_;
    BoneStore bones_;
};

}  // namespace Quvelo
