#pragma once

#include "engine/scene/SceneObject.h"

namespace KIVRA {

/// Stands where the phone is, while the floor is seen.
class TrackedPoseDriver : public engine::Component {
public:
    static constexpr int Order = 90;

    void OnFrame() override;
};

}  // namespace KIVRA
