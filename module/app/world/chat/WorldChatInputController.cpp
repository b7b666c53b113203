/*
 * Lets the user write a line of chat and sends it to the room. A press on the input bar starts
 * Write, which waits for the text and passes it to Send. writing_ holds the one routine that may
 * run, and unsent_ a text that the server didn't take, offered again at the next press. Two
 * watches stop the writing when its place or its audience is gone.
 */
#include "module/app/world/chat/WorldChatInputController.h"

#include <optional>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world/chat/AskText.h"
#include "module/app/world/room/IWorldHud.h"
#include "module/app/world/room/QuestCheck.h"
#include "module/app/world/room/WorldAmplitudeSender.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldPopupUIController.h"

ENGINE_COMPONENT(QuveloWorld::WorldChatInputController, "QuveloWorld.WorldChatInputController")

namespace QuveloWorld {

void WorldChatInputController::Init() {
    WorldButtonBind::Pressed("ChatInput").Add(*this, [this] {
        auto* lobby = World::Connector::instance();
        // It has asked the user to sign up.
        if (lobby && lobby->NeedRegistration && lobby->NeedRegistration()) return;
        // A press while the user is still writing is ignored, so there is never a second keyboard.
        if (writing_.Done()) writing_ = Start(Write());
    });
    engine::Watch(
        *this, [] { return WorldFlags::Is(isOneToOne); },
        [this](bool isPrivate) {
            // Only the end of a private talk matters; its start stops nothing.
            if (isPrivate) return;
            // What was meant for one isn't said to all.
            writing_.Stop();
            unsent_.clear();
        },
        engine::First::Skip);
    // It would lie over the duel that has begun.
    engine::Watch(
        *this,
        [this] {
            // Looked up only while somebody writes. Without a hud the answer is false, and the
            // writing goes on.
            auto* hud = writing_.Done() ? nullptr : Find<IWorldHud>();
            return hud && !hud->Has("ChatInput");
        },
        [this](bool hasNoBar) {
            // unsent_ stays here, unlike after a private talk, since the audience is still the
            // same.
            if (hasNoBar) writing_.Stop();
        },
        engine::First::Skip);
}

engine::Routine WorldChatInputController::Write() {
    // The keyboard would cover them.
    WorldPopupUIController::ClosePanels();
    constexpr int longest = 200;
    std::string placeholder = MasterData::WorldLocalization::Get("QW_Chat_Placeholder");
    std::optional<std::string> text =
        co_await AskText({.text = unsent_, .placeholder = placeholder, .limit = longest});
    // Cleared before Send, which fills it again on failure. Without a text the old one is kept for
    // the next time.
    if (text) unsent_.clear();
    // Mere spaces become an empty text, which Send drops.
    if (text) Send(engine::Text::Trim(*text));
}

void WorldChatInputController::Send(const std::string& text) {
    auto* server = Static<World::RpcManager>::Instance();
    if (text.empty() || !server) return;
    // The line comes back from the room. When it can't, the user should know.
    server->Chat(text).Then(
        *this, [](const auto&) { CheckQuests("chat"); },
        [this, text](const engine::RpcStatus& status, const std::string& label) {
            // Kept without the spaces around it, and then the usual handling of errors follows.
            unsent_ = text;
            OnRpcException()(status, label);
        });
    // Counted as soon as it is sent, without waiting for the answer.
    if (auto* statistics = Find<WorldAmplitudeSender>()) statistics->UserChats();
}

}  // namespace QuveloWorld
