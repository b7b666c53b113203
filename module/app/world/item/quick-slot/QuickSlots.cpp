/*
 * Holds the local user's quick slots in memory and keeps them in step with an option on the world
 * server. When the local player appears, Load() asks for that option until an answer comes, and
 * OnLoaded() takes the first answer and raises the change event. Save() replaces the slots, tells
 * the listeners at once and then sends them as one text. Open() and Take() connect other screens
 * with the editor popup, which is looked up anew at each call.
 */
#include "module/app/world/item/quick-slot/QuickSlots.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/phone/Retry.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/item/WorldActionPreviewPopup.h"
#include "module/app/world/item/quick-slot/WorldQuickSlotManageController.h"

ENGINE_COMPONENT(QuveloWorld::QuickSlots, "QuveloWorld.QuickSlots")

namespace QuveloWorld {

namespace {
constexpr const char* option = "QuickSlots";
}

QuickSlots::Slots QuickSlots::Parse(std::string_view text) {
    Slots slots;
    auto parts = engine::Text::Split(text, ',');
    // Eight parts need seven commas. A text with six of them has seven parts and leaves all slots
    // empty, instead of filling some and guessing at the rest.
    if (parts.size() != count) return slots;
    for (size_t i = 0; i < count; ++i) slots[i] = Shortcut::Parse(parts[i]);
    return slots;
}

std::string QuickSlots::Text(const Slots& slots) {
    std::vector<std::string> parts;
    for (const Shortcut& slot : slots) parts.push_back(slot.Text());
    return engine::Text::Join(parts, ",");
}

void QuickSlots::OnPlayer(PlayerInfo& player) {
    if (player.IsLocal() && loading_.Done()) loading_ = Start(Load());
}

engine::Routine QuickSlots::Load() {
    Retry later;
    // isLoaded_ is looked at again after each wait, because Open() may have brought an answer
    // meanwhile. Then nothing is left to ask.
    while (!isLoaded_ && Static<World::RpcManager>::Instance()) {
        auto answer = co_await Static<World::RpcManager>::Instance()->GetOption();
        if (answer) co_return OnLoaded(*answer);
        co_await later;
    }
}

void QuickSlots::OnLoaded(const qwpb::ResGetOption& response) {
    // The user may have changed them since another answer.
    if (std::exchange(isLoaded_, true)) return;
    // If no option has this key, the slots stay as they are but count as loaded, so that the
    // editor can open.
    for (const qwpb::UserOption& each : response.options()) {
        if (each.key() == option) slots_ = Parse(each.value().svalue());
    }
    changed_.Raise();
}

void QuickSlots::Save(const Slots& slots, std::function<void()> saved) {
    slots_ = slots;
    changed_.Raise();
    auto* server = Static<World::RpcManager>::Instance();
    if (!server) return;
    qwpb::UserOption kept;
    kept.set_key(option);
    kept.mutable_value()->set_selector(qwcommonpb::VS_String);
    kept.mutable_value()->set_svalue(Text(slots));
    server->SetOption({kept}).Then(
        *this, [saved = std::move(saved)](const auto&) { saved(); }, OnRpcException());
}

// --- Filling them ----------------------------------------------------------------------------------

bool QuickSlots::IsEditing() const {
    return WorldBasePopup::FindActive<WorldQuickSlotManageController>() != nullptr;
}

void QuickSlots::Take(const Shortcut& shortcut) {
    auto* editor = WorldBasePopup::FindActive<WorldQuickSlotManageController>();
    if (editor) editor->Take(shortcut);
}

void QuickSlots::Open(int slot) {
    // Upright there are none.
    if (WorldFlags::Is(isPortraitMode)) return;
    // What isn't known would be overwritten.
    if (!isLoaded_) {
        auto* server = Static<World::RpcManager>::Instance();
        auto open = [this, slot](const qwpb::ResGetOption& response) {
            OnLoaded(response);
            // OnLoaded() has set isLoaded_ by now, so this second call gets past the question and
            // can't go round in circles. It also checks the screen's direction again, which may
            // have changed during the wait.
            Open(slot);
        };
        if (server) server->GetOption().Then(*this, open, OnRpcException());
        return;
    }
    if (IsEditing()) return;
    WorldBasePopup::CloseActive<WorldActionPreviewPopup>();
    WorldQuickSlotManageController::Open(*this, slot);
}

}  // namespace QuveloWorld
