#pragma once

#include <vector>

#include "engine/graphics/Model.h"

namespace KIVRA {

/// Shows the planes that the phone has recognised, as long as somebody wants to see them.
class ARPlaneManager : public engine::Component {
public:
    static constexpr int Order = 110;

    engine::Ref<engine::SceneObject> slamParent;
    engine::Shared<engine::Material> planeMat;

    void DisplayPlain(bool isActive) { isShown_ = isActive; }

    void OnFrame() override;
    void OnDisable() override;

private:
    bool isShown_ = false;
    std::vector<engine::Ref<engine::Model>> planes_;
};

}  // namespace KIVRA
