#include "module/app/world/movement/WorldInputController.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/QuveloWorldJoystick.h"
#include "module/app/world/screen/WorldButtonBind.h"

ENGINE_COMPONENT(QuveloWorld::WorldInputController, "QuveloWorld.WorldInputController")

namespace QuveloWorld {

void WorldInputController::Init() {
    WorldButtonBind::Pressed("Jump").Add(*this, [] {
        auto* character = WorldPlayerRegistry::Local<CharacterMovementController>();
        if (character) character->TryJumpAction();
    });
}

engine::Vector2 WorldInputController::JoystickDirection() const {
    auto* joystick = engine::Scenes::First<QuveloWorldJoystick>();
    return joystick ? joystick->Direction() : engine::Vector2();
}

void WorldInputController::Block(const engine::Tracked& owner, bool blocks) {
    std::erase(blockedBy_, engine::Ref<const engine::Tracked>(owner));
    if (blocks) blockedBy_.emplace_back(owner);
    PassBlock();
}

void WorldInputController::PassBlock() {
    std::erase_if(blockedBy_, [](const auto& owner) { return !owner; });
    auto* joystick = engine::Scenes::First<QuveloWorldJoystick>();
    if (joystick) joystick->blockInput = !blockedBy_.empty();
}

}  // namespace QuveloWorld
