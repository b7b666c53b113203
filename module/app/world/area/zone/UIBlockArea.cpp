/*
 * Keeps which HUD buttons are blocked for the local user, in one state shared by areas and
 * BlockedButton components. Both change that state and then raise Changed(), on which listeners
 * ask Message() again. It answers nothing for a free button, and a text, perhaps empty, for a
 * blocked one.
 */
#include "module/app/world/area/zone/UIBlockArea.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/app/world-network/connection/Account.h"

ENGINE_ENUM(QuveloWorld::UIBlockSetting::Id, None, WaterPark)
ENGINE_ENUM(QuveloWorld::UIBlockSetting::UIType, None, Jump, Gesture)
ENGINE_RECORD(QuveloWorld::UIBlockSetting::Setting, type, blockMsg)
ENGINE_COMPONENT(QuveloWorld::UIBlockSetting, "QuveloWorld.UIBlockSetting", id, settings)
ENGINE_COMPONENT(QuveloWorld::BlockedButton, "QuveloWorld.BlockedButton", button)
ENGINE_COMPONENT(QuveloWorld::UIBlockArea, "QuveloWorld.UIBlockArea", setting)

namespace QuveloWorld {

namespace {

struct State {
    /// Where the user is, the latest last.
    std::vector<engine::Ref<UIBlockArea>> around;
    // Holds one entry for each enabled BlockedButton, so a button blocked twice stays blocked
    // until both are disabled.
    std::vector<UIBlockSetting::UIType> blocked;
    engine::Event<> changed;
};
engine::Global<State> state;

void Leave(const UIBlockArea& area) {
    // Also clears out areas that no longer exist.
    std::erase_if(state->around, [&](const auto& other) { return !other || other.Get() == &area; });
}

}  // namespace

engine::Event<>& UIBlockArea::Changed() { return state->changed; }

std::optional<std::string> UIBlockArea::Message(UIBlockSetting::UIType button) {
    for (auto area = state->around.rbegin(); area != state->around.rend(); ++area) {
        if (!*area) continue;
        for (const auto& blocked : (*area)->setting->settings) {
            if (blocked.type == button) return blocked.blockMsg;
        }
        // Only the latest area still there counts. If it blocks just Gesture, an older one around
        // it that blocks Jump has no say.
        break;
    }
    return std::ranges::count(state->blocked, button) > 0 ? std::optional<std::string>("")
                                                          : std::nullopt;
}

void BlockedButton::OnEnable() {
    state->blocked.push_back(button);
    UIBlockArea::Changed().Raise();
}

void BlockedButton::OnDisable() {
    state->blocked.erase(std::ranges::find(state->blocked, button));
    UIBlockArea::Changed().Raise();
}

void UIBlockArea::OnTriggerAreaEnter(engine::Collider& /*other*/, PlayerInfo* player) {
    if (!setting || !player || !player->IsLocal()) return;
    // Taken out first, so that entering again moves the area to the end instead of listing it
    // twice.
    Leave(*this);
    state->around.emplace_back(*this);
    Changed().Raise();
}

void UIBlockArea::OnTriggerAreaExit(engine::Collider& /*other*/, PlayerInfo* player) {
    if (player && player->IsLocal()) OnUsersForgotten();
}

void UIBlockArea::OnUsersForgotten() {
    // As long as Users() still lists the user, the area keeps blocking.
    if (!setting || Users().contains(VezeZurozu::Net::Account::id())) return;
    Leave(*this);
    Changed().Raise();
}

}  // namespace QuveloWorld
