/*
 * Turns events of the party into lines of its chat log: players who enter or leave, the countdown
 * starting or stopping, and the result of each round. Init subscribes to the rounds and to the
 * room's channels, and the handlers write through AddNotice or AddPassage. The round number comes
 * with the ready event and is kept in round_ until the result is shown.
 */
#include "module/app/party/social/GameChatLogController.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/party/hub/Rounds.h"
#include "module/app/room-common/IChatLog.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/events/GameStateEvents.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(QuveloParty::GameChatLogController, "QuveloParty.GameChatLogController")

namespace QuveloParty {

void GameChatLogController::Init() {
    if (auto* rounds = Find<Rounds>()) {
        // The number is passed by value, so a next game that sets round_ during the waits doesn't
        // change the lines of this one.
        rounds->onShowPartyGameResult.Add(
            *this, [this](auto&, bool isFinal) { Start(AddRoundMessage(round_, isFinal)); });
    }
    // Round results are heard even without a dispatcher; everything below needs its channels.
    if (!Dispatcher()) return;
    Channel<Party::EnterEvent>()->handler.Add(*this, [this](const RoomMember& member, double) {
        AddPassage("QG_ChattingLog_Enter_User", member.id);
    });
    Channel<Party::ExitEvent>()->handler.Add(*this, [this](const std::string& user, int) {
        AddPassage("QG_ChattingLog_Exit_User", user);
    });
    Channel<Party::GameState_StartCountDownEvent>()->handler.Add(
        *this, [this](auto) { AddNotice(Localization::Get("QG_ChattingLog_GameStart")); });
    Channel<Party::GameState_StopCountDownEvent>()->handler.Add(
        *this, [this](auto) { AddNotice(Localization::Get("QG_ChattingLog_PartyWaiting")); });
    // A slow device may never load the game.
    Channel<Party::GameState_ReadyToStartEvent>()->handler.Add(
        *this, [this](auto, const qwpb::DEPartyGameInfo* info) {
            // Without info the last known number stands.
            if (info) round_ = info->currentround();
        });
}

void GameChatLogController::AddNotice(const std::string& text) const {
    if (auto* log = Find<IChatLog>()) {
        log->AddMessage({.type = GameChatLog::Type::System,
                         .colorType = GameChatLog::MessageColor::System,
                         .message = text,
                         .isLocal = true});
    }
}

void GameChatLogController::AddPassage(const std::string& key, const std::string& user) const {
    auto* log = Find<IChatLog>();
    // The user's own coming and going isn't logged.
    if (!log || Account::IsMe(user)) return;
    log->AddMessage({.type = GameChatLog::Type::Join,
                     .colorType = GameChatLog::MessageColor::Join,
                     .message = Localization::Get(key, GetUserName(user))});
}

// After round 2 the result line for 2 comes half a second later, and the line that announces 3 two
// seconds after that. A final result gets a single closing line, since no round follows.
engine::Routine GameChatLogController::AddRoundMessage(int round, bool isFinal) {
    co_await engine::Seconds(0.5);
    if (isFinal) co_return AddNotice(Localization::Get("QG_ChattingLog_Round_Last"));
    AddNotice(Localization::Get("QG_ChattingLog_Round_Result", round));
    co_await engine::Seconds(2);
    AddNotice(Localization::Get("QG_ChattingLog_Round_Next", round + 1));
}

}  // namespace QuveloParty
