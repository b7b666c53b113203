/*
 * Ties the app to the KIVRA framework and turns colours into ids and back. The first Hold starts
 * the framework and hides the user's avatar, the last one to go closes it and brings the avatar
 * back. In between, Load swaps sessions and gives each its controllers. The number of holds, the
 * hidden avatar and the present session are shared in one global State.
 */
#include "module/app/camera/ar/Controllers.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "module/KIVRA/session/ACApp.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/camera/ar/PictureControllers.h"
#include "module/app/camera/ar/PlayControllers.h"
#include "module/app/camera/ar/QuveloARPlacementManager.h"
#include "module/app/camera/ar/RecordController.h"

namespace {

constexpr std::string_view colorPrefix = "COLOR_";

struct State {
    int holds = 0;
    /// It was seen before the framework came.
    engine::Ref<Quvelo::QuveloContext> hiddenAvatar;
    engine::Ref<KIVRA::StickerManager> session;
};
engine::Global<State> state;

/// What belongs to the former session stays with it, or goes.
void Leave(bool resetContents) {
    // Needs a present session. The camera lets go of its target in both cases, while background,
    // filter and placement are reset only on request. The controllers are used without a null
    // check, because Load equips each session that it stores.
    state->session->ArCamera().target = nullptr;
    if (!resetContents) return;
    const engine::SceneObject& session = state->session->Object();
    session.Get<IBgController>()->SetBackground({});
    session.Get<IFilterController>()->SetFilter({});
    session.Get<IPlacementController>()->Reset();
}

// A session that comes back keeps the controllers it has, so nothing is added twice.
void Equip(engine::SceneObject& session) {
    session.GetOrAdd<RenderController>();
    session.GetOrAdd<BgController>();
    session.GetOrAdd<FilterController>();
    session.GetOrAdd<RecordController>();
    session.GetOrAdd<VideoController>();
    session.GetOrAdd<MusicController>();
    session.GetOrAdd<QuveloARPlacementManager>();
}

}  // namespace

// --- Colours ---------------------------------------------------------------------------------------

Backdrop Backdrop::Of(engine::Color color) {
    return {.id = ColorId::ConvertToBgId(color), .color = color};
}

std::string ColorId::ConvertToBgId(engine::Color color) {
    // Rounded down, as stored ids are; the remainder is what a parsed colour may lack.
    auto digits = [](float part) {
        // A parsed 127/255 may come out as 126.99999 after the multiplication and would be cut to
        // 126; the remainder lifts it back to 127. It is too small to change a true fraction: 0.5
        // gives 127.501 and stays 127. The top value, 255.001, still fits a byte.
        constexpr float remainder = 0.001F;
        return uint8_t(std::clamp(part, 0.0F, 1.0F) * 255 + remainder);
    };
    engine::Color32 bytes(digits(color.r), digits(color.g), digits(color.b), digits(color.a));
    return std::string(colorPrefix) + engine::Text::Lower(engine::Color(bytes).Hex());
}

std::optional<engine::Color> ColorId::ParseToColor(std::string_view digits) {
    // Takes RGB or RGBA with two digits for each part; short forms with three digits are refused.
    if (digits.size() != 6 && digits.size() != 8) return std::nullopt;
    return engine::Color::Parse("#" + std::string(digits));
}

std::optional<engine::Color> ColorId::Read(std::string_view id) {
    if (!id.starts_with(colorPrefix)) return std::nullopt;
    return ParseToColor(id.substr(colorPrefix.size()));
}

// --- The framework ---------------------------------------------------------------------------------

KivraAdapter::Hold::Hold() {
    if (state->holds++ > 0) return;
    auto* avatar = MainAvatar::MainContext();
    // Read before ShowMainContext(false) hides the avatar. That call also has to stay on the left
    // of the || below: with isSeen first, a visible avatar would end the evaluation and would not
    // be hidden.
    const bool isSeen = avatar && avatar->IsVisible();
    // Who is just being dressed isn't seen yet.
    const bool isShown = MainAvatar::ShowMainContext(false) || isSeen;
    // Kept only if the avatar was shown, so that the last Hold doesn't reveal one that was hidden
    // before.
    state->hiddenAvatar = isShown ? avatar : nullptr;
    engine::SceneObject& root = engine::SceneObject::Create("KIVRA");
    root.Survive();
    root.Add<KIVRA::ACApp>();
}

KivraAdapter::Hold::~Hold() {
    if (--state->holds > 0) return;
    // The framework may have gone already; the avatar returns in either case, after the closing.
    if (auto* app = KIVRA::ACApp::Instance()) app->CloseKivra();
    if (state->hiddenAvatar) MainAvatar::ShowMainContext(true);
}

engine::SceneObject* KivraAdapter::Session() {
    return state->session ? &state->session->Object() : nullptr;
}

engine::RoutineOf<bool> KivraAdapter::Load(KIVRA::Wish wish) {
    KIVRA::ACApp* app = KIVRA::ACApp::Instance();
    if (!app) co_return false;
    bool hasSession = !KIVRA::SessionOf(KIVRA::StatusOf(wish)).empty();
    // A wish that leads to no session leaves the present one untouched. This has to come before
    // the next line, which moves the wish away.
    if (hasSession && state->session) Leave(wish.resetPrevContents);
    engine::Ref<KIVRA::StickerManager> session(co_await app->LoadSticker(std::move(wish)));
    if (!session) co_return false;
    state->session = session;
    Equip(session->Object());
    Get<IRenderController>()->HasRenderDirty = false;
    // The controllers are in place before the wait. If the preparation fails the result is false,
    // yet the new session stays the present one.
    auto prepared = co_await session->Prepared();
    co_return bool(prepared);
}

engine::RoutineHandle KivraAdapter::Start(engine::Routine routine) {
    // The routine runs tied to the framework's object. Without a framework it is dropped unstarted
    // and the handle is empty.
    KIVRA::ACApp* app = KIVRA::ACApp::Instance();
    return app ? engine::Dispatcher::Start(std::move(routine), *app) : engine::RoutineHandle();
}
