/*
 * Runs the camera framework as a single component that borrows the scene's light, the ambient
 * colour and the screen's frame rate, and gives them back when it is destroyed. LoadSticker turns
 * a wish into a status and a session name, builds the session on first use, switches the former
 * one off and waits until the new one is prepared. What must outlast one instance lives in a
 * global state.
 */
#include "module/KIVRA/session/ACApp.h"

#include <optional>

#include "engine/assets/Resources.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Light.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "module/KIVRA/ACConst.h"

ENGINE_COMPONENT(KIVRA::ACApp, "KIVRA.ACApp")

namespace KIVRA {

using engine::SceneObject;
using engine::Screen;

namespace {

// Outlives the component, so that one opened in the frame in which another closed still knows the
// rate from before both.
struct State {
    engine::Ref<ACApp> instance;
    int formerFrameRate = 60;
    /// The screen has its former rate from the next frame on.
    std::optional<uint64_t> closedIn;
};
engine::Global<State> state;

}  // namespace

ACApp* ACApp::Instance() { return state->instance.Get(); }

// --- Begin and end ---------------------------------------------------------------------------------

void ACApp::OnCreate() {
    if (state->instance) {
        engine::Log::Warning("ACApp already Exist");
        // OnDestroy runs for this second one too; its first check keeps it from undoing what the
        // real instance has set up.
        return engine::Destroy(Object());
    }
    state->instance = *this;
    ACConfig::Now().AppStatus = ACConfig::Idle;
    engine::Log::Info(ACConst::Dump());
    // In the frame of closing, the screen still reports the camera's rate. Reading it then would
    // lose the real one, say 45, so the saved value stays.
    if (state->closedIn != engine::Time::Frame()) state->formerFrameRate = Screen::FrameRate();
    Screen::SetFrameRate(ACConst::APP_TARGET_CAMERA_FPS());
    TakeLight();
}

void ACApp::OnDestroy() {
    if (state->instance != engine::Ref<ACApp>(*this)) return;
    state->instance = nullptr;
    state->closedIn = engine::Time::Frame();
    Screen::SetFrameRate(state->formerFrameRate);
    if (defaultLight_) defaultLight_->SetActive(true);
    engine::Light::SetAmbient(formerAmbient_);
    ACConfig::Now().AppStatus = ACConfig::Idle;
    ACConfig::Now().CurrentMediaFile = {};
    // What the next one edits may never have seen a camera.
    ACConfig::Now().IsArMojiEnabled = false;
}

// --- Light -----------------------------------------------------------------------------------------

void ACApp::TakeLight() {
    formerAmbient_ = engine::Light::Ambient();
    defaultLight_ = engine::Scenes::Find("QuveloDefaultLight");
    arLight_ = defaultLight_ ? engine::Instantiate(*defaultLight_, &Object())
                             : SceneObject::Create({}, Object());
    arLight_->name = "ARCameraLight";
    // The camera doesn't see what the scene's own light is for.
    arLight_->GetOrAdd<engine::Light>().layers ^= engine::Layer::Mask({"Character", "Environment"});
    // Starts with the light for the front camera; LoadSticker turns it for each wish.
    TurnLight(false);
    if (defaultLight_) defaultLight_->SetActive(false);
}

void ACApp::TurnLight(bool toRear) {
    // The two angles are half a turn apart: 23.564 - 180 = -156.436.
    arLight_->SetLocalAngles({29.357F, toRear ? 23.564F : -156.436F, -69.211F});
}

// --- Sessions --------------------------------------------------------------------------------------

engine::RoutineOf<StickerManager*> ACApp::LoadSticker(Wish wish) {
    // The component may be destroyed during a wait, so after the first one its members are touched
    // only if this reference still holds.
    engine::Ref<ACApp> self(*this);
    int32_t status = StatusOf(wish);
    std::string name(SessionOf(status));
    if (name.empty()) {
        engine::Log::Warning("There is no session for the status " + std::to_string(status));
        co_return nullptr;
    }
    co_await engine::EndOfFrame{};
    SceneObject* next = self ? Prepare(name) : nullptr;
    if (!next) co_return nullptr;

    // Comes only after the next session was found, so a failed load leaves the former one running.
    // If both are the same, it is switched off here and on again below.
    Leave(wish.resetPrevContents);
    // Status and medium are set before the session is switched on, so that it finds them when it
    // starts.
    ACConfig::Now().AppStatus = status;
    ACConfig::Now().CurrentMediaFile = wish.useCamera ? Media() : wish.media;
    TurnLight(wish.useRear);
    next->SetActive(true);
    engine::Ref<StickerManager> begun(next->Get<StickerManager>());
    current_ = begun;
    // Who listens for exceptions hears of a medium that can't be played.
    (void)co_await begun->Prepared();
    // A later load switches this session off while it is being prepared; its caller then gets null
    // instead of a session that is out of sight.
    co_return begun && begun->Active() ? begun.Get() : nullptr;
}

SceneObject* ACApp::Prepare(const std::string& name) {
    // The first use of a name adds an empty reference. If the template is missing it stays empty,
    // and the next load tries again.
    auto& session = sessions_[name];
    if (session) return session.Get();
    auto original = engine::Resources::Load<engine::Template>("kivra/" + name);
    if (!original) {
        engine::Log::Error("The session " + name + " is missing");
        return nullptr;
    }
    session = engine::Instantiate(*original, &Object());
    return session.Get();
}

void ACApp::Leave(bool resetContents) {
    if (!current_) return;
    if (resetContents) current_->ResetContents();
    // Switched off but not destroyed, so Prepare can hand out the same session with its contents.
    current_->Object().SetActive(false);
}

}  // namespace KIVRA
