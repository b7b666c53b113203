/*
 * Applies a jump map's settings for as long as its loader exists: gravity, jump strength, camera,
 * jump button and joystick. OnCreate sets them, but the jump button's offset is left to OnFrame,
 * and the joystick's hint runs as a routine of its own. Gravity is shared by the whole world, so
 * all loaders keep their factors in one table, and OnDestroy takes a loader's own factor out
 * again. Without an environment a loader changes nothing.
 */
#include "module/app/world/activity/jump-tower/JumpGameSettings.h"

#include <algorithm>
#include <map>

#include "engine/base/Record.h"
#include "engine/physics/Body.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Picture.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/activity/jump-tower/JumpGame.h"
#include "module/app/world/camera/CameraView.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/screen/WorldScreen.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpGameEnvironmentSettings,
                 "QuveloWorld.Game.JumpGameEnvironmentSettings", gravityModifier, jumpModifier,
                 scrollSensitive, jumpButtonScale, jumpButtonPosition, joystickArea,
                 isFixedJoystick, camYMax)
ENGINE_COMPONENT(QuveloWorld::Game::JumpGameSettingLoader, "QuveloWorld.Game.JumpGameSettingLoader",
                 environment)

namespace QuveloWorld::Game {

namespace {

/// Maps may overlap for a moment: each takes back its own factor.
struct Gravity {
    engine::Vector3 usual = engine::Body::Gravity();
    std::map<const JumpGameSettingLoader*, float> factors;
};
engine::Global<Gravity> gravity;

}  // namespace

void JumpGameSettingLoader::ChangeGravity(float factor) {
    gravity->factors[this] = factor;
    // Starting from the usual value keeps factors from piling up. With maps at 0.5 and 0.8 the
    // result is 0.4 of the usual gravity; once the first has gone it is 0.8.
    engine::Body::Gravity() = gravity->usual;
    for (const auto& [loader, each] : gravity->factors) engine::Body::Gravity() *= each;
}

void JumpGameSettingLoader::OnCreate() {
    if (!environment) return;
    ChangeGravity(environment->gravityModifier);
    CharacterMovementBase::ModifyAll(*this, {.jump = environment->jumpModifier});
    Object().Add<CameraView>([this](CameraView& view) {
        view.sensitivity = environment->scrollSensitive;
        view.steepest = environment->camYMax;
    });
    auto* screen = engine::Scenes::First<WorldScreen>();
    // Gravity, jump and camera are already set here; only the controls on the HUD need the screen.
    if (!screen || !screen->hud) return;
    ChangeJumpButton();
    if (!environment->isFixedJoystick) FreeJoystick(*screen->hud);
}

void JumpGameSettingLoader::OnDestroy() {
    // A factor of 1 works gravity out from the others before the entry goes. A loader that had no
    // environment has no entry and leaves gravity alone.
    if (gravity->factors.contains(this)) ChangeGravity(1);
    gravity->factors.erase(this);
}

void JumpGameSettingLoader::ChangeJumpButton() {
    engine::SceneObject* button = JumpGame::Button("Jump");
    if (!button) return;
    if (auto* place = button->Get<engine::LayoutElement>()) {
        place->preferred *= environment->jumpButtonScale;
        place->least *= environment->jumpButtonScale;
    }
    if (auto* shape = button->Get<engine::Picture>()) shape->radius *= environment->jumpButtonScale;
    if (environment->jumpButtonPosition != engine::Vector2()) jump_ = engine::UiRect::Of(*button);
}

/// The layout puts the button back whenever another one comes or goes.
void JumpGameSettingLoader::OnFrame() {
    // moved_ is where this loader put the button last. If it is elsewhere, the layout has placed
    // it anew and the offset is added once: laid out at (0, 100) with an offset of (0, 20), it
    // goes to (0, 120) and stays there until it is moved again.
    if (jump_ && jump_->Position() != moved_)
        jump_->SetPosition(moved_ = jump_->Position() + environment->jumpButtonPosition);
}

void JumpGameSettingLoader::FreeJoystick(const engine::SceneObject& hud) {
    auto* joystick = hud.GetBelow<QuveloWorldJoystick>(true);
    if (!joystick) return;
    joystick->SetArea(environment->joystickArea);
    // Also when something else fixes it.
    engine::Watch(
        *this, [stick = engine::Ref(*joystick)] { return stick && stick->isFixed; },
        [stick = engine::Ref(*joystick)](bool isFixed) {
            if (isFixed) stick->ChangeFixed(false);
        });
    Start(ShowJoystickGuide(*joystick));
}

engine::Routine JumpGameSettingLoader::ShowJoystickGuide(
    engine::Ref<QuveloWorldJoystick> joystick) {
    co_await engine::Until(
        [] { return WorldFlags::Is(isObservationNone) || WorldFlags::Is(isObservationDrone); });
    co_await engine::Seconds(0.2);
    // The joystick may have gone during the waits above.
    if (!joystick) co_return;
    guide_.Show("Jump/JoystickGuide", joystick->Object(), [](engine::SceneObject& guide) {
        // The pool puts it on the joystick's corner.
        engine::UiRect::Of(guide).SetPosition({});
    });
    // The first steering ends the hint, and so does the joystick's end, or the wait would go on
    // for nothing.
    co_await engine::Until(
        [joystick] { return !joystick || joystick->Direction() != engine::Vector2(); });
    guide_.Clear();
}

}  // namespace QuveloWorld::Game
