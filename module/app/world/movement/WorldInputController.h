#pragma once

#include <array>

#include "engine/graphics/Texture.h"
#include "module/app/state/SharedVariable.h"
#include "module/app/world/movement/IMoveInput.h"
#include "module/app/world/movement/QuveloWorldJoystick.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// The thumbs on the screen: one steers, the other jumps.
class WorldInputController : public WorldFeature, public IMoveInput {
public:
    /// For maps: where the thumb pushes, also where nobody may go.
    engine::Shared<BoolVariable> isVPadUp, isVPadDown, isVPadLeft, isVPadRight;

    void Init() override;
    void OnFrame() override;

    engine::Vector2 JoystickDirection() const override;
    void Block(const engine::Tracked& owner, bool blocks = true) override;
    /// By the code of an arrow key, as maps know it: 273 up, 274 down, 275 right, 276 left; others change nothing.
    void DisableDirection(int32_t keyCode, bool disable);
    /// The joystick stays where it is, or comes to the thumb.
    void ChangeFixed(bool joystickFixed);
    /// As if the thumb had not been moved yet.
    void ResetInput();
    /// None: the plain handle.
    void SetHandleIcon(const engine::Shared<engine::Texture>& icon);

private:
    /// Also while it is hidden; null before the HUD is there.
    QuveloWorldJoystick* Joystick();
    void PassBlock();
    void TellVPad();

    engine::Ref<QuveloWorldJoystick> joystick_;
    std::vector<engine::Ref<const engine::Tracked>> blockedBy_;
    /// Up, down, right, left.
    std::array<bool, 4> disableDirection_{};
};

}  // namespace QuveloWorld
