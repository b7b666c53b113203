/*
 * Brings the user into a room through the stream dispatcher and out of it again, with the menu,
 * the back key and the search for another room in between. `Init` subscribes to exits, owner
 * changes and keys, and `Begin` then enters. The ways in end in `OnRoomConnected`, which passes
 * refusals to the error table or, during a reconnect, asks the user whether to go on. A search for
 * another room stores its result as the chosen room and then leaves this one. The flags
 * `isLeaving_` and `hasLeft_` keep late answers and repeated keys from acting on a room that is
 * being left.
 */
#include "module/app/world/hub/RoomEntry.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/content/Velnar.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/application/SceneChange.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/master-data/MapInfoRegistry.h"
#include "module/app/master-data/WorldContents.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/WorldProperties.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world-protocol/ServerCodes.h"
#include "module/app/world/avatar/AvatarClothes.h"
#include "module/app/world/hub/Errors.h"
#include "module/app/world/lobby/ILobby.h"
#include "module/app/world/lobby/NewRooms.h"
#include "module/app/world/lobby/WorldMenuMapInfoController.h"
#include "module/app/world/lobby/WorldMenuPopup.h"
#include "module/app/world/room/IActivity.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldLoadingPopup.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::RoomEntry, "QuveloWorld.RoomEntry", singleModeExit)

