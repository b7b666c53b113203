#pragma once

#include "engine/scene/SceneObject.h"

namespace QuveloWorld {

/// As long as this is there, the world's camera sees only who is on a stage; behind them lies the world as it looked, out
/// of focus.
class BlurredWorld : public engine::Component {
public:
    void OnEnable() override { Start(Blur()); }
    void OnDisable() override;

private:
    engine::Routine Blur();

    engine::Ref<engine::SceneObject> backdrop_;
    int hidden_ = 0;
};

}  // namespace QuveloWorld
