/*
 * Decides what the user is told when a call or the line fails, and carries an attempt to return to
 * the same room. Codes go through a table, filled in Init, which calls back here to show popups,
 * leave or reload. TryReconnect starts an attempt, OnRecovered enters the room again, and the
 * user's own enter event ends it. The attempt holds the loading screen, so whatever takes the user
 * elsewhere has to end it first. Each attempt has a number, by which late callbacks are recognised
 * and dropped.
 */
#include "module/app/world/hub/Errors.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/content/Velnar.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-protocol/ServerCodes.h"
#include "module/app/world/capture/WorldCameraPopup.h"
#include "module/app/world/capture/WorldCaptureResultController.h"
#include "module/app/world/hub/RoomEntry.h"
#include "module/app/world/lobby/NewRooms.h"
#include "module/app/world/quest/WorldQuestManager.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::Errors, "QuveloWorld.Errors")

namespace QuveloWorld {

using engine::Format;
using engine::RpcStatus;
using VezeZurozu::Net::VELNAR;
using World::Connector;
using Table = VezeZurozu::Net::NetworkErrorsBase;

// The table is created first, since the entries and the enter handler both use it. The own entries
// follow the default ones.
void Errors::Init() {
    table_.emplace(*this, QuveloAnalyticsExtensions::SendAnalytics, false);
    table_->SetDefaultHandling();
    AddOwnEntries();
    if (auto* entries = Channel<World::EnterEvent>()) {
        entries->handler.Add(*this, [this](const RoomMember& member, double) {
            // Others come in all the time; only the user's own entry means that the return has
            // succeeded.
            if (!VezeZurozu::Net::Account::IsMe(member.id)) return;
            EndAttempt();
            // The line may break again at once: that is no repetition.
            table_->ResetLastError();
        });
    }
}

void Errors::Term() {
    // Drops the loading screen together with the attempt. A recovery callback that still arrives
    // finds no attempt and does nothing.
    EndAttempt();
    if (table_) table_->Dispose();
}

void Errors::AddOwnEntries() {
    using UI = Table::UI;
    auto forgetInvitation = [](const std::string&) { Connector::SetInvitationData({}); };
    // The entry is looked up when the error occurs, not when the table is filled, so it needn't
    // exist yet during Init.
    auto leave = [this] {
        if (auto* entry = Find<RoomEntry>()) entry->Leave();
    };
    // Only adapts leave to the signature of onHandling, which passes a string that isn't needed
    // here.
    auto leaveNow = [leave](const std::string&) { leave(); };
    auto openStore = [this] {
        LiveConfig::current(QuveloRuntimeSettings::Active().worldAPIHost).OpenStore();
        table_->ExitRoom();
    };
    auto exit = [this] { table_->ExitRoom(); };
    auto refused = [](const std::string& user) {
        if (user.empty()) return;
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_Refused_Block",
                         VezeZurozu::Net::GetUserName(user), 5);
    };
    // The server knows better what has been done.
    auto loadQuests = [this] {
        if (auto* quests = Find<WorldQuestManager>()) quests->Load();
    };
    // An action under onHandling belongs to the error itself, one under onOK or onCancel to the
    // user's answer. So 10032 leaves without asking, while 10340 leaves once its message is
    // confirmed. For 10214 and 10216 both answers lead out of the room; OK opens the store first.
    const std::pair<const char*, Table::HandlingParam> entries[] = {
        {"10009",
         {.mode = UI::OK, .text = "QW_Popup_ServerError_Move", .onHandling = forgetInvitation}},
        {"10115",
         {.mode = UI::OK, .text = "QW_Popup_NotEnoughSpace", .onHandling = forgetInvitation}},
        {"10032", {.mode = UI::None, .onHandling = leaveNow}},
        {"10034", {.mode = UI::None, .onHandling = refused}},
        {"10042", ListIsFull()},
        {"10103", {.mode = UI::None}},
        {"10214",
         {.mode = UI::OKCancelCustomTitle,
          .title = "QW_ALERT_WAIT",
          .text = "QW_Alert_VersionUpdate",
          .onOK = openStore,
          .onCancel = exit}},
        {"10216",
         {.mode = UI::OKCancelCustomTitle,
          .title = "QW_ALERT_WAIT",
          .text = "QW_Alert_VersionUpdate",
          .onOK = openStore,
          .onCancel = exit}},
        {"10218",
         {.mode = UI::OKWIthCustomTitle,
          .title = "QW_ALERT_WAIT",
          .text = "QW_Alert_VersionDiffer",
          .onOK = exit}},
        {"10054", {.mode = UI::OK, .text = "QW_Toast_Quest_ServerError_1", .onOK = loadQuests}},
        {"10055", {.mode = UI::OK, .text = "QW_Toast_Quest_ServerError_2", .onOK = loadQuests}},
        {"10056", {.mode = UI::OK, .text = "QW_Toast_Quest_ServerError_3", .onOK = loadQuests}},
        {"10057", {.mode = UI::OK, .text = "QW_Toast_Quest_ServerError_4", .onOK = loadQuests}},
        {"10340", {.mode = UI::OK, .text = "JumpGame_PopUp_JoinFail_GamePlaying", .onOK = leave}},
        {"10343", {.mode = UI::OK, .text = "JumpPractice_Toast_WeeklyQuest_ServerError_1"}},
        {"10344", {.mode = UI::OK, .text = "JumpPractice_Toast_WeeklyQuest_ServerError_2"}},
        {"10345", {.mode = UI::OK, .text = "QW_Popup_ServerError_DataLode"}}};
    for (const auto& [code, handling] : entries) table_->SetUnknownHandling(code, handling);
    // For these codes the loading screen is to be taken down when the error comes, whatever
    // handling they have.
    for (std::string_view code :
         {Table::STREAMEXPIREDPLAY, Table::PINGTIMEOUT, Table::UNAVAILABLE}) {
        table_->SetHideLoadingOnError(code);
    }
}