namespace QuveloWorld {

using engine::Format;
using VezeZurozu::Net::Account;
using VezeZurozu::Net::Debug;
using VezeZurozu::Net::ReferrerType;
using VezeZurozu::Net::VELNAR;
using VezeZurozu::Net::WorldMapInfo;
using World::Connector;

namespace {

const std::string& NameOf(PlayerInfo::PlayType type) {
    return qwcommonpb::RoomPlayType::Enum_Name(type);
}

constexpr const char* fallbackMap = "map/ClassRoomA";

void TellMenu(const char* button) {
    QuveloAnalyticsExtensions::SendAnalytics(
        "quveloworld.roommenu", {{"button", button}, {"region", Connector::ReferrerRegion()}},
        AnalyticsType::Ferrow);
}

// Every map type other than the official one is reported as custom.
void TellHowItWasHeld(const qwcommonpb::RoomInfo& room) {
    bool isOfficial = room.maptype() == qwcommonpb::MapType_Enum_Official;
    QuveloAnalyticsExtensions::SendAnalytics(
        "qw_screen_orientation",
        {{"screentype", WorldFlags::Is(isPortraitMode) ? "portrait" : "landscape"},
         {"place", room.mapcode()},
         {"maptype", isOfficial ? "official" : "custom"},
         {"roomtype", AccessName(room)}},
        AnalyticsType::Amplitude);
}

/// Who comes back after a broken line still has things on that are only tried on: they are nobody's own.
RoomVisitor Visitor() {
    // Without a local avatar or clothes of its own, as before the first entry, the connector's
    // visitor is used as it is.
    auto visitor = Connector::Visitor();
    auto* clothes = WorldPlayerRegistry::Local<AvatarClothes>();
    if (!clothes || !clothes->Own()) return visitor;
    // The name is written into a clone, so the avatar's own record stays as it was.
    Quvelo::QuveloMetadata own = clothes->Own()->Clone();
    own.Name = visitor.name;
    visitor.avatar = own.ToJSON();
    return visitor;
}

/// Lists that the user opens next don't offer what the server no longer has or lets in.
void ForgetMap(std::string_view code) {
    auto& maps = World::MapInfoRegistry::Instance();
    std::string chosen = Connector::selectedMapKey();
    if (code == ServerCodes::mapMissing) return maps.RemoveCache(chosen);
    // With any code but these two the map stays null and nothing changes. A blocked map is only
    // marked invalid, and an official one not even that.
    auto map = code == ServerCodes::mapBlocked ? maps.GetMapInfo(chosen) : nullptr;
    if (map && !map->IsOfficial()) map->SetInvalid();
}

}  // namespace

// The pointer belongs to the channel. `OnChangeOwner` puts another object in its place, so fetch
// it anew rather than keep it, above all across a `co_await`. It is null while there is no channel
// or no room.
const qwcommonpb::RoomInfo* RoomEntry::roomInfo() const {
    auto* channel = Channel<World::RoomInfoEvent>();
    return channel ? channel->room.get() : nullptr;
}

void RoomEntry::Init() {
    WorldFlags::Set(isSingleMode, WorldLobby::TheConnector().isSingleMode);
    if (auto* exits = Channel<World::ExitEvent>()) {
        exits->handler.Add(*this, [this](const std::string& user, int reason) {
            // The channel also tells of other users' exits, and those must not take this user out.
            if (!Account::IsMe(user)) return;
            VELNAR::Breadcrumb(Format("[ExitRoom] ({0})", reason));
            OnExit(reason);
        });
    }
    if (auto* owners = Channel<World::ChangeOwnerEvent>()) {
        owners->handler.Add(*this, [this](const std::string& owner) { OnChangeOwner(owner); });
    }
    // In a room the way out is `ExitRoom`, with its reports. Without one there is nothing to exit,
    // so it leaves directly.
    NativeProxyService::CloseAllEvent().Add(*this, [this] { roomInfo() ? ExitRoom() : Leave(); });
    engine::Watch(
        *this, engine::Input::BackKey,
        [this](bool isDown) {
            if (isDown) OnBackKeyDown();
        },
        engine::First::Skip);
    WorldButtonBind::Pressed("Menu").Add(*this, [this] {
        if (!isLeaving_) Start(OpenMenu());
    });
    // Only maps press these.
    WorldButtonBind::Pressed("ExitWorld").Add(*this, [this] { OnClickExitWorld(); });
    WorldButtonBind::Pressed("RandomRoom").Add(*this, [this] { OnClickRandomRoom(); });
}

void RoomEntry::OnChangeOwner(const std::string& owner) const {
    auto* channel = Channel<World::RoomInfoEvent>();
    if (!channel || !channel->room) return;
    // The room is copied, changed and swapped in, not edited in place. Whoever still holds the old
    // shared pointer goes on reading a consistent room with the old owner.
    auto room = std::make_shared<qwcommonpb::RoomInfo>(*channel->room);
    room->set_owner(owner);
    channel->room = room;
}

// --- Entering --------------------------------------------------------------------------------------

void RoomEntry::EnterRoom() {
    if (!Dispatcher()) return;
    // The order decides: an invitation comes before a kept room, and a kept room before the chosen
    // map. Each branch returns, so only one entry is started.
    if (auto invitation = Connector::GetInvitationData(true)) {
        Debug::Log("World Invite: TryGetInvitationData");
        VELNAR::Breadcrumb(Format("[EnterInviteRoom] ({0},{1},{2})", invitation->server,
                                  invitation->division, NameOf(invitation->playType)));
        // The invitation is copied into the step, because the local one is gone once this method
        // has returned.
        return Pursue([this, invitation = *invitation] {
            Dispatcher()->EnterInvitedRoom(
                invitation.server, invitation.division, invitation.playType, Connector::Visitor(),
                [this](const engine::RpcStatus& status) { OnRoomConnected(status); });
        });
    }
    auto* errors = Find<Errors>();
    // The kept room is taken only when there is no invitation. It is entered with the play type
    // the local player had last, so a spectator comes back as a spectator.
    if (auto kept = errors ? errors->Table().TakeCachedRoom() : std::nullopt) {
        Debug::Log("World Invite: TryGetCachedRoom");
        return Pursue([this, kept = *kept] {
            GoToRoom(kept.host, kept.id, WorldPlayerRegistry::LastLocalPlayerPlayType());
        });
    }
    // With neither an invitation, a kept room nor a chosen map there is nowhere to go.
    if (!Connector::selectedMapInfo()) return void(Start(RefuseEntry()));
    Pursue([this] {
        // Where only players may go, it says so by now.
        auto chosen = *Connector::selectedMapInfo();
        // An existing room is entered by its address and division. Every other type makes a new
        // room from the chosen settings.
        bool isThere = chosen.type == WorldMapInfo::ENTER_ROOM_TYPE::ENTER_EXIST_ROOM;
        isThere ? GoToRoom(chosen.address, chosen.division, PlayType(chosen.playType))
                : CreateRoom(chosen);
    });
}

engine::Routine RoomEntry::RefuseEntry() {
    constexpr float seconds = 10;
    // The answer isn't read: however the alert ends, the user leaves.
    co_await WorldSystemPopup::Ask(
        {.title = "QW_ALERT_WAIT", .text = "QW_Popup_ServerError_DataLode"}, seconds);
    Leave();
}

void RoomEntry::EnterExistRoom(const std::string& address, const std::string& division,
                               PlayType playType) {
    // The address and division are captured by value, since the references may no longer hold when
    // the entry begins.
    EnterAnew([=, this] { GoToRoom(address, division, playType); });
}

void RoomEntry::GoToRoom(const std::string& address, const std::string& division,
                         PlayType playType) {
    if (!Dispatcher()) return;
    VELNAR::Breadcrumb(Format("[EnterRoom] ({0},{1},{2})", address, division, NameOf(playType)));
    // Uses the local `Visitor`, not the connector's, because this is also the way back into a
    // room, when things may still be tried on.
    Dispatcher()->EnterRoom(address, division, playType, Visitor(),
                            [this](const engine::RpcStatus& status) { OnRoomConnected(status); });
}

void RoomEntry::CreateRoom(const WorldMapInfo& chosen) {
    // Whatever isn't a public room is created as a secret one.
    bool isPublic = chosen.type == WorldMapInfo::ENTER_ROOM_TYPE::CREATE_PUBLIC_ROOM;
    World::StreamDispatcher::NewRoom room{.title = chosen.roomTitle,
                                          .tags = chosen.tags,
                                          .mapType = qwcommonpb::MapType_Enum(chosen.mapType),
                                          .mapCode = chosen.mapCode,
                                          .customMapId = chosen.customMapId,
                                          .maxUserCount = chosen.maxUserCount,
                                          .enableSpectator = chosen.enableSpectator};
    VELNAR::Breadcrumb(Format("[{0}] ({1},{2})", isPublic ? "CreatePublicRoom" : "CreateSecretRoom",
                              Dispatcher()->rpcManager().address(), chosen.mapCode));
    // Both calls take the same arguments, so only the member function is chosen here and the call
    // is written once.
    auto create = isPublic ? &World::StreamDispatcher::CreatePublicRoom
                           : &World::StreamDispatcher::CreateSecretRoom;
    (Dispatcher()->*create)(Connector::Visitor(), room,
                            [this](const engine::RpcStatus& status) { OnRoomConnected(status); });
}

void RoomEntry::OnRoomConnected(const engine::RpcStatus& status) {
    // Who was let go is told why. What the stream says after that brings nobody back.
    if (hasLeft_) return;
    // This comes before the retry and the error handling below, so the map lists are right
    // whichever way the user goes on.
    if (!status.Success()) ForgetMap(status.detail);
    // Spectators aren't allowed in every shared room.
    auto referrer = Connector::referrerInfo();
    auto chosen = Connector::selectedMapInfo();
    if (status.detail == ServerCodes::noWatchers && referrer &&
        referrer->type == ReferrerType::INVITE_SHARE && chosen &&
        chosen->playType == qwcommonpb::RoomPlayType_Enum_Spectator) {
        // The play type is changed and stored before the second try. If that one is refused with
        // the same code, the type is no longer spectator, so this branch can't repeat and the
        // refusal goes on to the error handling.
        chosen->playType = qwcommonpb::RoomPlayType_Enum_Player;
        Connector::SetSelectedMapInfo(chosen);
        return GoToRoom(chosen->address, chosen->division, PlayType(chosen->playType));
    }
    auto* errors = Find<Errors>();
    // A status that `TakeStatus` has dealt with needs nothing more, and without `Errors` there is
    // no table to turn to.
    if (TakeStatus(status) || !errors) return;
    if (!errors->IsReconnecting()) {
        return errors->Table().HandleEntryFailure(status, "EnterStream");
    }
    // The attempt is ended before the user is asked. Otherwise the back key would still count as a
    // wish to stop reconnecting.
    errors->EndAttempt();
    Start(EndWayBack(status));
}

/// Some refusals are only told, or not even that. Nobody stays where nothing happens any more.
engine::Routine RoomEntry::EndWayBack(engine::RpcStatus status) {
    bool goesOn = co_await AskAgain(std::move(status));
    auto* errors = Find<Errors>();
    // The user may have begun to leave while the question was open, so the flag and the errors are
    // looked at only after the wait.
    if (isLeaving_ || !errors) co_return;
    goesOn ? errors->Table().ReenterRoom() : Leave();
}

engine::RoutineOf<bool> RoomEntry::AskAgain(engine::RpcStatus status) {
    auto* errors = Find<Errors>();
    // Without `Errors` nothing is asked and the answer is false, which `EndWayBack` takes as a
    // wish to leave.
    co_return errors&& co_await errors->AskAgain(errors->Table(), std::move(status));
}

// --- Any other room --------------------------------------------------------------------------------

void RoomEntry::QuickEnterRoom(std::function<void()> createRoom, const std::string& mapCode) {
    if (!Dispatcher()) return;
    qwcommonpb::RoomOption wanted;
    wanted.set_access(qwcommonpb::RA_Public);
    wanted.set_maxusercount(World::LobbyFeatures::Now().roomCapacity(mapCode));
    wanted.set_mapcode(mapCode);
    VELNAR::Breadcrumb(
        Format("[QuickEnterRoom] ({0},{1})", Dispatcher()->rpcManager().address(), mapCode));
    // The scope covers the screen and also marks this search: the answer compares its own pointer
    // with `search_` to learn whether it is still wanted.
    search_ = std::make_shared<Loading::LoadingScope>();
    // Noted before the search starts, since the search itself moves the manager to another
    // server's address.
    auto present = Dispatcher()->rpcManager().address();
    Dispatcher()->QuickEnterRoom(wanted).Then(
        *this,
        [this, createRoom = std::move(createRoom), search = search_, present](const auto& found) {
            // Who has ended the wait goes nowhere, and may look for another one by now.
            if (search != search_ || !search->IsThere()) {
                // A search that has failed has pointed nowhere, and another one may have by now.
                if (found) StayOn(present);
                return;
            }
            // A failed search and one that finds no division are treated alike. The cover stays up
            // here, because `CreateAnyRoom` takes it off once it knows the server for the new
            // room.
            if (!found || found->divisionid().empty()) {
                if (createRoom) createRoom();
                return;
            }
            search->Dispose();
            // A room that needs another version isn't entered. The user stays, so the address goes
            // back to the present server.
            if (!Connector::CheckMapVersion(found->minversion())) return StayOn(present);
            // The search has gone to the room's server, also when the answer names none.
            ChooseRoom({.mapCode = found->mapcode(),
                        .address = Dispatcher()->rpcManager().address(),
                        .division = found->divisionid(),
                        .playType = qwcommonpb::RoomPlayType_Enum_Player},
                       ReferrerType::QUICK_INGAME_RANDOM);
            // The choice must be stored before this. After the reload `EnterRoom` reads the
            // selected map and goes there.
            ExitRoom(ReloadScene);
        });
}

/// The search has pointed to another room's server. Links into this one name its own, and a lost line leads back there.
void RoomEntry::StayOn(const std::string& server) const {
    if (Dispatcher()) std::ignore = Dispatcher()->rpcManager().ChangeAddress(server);
}

void RoomEntry::OnClickRandomRoom() {
    // A second press during a search would replace `search_` and start a rival search, so it is
    // ignored.
    if (IsSearching()) return;
    // The empty map code accepts a public room of any map. Only when none is found is a new room
    // made, with the fallback map.
    QuickEnterRoom([this] { Start(CreateAnyRoom(fallbackMap)); }, "");
    TellMenu("quick");
}

void RoomEntry::ChangeRoom(const std::string& mapCode) {
    if (IsSearching()) return;
    // The same map is used for both steps: a public room of it is searched for, and if there is
    // none, a new one is created.
    QuickEnterRoom([this, mapCode] { Start(CreateAnyRoom(mapCode)); }, mapCode);
}

engine::Routine RoomEntry::CreateAnyRoom(std::string mapCode) {
    // Keeps hold of the scope it began with, since `search_` may point to another one after the
    // wait. It is disposed before the result is tested, so a failed call doesn't leave the screen
    // covered.
    const auto search = search_;
    auto server = co_await ServerOfNewRooms();
    search->Dispose();
    if (!server) {
        OnRpcException()(CallFailure(server.Error()), "server/get");
        co_return;
    }
    Connector& connector = WorldLobby::TheConnector();
    // Only the first keyword becomes the tag. An empty list gives an empty tag, as `front` may not
    // be called on it.
    auto keywords = connector.keywords();
    ChooseRoom({.type = WorldMapInfo::ENTER_ROOM_TYPE::CREATE_PUBLIC_ROOM,
                .maxUserCount = VezeZurozu::Net::WorldContents::GetDefaultRoomCapacity(mapCode),
                .roomTitle = connector.defaultSubject(),
                .tags = keywords.empty() ? std::string() : keywords.front(),
                .mapType = qwcommonpb::MapType_Enum_Official,
                .mapCode = mapCode},
               ReferrerType::CREATE);
    LeaveForNewRoom(*this, *server);
}

// --- Leaving ---------------------------------------------------------------------------------------

void RoomEntry::ExitRoom(std::function<void()> next) {
    // Calls that come while the user is already leaving skip this block, so the orientation is
    // reported once per exit.
    if (!isLeaving_) {
        if (roomInfo()) TellHowItWasHeld(*roomInfo());
        WorldLobby::TheConnector().isEnterTutorial = false;
    }
    // Without a network one comes into no other room.
    bool isOnline = engine::Device::Now().network != engine::Network::None;
    RoomLeaving::ExitRoom(isOnline ? std::move(next) : nullptr);
}

void RoomEntry::OnPause(bool paused) {
    VELNAR::Breadcrumb(Format("[ApplicationPause] ({0})", paused ? "True" : "False"));
}

void RoomEntry::OnQuit() {
    // An invitation goes before everything else in `EnterRoom`, so one left over would decide the
    // next entry.
    Connector::SetInvitationData({});
    if (Dispatcher()) Dispatcher()->rpcManager().Exit();
}

// Reasons listed in the table are told in a popup, and the answer decides the way out. Other
// reasons lead straight on: a map played alone goes to its own exit if that is valid, and the rest
// go on by unloading the world.
engine::Routine RoomEntry::HandleExitReason(int reason) {
    using Table = VezeZurozu::Net::NetworkErrorsBase;
    auto* errors = Find<Errors>();
    struct Told {
        int reason;
        std::string_view code;
        const char* text;
        const char* cancel;
        float seconds;
    };
    // Only the ping timeout has a cancel text, so only there does the user's answer make a
    // difference. `KICK` and `KICK_ALL` share the text and code but differ in the time given and
    // in where they lead.
    static constexpr Told told[] = {
        {World::ExitEvent::DUPLICATED, Table::DUPLICATED, "QW_Popup_ServerMsg_DuplicatedAccess", "",
         0},
        {World::ExitEvent::KICK_ALL, Table::KICK, "QW_Popup_ServerMsg_CheckServer", "", 15},
        {World::ExitEvent::PING_TIMEOUT, Table::PINGTIMEOUT, "QW_Popup_ServerError_Reconnect",
         "QW_COMMON_CONFIRM_CANCLE", 0},
        {World::ExitEvent::KICK, Table::KICK, "QW_Popup_ServerMsg_CheckServer", "", 0}};
    const Told* found = std::ranges::find(told, reason, &Told::reason);
    if (found == std::end(told) || !errors) {
        bool hasOwnExit = singleModeExit && singleModeExit->isValid();
        if (WorldFlags::Is(isSingleMode) && hasOwnExit) {
            singleModeExit->Invoke();
            co_return;
        }
        SceneChange::Onward("worldunload");
        co_return;
    }
    bool wasTimeout = reason == World::ExitEvent::PING_TIMEOUT;
    bool mayReconnect = wasTimeout && VezeZurozu::Net::WorldProperties::Instance().UseReconnect();
    // A reconnect is tried before any popup. If it starts, `hasLeft_` must be cleared, because
    // `OnRoomConnected` drops every answer while it is set.
    if (mayReconnect &&
        errors->TryReconnect({engine::RpcStatus::Unavailable, "ping timeout", {}})) {
        hasLeft_ = false;
        co_return;
    }
    auto answer = WorldSystemPopup::Ask({.title = Table::ServerErrorTitle(found->code),
                                         .text = found->text,
                                         .confirm = "QW_COMMON_CONFIRM_OK",
                                         .cancel = found->cancel},
                                        found->seconds);
    bool agreed = co_await answer;
    // The table leads out by `Leave`.
    hasLeft_ = false;
    if (reason == World::ExitEvent::DUPLICATED || wasTimeout) {
        errors->Table().SendErrorFerrow(found->code, "");
    }
    // A duplicated login and `KICK_ALL` lead home and leave the code with the connector. A timeout
    // leads back into the room if the user agrees. A declined timeout and a plain `KICK` only
    // leave the room.
    bool leavesWorlds =
        reason == World::ExitEvent::DUPLICATED || reason == World::ExitEvent::KICK_ALL;
    if (leavesWorlds) {
        WorldLobby::TheConnector().SetNetworkError(std::string(found->code));
        errors->Table().ExitToHome();
    } else if (wasTimeout && agreed) {
        errors->Table().ReenterRoom();
    } else {
        errors->Table().ExitRoom();
    }
}

// --- Keys and buttons ------------------------------------------------------------------------------

void RoomEntry::OnBackKeyDown() {
    // The key goes to the first that wants it: a visible popup, then a running reconnect, then a
    // pending wait, then the user's activity, and at last the question whether to leave.
    auto* popups = WorldPopupUIController::Instance();
    // What lies below a cover isn't meant.
    const bool isCovered = IsSearching() || WorldBasePopup::FindActive<WorldLoadingPopup>();
    // A system popup takes the key even while a cover is up.
    const bool isSeen = !isCovered || WorldBasePopup::FindActive<WorldSystemPopup>();
    auto* errors = Find<Errors>();
    const bool isReconnecting = errors && errors->IsReconnecting();
    if (isSeen && popups && popups->OnBackKeyDown()) {
        // What was closed waits for nothing any more.
        if (!isReconnecting) Loading::HideAllLoading();
        return;
    }
    // During a reconnect the key ends the attempt and doesn't ask about leaving.
    if (isReconnecting) return errors->StopReconnecting();
    if (isLeaving_) return;
    // What is under way goes on without the user.
    bool waits = Loading::HasLoading();
    Loading::HideAllLoading();
    // On the way in nobody sees that.
    if (waits && !WorldBasePopup::FindActive<WorldLoadingPopup>()) return;
    // Who plays something leaves that first.
    if (auto* activity = IActivity::OfUser()) return activity->AskToLeave();
    Start(AskToLeave());
}

engine::Routine RoomEntry::AskToLeave() {
    // In single mode the left side is already true, so no question is shown.
    bool leaves = WorldFlags::Is(isSingleMode) ||
                  co_await WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT",
                                                  .text = "QW_Popup_Exit_Room",
                                                  .confirm = "QW_Button_Exit",
                                                  .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    if (leaves) OnClickExitWorld();
}

engine::Routine RoomEntry::OpenMenu() {
    // The menu isn't stacked: while one is open, another press does nothing.
    if (WorldBasePopup::FindActive<WorldMenuPopup>()) co_return;
    auto* menu = WorldBasePopup::Create<WorldMenuPopup>(WorldBasePopup::LAYER::MENU);
    if (!menu) co_return;
    // The routine rests here until the user has chosen. An empty choice means that the menu was
    // closed without one.
    std::optional<RoomChoice> choice = co_await menu->Ask();
    if (!choice) co_return;
    auto* lobby = Find<ILobby>();
    switch (*choice) {
        case RoomChoice::MapInfo: {
            auto* page =
                WorldBasePopup::Create<WorldMenuMapInfoController>(WorldBasePopup::LAYER::MENU);
            if (!page || !roomInfo()) break;
            page->Show(*roomInfo());
            page->Open();
            TellMenu("mapinfo");
            break;
        }
        case RoomChoice::Share: {
            // Maps may put something else in its place.
            const auto& overrides = WorldButtonBind::overrides();
            // An override that returns true has taken over the press, and the usual handlers
            // aren't raised.
            if (!overrides || !overrides("RoomLink")) WorldButtonBind::Pressed("RoomLink").Raise();
            break;
        }
        case RoomChoice::FindRoom:
            if (lobby) lobby->FindRoom();
            TellMenu("filter");
            break;
        case RoomChoice::NewRoom:
            if (lobby) lobby->CreateRoom();
            TellMenu("create");
            break;
        // This and the next choice report their button in the methods they call, so `TellMenu`
        // isn't called here.
        case RoomChoice::AnotherRoom: OnClickRandomRoom(); break;
        case RoomChoice::Home: OnClickExitWorld(); break;
    }
}

void RoomEntry::OnClickExitWorld() {
    Connector& connector = WorldLobby::TheConnector();
    auto* map = Find<IWorldMap>();
    // Must be settled before `ExitRoom`, which clears `isEnterTutorial`. The present map is stored
    // as the previous one only outside the tutorial and when none is stored yet, so an earlier
    // value isn't overwritten.
    bool isKnown = connector.isEnterTutorial || !connector.prevMapCode.empty();
    if (!isKnown && map && map->mapLoader()) connector.prevMapCode = map->mapLoader()->mapName();
    ExitRoom();
    TellMenu("exit");
}

}  // namespace QuveloWorld
