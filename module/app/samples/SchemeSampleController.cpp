/*
 * Lets developers type a link or a short command and run it inside the application. WatchGesture
 * records how many fingers are down and opens the page after the right order; Run then stores the
 * text and acts on it. Links are handed to the shell only after the popups have closed, and
 * OnStart brings back the last stored text.
 */
#include "module/app/samples/SchemeSampleController.h"

#include <array>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Input.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloServiceManager.h"
#include "module/QUVELO.API/economy/QuestRequests.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/home/games/PlayController.h"

ENGINE_COMPONENT(SchemeSampleController, "SchemeSampleController", debugObj)
ENGINE_CALLS(SchemeSampleController, OnURLSchemeButtonClicked)

namespace {

const engine::HeldKey lastKey("debug_last_scheme");

/// Numbers of fingers, the last one first.
using Touches = std::array<size_t, 7>;
// Reads the same in both directions, so storing the last count first makes no difference here. An
// order that isn't symmetric would have to be written backwards.
constexpr Touches gesture = {3, 4, 3, 5, 3, 4, 3};

bool IsForDevelopers() {
    const auto& settings = QuveloRuntimeSettings::Active();
    return settings.debugMode ||
           settings.runtimeMode != QuveloRuntimeSettings::RuntimeServiceMode::REAL;
}

}  // namespace

void SchemeSampleController::WatchGesture(const engine::Tracked& owner) {
    engine::Watch(
        owner, [] { return engine::Input::Touches().size(); },
        [touches = Touches()](size_t count) mutable {
            // Counts below three are not recorded, so placing the first fingers one by one doesn't
            // disturb the order.
            if (count < 3) return;
            // Moves the oldest count to the front, where the new one replaces it: after 3, a 4
            // gives {4, 3, 0, …}.
            std::ranges::rotate(touches, touches.end() - 1);
            touches.front() = count;
            if (touches != gesture || !IsForDevelopers()) return;
            PopupExtensions::OpenPopuphPage<SchemeSampleController>();
        });
}

void SchemeSampleController::OnStart() {
    PopupBase::OnStart();
    std::string last = NativePreference::GetString(lastKey);
    if (!last.empty()) debugObj->SetText(last);
}

void SchemeSampleController::OnURLSchemeButtonClicked() { Run(debugObj->Text()); }

void SchemeSampleController::Run(const std::string& text) {
    // Only for comparing. The text is stored and passed on as typed, since the rest of a link may
    // depend on case.
    std::string lower = engine::Text::Lower(text);
    if (lower.starts_with("quvelo://")) {
        Toast::Show(Toast::Type::Info, text);
        NativePreference::SetString(lastKey, text);
        // The text is captured by value because it has to outlive the page, which closes along
        // with the others.
        CloseAll([text] {
            engine::After(engine::Always(), 0,
                          [text] { NativeProxyService::OnOpenWithUrl(text, true); });
        });
    } else if (lower == "quest reset" || lower == "qr") {
        Toast::Show(Toast::Type::Info, "Quest Reset!");
        NativePreference::SetString(lastKey, text);
        namespace Service = Quvelo::Services::QuveloServiceManager;
        Service::SendAsync(Service::QuestResetRequest());
        // It still shows the former ones.
        OnPopupClosed()->Add(engine::Always(), [] {
            if (auto* quests = engine::Scenes::First<PlayController>()) quests->Close();
        });
        // Comes after the handler was added, so that the handler is in place when the page closes.
        Close();
    }
}
