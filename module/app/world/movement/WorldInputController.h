#pragma once

#include "module/app/world/hub/WorldFeature.h"
#include "module/app/world/movement/IMoveInput.h"

namespace QuveloWorld {

/// The thumbs on the screen: one steers, the other jumps.
class WorldInputController : public WorldFeature, public IMoveInput {
public:
    void Init() override;
    void OnFrame() override { PassBlock(); }

    engine::Vector2 JoystickDirection() const override;
    void Block(const engine::Tracked& owner, bool blocks = true) override;

private:
    void PassBlock();

    std::vector<engine::Ref<const engine::Tracked>> blockedBy_;
};

}  // namespace QuveloWorld
