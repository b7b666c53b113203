/*
 * Brings the user into a party room and handles the ways out of it. EnterRoom takes the first
 * target it finds: an invitation, a reserved room, the former party, or else a match from the
 * server. The attempts report to OnRoomConnected, which loads the block list on success, chooses
 * again if the server is unknown, and otherwise passes the status on to TakeStatus and then to
 * Errors. On the way out EndRoom stops the game and clears the players, HandleExitReason explains
 * an exit by the server, and Ask confirms one that the user wishes.
 */
#include "module/app/party/hub/RoomEntry.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/application/SceneChange.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/party/hub/Errors.h"
#include "module/app/party/hub/Players.h"
#include "module/app/party/hub/Rounds.h"
#include "module/app/party/screen/GameStateController.h"
#include "module/app/room-common/FailedCall.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/lobby/PartyConnector.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloParty::RoomEntry, "QuveloParty.RoomEntry")

namespace QuveloParty {

using engine::RpcStatus;
using Party::Connector;
using Party::ExitEvent;
using QuveloWorld::WorldSystemPopup;
using VezeZurozu::Net::Debug;
using Table = Party::NetworkErrors;

// Null until the channel has received a room. The pointer belongs to the channel, and a change of
// owner replaces the object behind it, so fetch it anew instead of keeping it.
const qwcommonpb::RoomInfo* RoomEntry::roomInfo() const {
    auto* channel = Channel<Party::RoomInfoEvent>();
    return channel ? channel->room.get() : nullptr;
}

void RoomEntry::Init() {
    if (auto* exits = Channel<ExitEvent>()) {
        exits->handler.Add(*this, [this](const std::string& user, int reason) {
            if (VezeZurozu::Net::Account::IsMe(user)) OnExit(reason);
        });
    }
    if (auto* owners = Channel<Party::ChangeOwnerEvent>()) {
        owners->handler.Add(*this, [this](const std::string& owner) {
            auto* channel = Channel<Party::RoomInfoEvent>();
            if (!channel || !channel->room) return;
            // The room is copied, changed and swapped in whole, so anyone who shares the old
            // object goes on reading consistent data with the old owner.
            auto room = std::make_shared<qwcommonpb::RoomInfo>(*channel->room);
            room->set_owner(owner);
            channel->room = room;
        });
    }
    if (auto* pauses = Channel<Party::PauseEvent>()) {
        pauses->handler.Add(*this, [](const std::string& message) {
            Toast::Show(Toast::Type::Error, Localization::Get(message));
        });
    }
    // With a known room the close request takes the regular exit; without one there is nothing to
    // exit from, and Leave is called directly.
    NativeProxyService::CloseAllEvent().Add(*this, [this] { roomInfo() ? ExitRoom() : Leave(); });
    engine::Watch(
        *this, engine::Input::BackKey,
        [this](bool isDown) {
            // Only the press counts; the release of the key also arrives here and is ignored.
            if (isDown) OnBackKeyDown();
        },
        engine::First::Skip);
}

// --- Entering --------------------------------------------------------------------------------------

void RoomEntry::EnterRoom() {
    // Taking the invitation uses it up. When OnRoomConnected calls EnterRoom again after an
    // unknown server, the choice therefore falls through to the next target instead of repeating
    // the same one.
    if (auto invitation = Connector::TakeInvitationData()) {
        return Pursue([this, to = *invitation] { EnterExistRoom(to.server, to.division); });
    }
    if (auto reserved = Connector::reservedRoomInfo()) {
        // Cleared before the attempt for the same reason: a reserved room is tried as a target
        // once.
        Connector::SetReservedRoomInfo(std::nullopt);
        return Pursue([this, to = *reserved] { EnterExistRoom(to.address, to.division); });
    }
    if (auto* errors = Find<Errors>()) former_ = errors->Table().TakeCachedRoom();
    // The test sits inside the callback, so a run of it reads former_ afresh: after GoBack has
    // succeeded and reset it, the next run asks for a match.
    Pursue([this] { former_ ? GoBack() : QuickEnterRoom(); });
}

/// Whatever keeps the user out of their former party, there are others.
void RoomEntry::GoBack() {
    if (!Dispatcher()) return;
    Dispatcher()->EnterRoom(former_->host, former_->id, World::Connector::Visitor(),
                            [this](const RpcStatus& status) {
                                if (status.Success()) former_.reset();
                                bool isWanted = status.code != RpcStatus::Cancelled && !isLeaving_;
                                // Refused means failed, not cancelled, not leaving, and the local
                                // player not in the room. A failure after the user got in is a
                                // lost connection instead and goes to OnRoomConnected. After a
                                // refusal former_ stays set.
                                bool isRefused = !status.Success() && isWanted && !IsIn();
                                isRefused ? QuickEnterRoom() : OnRoomConnected(status);
                            });
}

void RoomEntry::EnterExistRoom(const std::string& address, const std::string& division) {
    Debug::Log("GameController::EnterExistRoom()");
    if (!Dispatcher()) return;
    Dispatcher()->EnterRoom(address, division, World::Connector::Visitor(),
                            [this](const RpcStatus& status) { OnRoomConnected(status); });
}

void RoomEntry::QuickEnterRoom() {
    Debug::Log("GameController::QuickEnterRoom()");
    if (!Dispatcher()) return;
    Dispatcher()->MatchGame().Then(*this, [this](const engine::Result<std::string>& room) {
        // The former party may have been silent only for a while.
        if (IsIn() && VezeZurozu::Net::IsRoomConnected()) return;
        // Three outcomes: an id such as "r1" is entered, a successful answer with an empty id
        // becomes an Unknown status, and a failed call is turned into a status of its own.
        if (room && !room->empty()) return EnterExistRoom("", *room);
        OnRoomConnected(room ? RpcStatus{RpcStatus::Unknown, "", {}}
                             : VezeZurozu::Net::CallFailure(room.Error()));
    });
}

void RoomEntry::OnRoomConnected(const RpcStatus& status) {
    // Started without waiting for it, so entering isn't held up by the block list.
    if (status.code == RpcStatus::Ok) Start(LoadBlockUserList());
    // An invitation may name any server. Then there are other rooms.
    if (status.detail == "unknown server") return EnterRoom();
    auto* errors = Find<Errors>();
    // TakeStatus has the first say. Only a status that it doesn't take is handled as a failed
    // entry, and only if Errors exists.
    if (!TakeStatus(status) && errors)
        errors->Table().HandleEntryFailure(status, "PartyEnterStream");
}

engine::RoutineOf<bool> RoomEntry::AskAgain(RpcStatus status) {
    auto* errors = Find<Errors>();
    // Without Errors the answer is false. The status is a by-value parameter because the coroutine
    // may outlast the caller's object while the question is open.
    co_return errors&& co_await errors->AskAgain(errors->Table(), std::move(status));
}

/// The user may have changed it on another device.
engine::Routine RoomEntry::LoadBlockUserList() {
    // The party doesn't need that service: until it answers, the list that is known holds.
    constexpr float pause = 5;
    // Repeats until one call succeeds, with 5 seconds after each failure: two failures and a
    // success mean 10 seconds of pauses. A failure leaves the registry untouched.
    while (true) {
        auto blocked = co_await VezeZurozu::Net::ServiceLayer::Now().findMyBlockingList();
        if (blocked) co_return BlockUserRegistry::Set(*blocked);
        co_await engine::Seconds(pause);
    }
}

// --- Leaving ---------------------------------------------------------------------------------------

void RoomEntry::Restart() { ExitRoom(ReloadScene); }

void RoomEntry::OnQuit() {
    Connector::SetInvitationData("delete", "");
    // The exit call is sent without waiting for its result.
    if (Dispatcher()) Dispatcher()->rpcManager().Exit();
}

bool RoomEntry::HasCompany() const {
    // The registry includes the user, so company starts at two. Once the user is no longer in it,
    // the value saved by EndRoom answers.
    return IsIn() ? PartyGamePlayerRegistry::All().size() > 1 : hadCompany_;
}

void RoomEntry::EndRoom() {
    // Must be read before Clear empties the registry. If EndRoom runs again later, HasCompany
    // returns the saved value, which thus survives.
    hadCompany_ = HasCompany();
    if (auto* rounds = Find<Rounds>()) rounds->End();
    if (auto* players = Find<Players>()) players->Clear();
}

engine::Routine RoomEntry::HandleExitReason(int reason) {
    struct Told {
        int reason;
        std::string_view code;
        const char* text;
        const char* cancel = "";
        float seconds = 0;
    };
    constexpr const char* reconnect = "QG_Popup_ServerError_Reconnect";
    constexpr const char* closed = "QG_Popup_ServerMsg_CheckServer";
    constexpr const char* no = "QW_COMMON_CONFIRM_CANCLE";
    // A non-empty cancel text marks the reasons that offer a way back. KICK_ALL and KICK share
    // code and text; only KICK_ALL passes 15 seconds to the popup.
    static constexpr Told told[] = {
        {ExitEvent::DUPLICATED, Table::DUPLICATED, "QG_Popup_ServerMsg_DuplicatedAccess"},
        {ExitEvent::KICK_ALL, Table::KICK, closed, "", 15},
        {ExitEvent::PING_TIMEOUT, Table::PINGTIMEOUT, reconnect, no},
        {ExitEvent::KICK, Table::KICK, closed},
        {ExitEvent::GAME_TIMEOUT, Table::STATETIMEOUT, reconnect, no}};
    const Told* found = std::ranges::find(told, reason, &Told::reason);
    auto* errors = Find<Errors>();
    // A reason outside the table, or no Errors to act on it, leads onward without a popup.
    if (found == std::end(told) || !errors) {
        SceneChange::Onward("gameunload");
        co_return;
    }
    auto answer = WorldSystemPopup::Ask({.title = Table::ServerErrorTitle(found->code),
                                         .text = found->text,
                                         .cancel = found->cancel},
                                        found->seconds);
    bool agreed = co_await answer;
    // The table leads out by `Leave`.
    hasLeft_ = false;
    // Both kinds of kick carry the code KICK, so neither is reported.
    if (found->code != Table::KICK) errors->Table().SendErrorFerrow(found->code, "");
    auto* lobby = World::Connector::instance();
    if (lobby && found->code == Table::DUPLICATED) lobby->SetNetworkError(std::string(found->code));
    // With PING_TIMEOUT, agreeing leads to ReenterRoom and declining to ExitToHome. With
    // DUPLICATED no return is offered, so even a confirmed popup ends in ExitToHome.
    bool offersReturn = *found->cancel != '\0';
    // A party that didn't go on may never do.
    if (offersReturn && agreed && reason == ExitEvent::GAME_TIMEOUT)
        co_return errors->Table().EnterRoom();
    if (offersReturn && agreed) co_return errors->Table().ReenterRoom();
    errors->Table().ExitToHome();
}

// --- The user's wish -------------------------------------------------------------------------------

void RoomEntry::OnBackKeyDown() {
    auto* popups = QuveloWorld::WorldPopupUIController::Instance();
    // An open popup may consume the key; the question about leaving comes only if none did.
    if (!popups || !popups->OnBackKeyDown()) AskToLeave();
}

void RoomEntry::AskToLeave() {
    auto* state = Find<GameStateController>();
    // The flag isAsking_ keeps a second press from opening a second popup while the first awaits
    // its answer. Without a state controller nothing is asked.
    if (!isLeaving_ && !isAsking_ && state && state->MayExit()) Start(Ask());
}

engine::Routine RoomEntry::Ask() {
    isAsking_ = true;
    bool leaves = co_await WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT",
                                                  .text = "QG_Popup_Exit",
                                                  .confirm = "QW_Button_Exit",
                                                  .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    // Reset whatever the answer, so that a user who stays can be asked again.
    isAsking_ = false;
    if (leaves) ExitRoom();
}

}  // namespace QuveloParty