void Errors::OnRpcException(const RpcStatus& status, const std::string& rpc,
                            const std::string& user) {
    // The table would lead out of the room.
    constexpr std::string_view full[] = {ServerCodes::noSpace, ServerCodes::fullForPlayers,
                                         ServerCodes::fullForWatchers};
    // The code counts only with an Unknown status, where the detail carries the server's code.
    // With any other status the same text goes on to TellFailedCall like every other failure.
    if (status.code == RpcStatus::Unknown && std::ranges::count(full, status.detail) > 0) {
        return WorldToast::Show(TOAST_PRESET::ERROR, "QW_Popup_NotEnoughSpace");
    }
    TellFailedCall(*table_, status, rpc, user);
}

// --- What the table asks for -----------------------------------------------------------------------

std::string Errors::roomAddressAndId() const {
    // Yields the address and the room id joined by a bar, such as \"host|42\". If the room, its
    // info or the dispatcher is missing the result is empty, never half an answer.
    auto* room = Find<IWorldRoom>();
    const qwcommonpb::RoomInfo* info = room ? room->roomInfo() : nullptr;
    return info && Dispatcher() ? Dispatcher()->rpcManager().address() + "|" + info->id()
                                : std::string();
}

// The result points into the player's registry entry, so it mustn't be kept beyond the player.
// Null for somebody who isn't registered.
const VezeZurozu::Net::RoomMember* Errors::Member(const std::string& userId) const {
    const PlayerInfo* player = WorldPlayerRegistry::Get(userId);
    return player ? &player->member : nullptr;
}

void Errors::OnSystemPopup(Popup popup) {
    // The loading screen of the attempt has to go before the popup comes, or the two would be up
    // together.
    EndAttempt();
    ErrorScreen::OnSystemPopup(std::move(popup));
}

void Errors::OnExit() {
    EndAttempt();
    // Leaving may take a while, so it runs as a routine and this call returns at once.
    Start(Leave({}));
}

engine::Routine Errors::Leave(std::function<void()> next) {
    // It goes once its film is shown.
    if (auto* camera = WorldBasePopup::FindActive<WorldCameraPopup>()) camera->TakeAway();
    // Both popups are looked up anew at each check, as either may appear or vanish during the
    // wait. The camera alone is enough to wait, which covers the time until its film is shown. A
    // result with nothing unsaved doesn't hold the user back.
    co_await engine::While([] {
        auto* taken = WorldBasePopup::FindActive<WorldCaptureResultController>();
        return WorldBasePopup::FindActive<WorldCameraPopup>() || (taken && taken->HasUnsavedWork());
    });
    // Looked up only after the wait, during which the entry may have gone. Without one, next isn't
    // called either.
    if (auto* entry = Find<RoomEntry>()) entry->Leave(std::move(next));
}

void Errors::OnBeforeExitToHome() {
    EndAttempt();
    // The server is told, but nobody waits for its answer: the way home doesn't depend on it.
    if (Dispatcher()) Dispatcher()->rpcManager().Exit().Then(engine::Always(), {}, {});
}

void Errors::OnErrorHandled(const std::string& code, const RpcStatus& status) {
    // Unknown stands for codes the server itself has sent. Only other failures are reported, with
    // the figures of the connection, and those need a dispatcher.
    if (status.code == RpcStatus::Unknown || !Dispatcher()) return;
    auto& rpc = Dispatcher()->rpcManager();
    int players = 0;
    int observers = 0;
    for (const std::string& user : WorldPlayerRegistry::Ids()) {
        // The condition picks which counter is raised: with five registered, three of whom play,
        // the report says Users:3 and Observers:2.
        ++(WorldPlayerRegistry::Get(user)->Plays() ? players : observers);
    }
    VELNAR::Send(
        "Network: " + code + (IsReconnecting() ? "(recovering)" : ""),
        Format(
            "{0},Channel:{1},Avg:{2:F5},Min:{3:F5},Max:{4:F5},MaxRpc:{5},Latency:{6:F5},Users:{7},"
            "Observers:{8}",
            status.code, rpc.channelState(), rpc.avgResponseTime(), rpc.minResponseTime,
            rpc.maxResponseTime, rpc.maxResponseTimeRpc, Dispatcher()->serverTime().latency(),
            players, observers));
}

