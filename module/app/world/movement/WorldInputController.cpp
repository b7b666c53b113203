/*
 * Stands between the on-screen controls and the character: the jump button calls the local
 * character directly, while steering is fetched through JoystickDirection(). Each frame it hands
 * the block on to the joystick and tells the maps' variables where the thumb pushes. The joystick
 * is looked up when first needed, and calls that need it do nothing until it is found.
 */
#include "module/app/world/movement/WorldInputController.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/screen/WorldButtonBind.h"

ENGINE_COMPONENT(QuveloWorld::WorldInputController, "QuveloWorld.WorldInputController", isVPadUp,
                 isVPadDown, isVPadLeft, isVPadRight)

namespace QuveloWorld {

using engine::Vector2;

void WorldInputController::Init() {
    WorldButtonBind::Pressed("Jump").Add(*this, [] {
        auto* character = WorldPlayerRegistry::Local<CharacterMovementController>();
        if (character) character->TryJumpAction();
    });
}

void WorldInputController::OnFrame() {
    PassBlock();
    TellVPad();
}

QuveloWorldJoystick* WorldInputController::Joystick() {
    if (!joystick_) joystick_ = engine::Scenes::First<QuveloWorldJoystick>();
    return joystick_ ? joystick_.Get() : nullptr;
}

Vector2 WorldInputController::JoystickDirection() const {
    // Being const, this doesn't look for the joystick itself; it gives zero until Joystick() has
    // found one, which OnFrame() tries each frame.
    Vector2 way = joystick_ ? joystick_->Direction() : Vector2();
    auto [noUp, noDown, noRight, noLeft] = disableDirection_;
    // A disabled way loses its part without the rest growing: with up disabled, (0.6, 0.8) becomes
    // (0.6, 0).
    if (way.y > 0 ? noUp : noDown) way.y = 0;
    if (way.x > 0 ? noRight : noLeft) way.x = 0;
    return way;
}

void WorldInputController::TellVPad() {
    auto* joystick = Joystick();
    // Asks the joystick itself, not JoystickDirection(), so that disabled directions are still
    // told to maps.
    Vector2 way = joystick ? joystick->Direction() : Vector2();
    const std::pair<BoolVariable*, bool> pushed[] = {{isVPadUp.Get(), way.y > 0},
                                                     {isVPadDown.Get(), way.y < 0},
                                                     {isVPadLeft.Get(), way.x < 0},
                                                     {isVPadRight.Get(), way.x > 0}};
    for (auto [variable, value] : pushed) {
        if (variable) variable->SetValue(value);
    }
}

void WorldInputController::DisableDirection(int32_t keyCode, bool disable) {
    constexpr int32_t up = 273;
    // Checked before the subtraction below, which would otherwise give an index outside the array.
    // 275 gives index 2, right.
    if (keyCode < up || keyCode >= up + int32_t(disableDirection_.size())) return;
    disableDirection_[size_t(keyCode - up)] = disable;
}

void WorldInputController::ChangeFixed(bool joystickFixed) {
    Debug::LogFormat("[ChangeFixed] : {0}", joystickFixed);
    if (auto* joystick = Joystick()) joystick->ChangeFixed(joystickFixed);
}

void WorldInputController::ResetInput() {
    if (auto* joystick = Joystick()) joystick->ResetInput();
}

void WorldInputController::SetHandleIcon(const engine::Shared<engine::Texture>& icon) {
    if (auto* joystick = Joystick()) joystick->SetHandleIcon(icon);
}

void WorldInputController::Block(const engine::Tracked& owner, bool blocks) {
    // Removing the owner first keeps it in the list at most once, so one unblocking undoes any
    // number of its blocks.
    std::erase(blockedBy_, engine::Ref<const engine::Tracked>(owner));
    if (blocks) blockedBy_.emplace_back(owner);
    PassBlock();
}

void WorldInputController::PassBlock() {
    // Owners that are gone without unblocking drop out here. As this also runs every frame, they
    // can't hold the joystick for good, and a joystick found later still gets the block.
    std::erase_if(blockedBy_, [](const auto& owner) { return !owner; });
    if (auto* joystick = Joystick()) joystick->blockInput = !blockedBy_.empty();
}

}  // namespace QuveloWorld
