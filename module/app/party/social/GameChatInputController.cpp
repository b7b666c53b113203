/*
 * Opens the text input when "ChatInput" is pressed and sends the trimmed line to the party's room.
 * A press starts Write, which waits for the text and passes it to Send. If the call fails, the
 * line is kept in unsent_, and the next Write offers it again.
 */
#include "module/app/party/social/GameChatInputController.h"

#include <optional>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/party/screen/GameStateController.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world/chat/AskText.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldPopupUIController.h"

ENGINE_COMPONENT(QuveloParty::GameChatInputController, "QuveloParty.GameChatInputController")

namespace QuveloParty {

using State = GameStateController::State;

void GameChatInputController::Init() {
    if (auto* states = Find<GameStateController>()) {
        states->onChangeState.Add(*this, [this](State, State next) {
            // The bar goes, and with it what isn't sent yet.
            if (next == State::READY || next == State::MAX) writing_.Stop();
        });
    }
    QuveloWorld::WorldButtonBind::Pressed("ChatInput").Add(*this, [this] {
        auto* lobby = World::Connector::instance();
        // Guests have read why not.
        if (lobby && lobby->NeedRegistration && lobby->NeedRegistration()) return;
        // Only one input runs at a time: a press while Write still waits is ignored.
        if (writing_.Done()) writing_ = Start(Write());
    });
}

engine::Routine GameChatInputController::Write() {
    QuveloWorld::WorldPopupUIController::ClosePanels();
    constexpr int longest = 200;
    std::string placeholder = MasterData::WorldLocalization::Get("QW_Chat_Placeholder");
    std::optional<std::string> text = co_await QuveloWorld::AskText(
        {.text = unsent_, .placeholder = placeholder, .limit = longest});
    // No value means that nothing was entered, and then an earlier unsent line is kept for the
    // next time. An entered line replaces it, even an empty one.
    if (text) unsent_.clear();
    if (text) Send(engine::Text::Trim(*text));
}

void GameChatInputController::Send(const std::string& text) {
    // A line of blanks is empty after trimming and goes no further.
    if (text.empty() || !Dispatcher()) return;
    // The line comes back from the room.
    Dispatcher()->rpcManager().Chat(text).Then(
        *this, {}, [this, text](const engine::RpcStatus& status, const std::string& label) {
            // Runs when the call fails; the empty handler before it is for success.
            unsent_ = text;
            OnRpcException()(status, label);
        });
}

}  // namespace QuveloParty