// --- Coming back -----------------------------------------------------------------------------------

bool Errors::TryReconnect(const RpcStatus& status) {
    auto* map = Find<IWorldMap>();
    // Returning makes sense only with a loaded map to stay in. Before that, false leaves it to the
    // caller to tell the user.
    bool canStay = map && map->mapLoader() && map->mapLoader()->isLoaded() && Dispatcher();
    // While one is running, what has gone wrong now is told.
    bool wasRunning = IsReconnecting();
    // Ends the old attempt even if no new one follows. Whether one was running has to be read
    // before this, as afterwards the answer would always be no.
    EndAttempt();
    if (!canStay || wasRunning) return false;
    if (auto* popups = WorldPopupUIController::Instance()) popups->CloseAll();
    // Numbers are never reused within this object. If attempt 1 is ended and 2 begins, a late
    // answer to 1 no longer matches and is ignored.
    int number = ++attempts_;
    attempt_.emplace(Attempt{number, status, Loading::Create("reconnect")});
    VELNAR::Breadcrumb("[Recover] (" + table_->lastErrorCode + ")");
    auto& rpc = Dispatcher()->rpcManager();
    // The network itself has noticed nothing: what was silent may be a dead line.
    if (status.code == RpcStatus::Unknown) rpc.Replace();
    // The answer may come after this component is gone, hence the Ref that is tested first. The
    // status is captured by value because the caller's reference won't last that long.
    rpc.Recover([self = engine::Ref(this), number, status](bool isBack) {
        if (self) self->OnRecovered(number, isBack, status);
    });
    return true;
}

void Errors::StopReconnecting() {
    // The status is copied on purpose: handling the failure can end the attempt, which would
    // destroy the original while it is still being read.
    if (attempt_) OnRecovered(attempt_->number, false, RpcStatus(attempt_->status));
}

// Reached from three sides: the answer of the recovery, StopReconnecting and the timer below. A
// failure doesn't end the attempt here; the popup or the exit that the table chooses does.
void Errors::OnRecovered(int number, bool isBack, const RpcStatus& status) {
    // Somebody has ended it meanwhile: the user has seen why.
    if (!attempt_ || attempt_->number != number) return;
    if (!isBack) {
        VELNAR::Breadcrumb(Format("[Recover] (FAILED,{0})", status.detail));
        // The table may have seen this status already when the line broke. Resetting keeps the
        // failure from being taken for a repetition.
        table_->ResetLastError();
        return table_->HandleErrors(status, {.rpc = "RecoverFailed"});
    }
    VELNAR::Breadcrumb("[Recover] (OK)");
    auto* entry = Find<RoomEntry>();
    const qwcommonpb::RoomInfo* room = entry ? entry->roomInfo() : nullptr;
    // With no room to go back into, nothing would ever end the attempt, and the loading screen
    // would stay.
    if (!room) return EndAttempt();
    entry->EnterExistRoom(Dispatcher()->rpcManager().address(), room->id(),
                          WorldPlayerRegistry::LastLocalPlayerPlayType());
    table_->SendErrorFerrow("recoverOk", "TryReconnect");
    // Some servers let one in and then say nothing.
    constexpr double patience = 30;
    // The timer isn't cancelled when the user gets in. It finds the attempt ended, or a newer
    // number, and does nothing: a timer of attempt 3 leaves attempt 4 alone. Otherwise the attempt
    // fails with the status that broke the line.
    engine::After(*this, patience, [this, number, status] { OnRecovered(number, false, status); });
}

void Errors::OnReconnect() {
    EndAttempt();
    auto* entry = Find<RoomEntry>();
    if (!entry) return;
    const qwcommonpb::RoomInfo* room = entry->roomInfo();
    // A map that has already been chosen takes precedence. Otherwise a new choice is made from the
    // present room, which must happen before leaving, while its info is still at hand.
    if (!Connector::selectedMapInfo() && room) {
        using Way = VezeZurozu::Net::WorldMapInfo::ENTER_ROOM_TYPE;
        std::string tags;
        // Tags are joined by single spaces with none in front: \"a\" and \"b\" become \"a b\".
        for (const std::string& tag : room->tags()) tags += (tags.empty() ? "" : " ") + tag;
        ChooseRoom({.type = room->type() == 0 ? Way::CREATE_PUBLIC_ROOM : Way::CREATE_SECRET_ROOM,
                    .maxUserCount = room->maxusercount(),
                    .roomTitle = room->title(),
                    .tags = tags,
                    .mapType = room->maptype(),
                    .mapCode = room->mapcode(),
                    .customMapId = room->mapid(),
                    .enableSpectator = room->enablespectator()},
                   VezeZurozu::Net::ReferrerType::RECONNECT);
    }
    // The scene is reloaded only after the room has been left, and so after the wait for unsaved
    // pictures as well.
    Start(Leave(ReloadScene));
}

}  // namespace QuveloWorld
