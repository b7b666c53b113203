#pragma once

#include "engine/scene/SceneObject.h"

namespace QuveloWorld {

class IKController;

/// On another player who takes a picture of its own face: it holds up its camera and looks into it, as high as its
/// device tells.
class OthersCamera : public engine::Component {
public:
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    engine::Ref<engine::SceneObject> eye_;
    engine::Ref<IKController> look_;
};

}  // namespace QuveloWorld
