/*
 * Runs the user's way from this room into another one as a single routine that opens panels and
 * waits for their answers. FindOne() goes from the search to the list to one room, and Join() and
 * Enter() check that room; MakeOne() asks for a new room and Create() gets a server for it. Both
 * ways end in Leave(), which records the chosen room and then leaves the present one. Until then
 * nothing has been given up, so each question can be declined. The bool of the inner routines
 * tells FindOne() whether to stop or to show the list again.
 */
#include "module/app/world/lobby/Lobby.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.API/WorldRoutes.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/lobby/NewRooms.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::Lobby, "QuveloWorld.Lobby")

namespace QuveloWorld {

using engine::Routine;
using VezeZurozu::Net::WorldContents;
using World::Connector;
using Kind = WorldMapInfo::ENTER_ROOM_TYPE;

namespace {

constexpr auto menu = WorldBasePopup::LAYER::MENU;

void TellSearch(const RoomSearch& search) {
    constexpr const char* types[] = {"official", "custom", "recent"};
    auto tag = [&search](size_t place) {
        // A search may have fewer than three tags. With one tag, tag2 and tag3 are sent as empty
        // texts.
        return place < search.tags.size() ? search.tags[place] : std::string();
    };
    QuveloAnalyticsExtensions::SendAnalytics(
        "quveloworld.filter.select",
        {{"space", "room"},
         {"maptype", types[size_t(search.maps.type)]},
         {"place", engine::Text::Join(search.maps.codes, ",")},
         {"title", search.title},
         {"tag1", tag(0)},
         {"tag2", tag(1)},
         {"tag3", tag(2)},
         {"maxnum", std::to_string(search.maxUserCount)},
         {"region", WorldLobby::TheConnector().serverSetting->Region()}},
        AnalyticsType::Ferrow);
}

}  // namespace

void Lobby::Go(Routine way) {
    // The old way is stopped first, so that the two don't both open panels.
    way_.Stop();
    way_ = Start(std::move(way));
}

// --- Finding one -----------------------------------------------------------------------------------

Routine Lobby::FindOne() {
    // Each panel leads back to the one before.
    while (true) {
        auto* search = WorldBasePopup::Create<WorldSearchRoomPopupController>(menu);
        if (!search) co_return;
        search->Show();
        auto wish = co_await search->Ask();
        if (!wish) co_return;
        TellSearch(*wish);
        while (true) {
            auto* result = WorldBasePopup::Create<WorldSearchRoomResultController>(menu);
            if (!result) co_return;
            result->Show(*wish);
            auto room = co_await result->Ask();
            // Another panel or the keyboard is there now.
            if (!room) co_return;
            // An empty id is a step back: the inner loop ends and the outer one shows the search
            // panel again.
            if (room->id.empty()) break;
            // True means that the way is over. False brings back the list with the same wish,
            // unless the user is busy with something else by now.
            if (co_await Join(*room) || WorldFlags::IsBusy()) co_return;
        }
    }
}

engine::RoutineOf<bool> Lobby::Join(TempDivisionInfo room) {
    auto* popup = WorldBasePopup::Create<WorldJoinRoomPopup>();
    // True although nobody joined, because false would send FindOne() round its loop again.
    if (!popup) co_return true;
    popup->Show(room);
    // It was listed a while ago.
    popup->OnClickRefresh();
    auto choice = co_await popup->Ask();
    if (!choice) co_return false;
    JoinWay way = choice->way;
    // Taken from the answer and not from the list, since the refresh may have brought another
    // address or other counts.
    room = choice->room;
    // Watchers have places of their own: with 2 of 5 taken one more can watch, however many are
    // playing.
    bool isFull =
        way == JoinWay::Watch ? room.spectatorCount >= room.maxSpectatorCount : room.IsFull();
    if (!isFull) co_return co_await Enter(room, way);
    bool makesOne = co_await WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT",
                                                    .text = "QW_Popup_NotEnoughSpace_CreateRoom",
                                                    .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    // Awaited here and not handed to Go(), which would stop way_, the very routine that this one
    // runs in. The search is over afterwards, even if the user gives up making a room.
    if (makesOne) co_await MakeOne();
    co_return makesOne;
}

engine::RoutineOf<bool> Lobby::Enter(TempDivisionInfo room, JoinWay way) {
    if (!co_await CanEnter(room.mapCode, room.maxUserCount)) co_return false;
    auto playType = way == JoinWay::Watch ? qwcommonpb::RoomPlayType_Enum_Spectator
                                          : qwcommonpb::RoomPlayType_Enum_Player;
    VezeZurozu::Net::KnownServers::Learn(room.serverAddress);
    Leave({.type = Kind::ENTER_EXIST_ROOM,
           .mapCode = room.mapCode,
           .address = room.serverAddress,
           .division = room.id,
           .enableSpectator = room.enableSpectator,
           .playType = playType},
          ReferrerType::FILTER, false);
    co_return true;
}

// --- Making one ------------------------------------------------------------------------------------

Routine Lobby::MakeOne() {
    auto* map = Find<IWorldMap>();
    auto* loader = map ? map->mapLoader() : nullptr;
    auto* popup = WorldBasePopup::Create<WorldCreateRoomPopupController>(menu);
    if (!popup) co_return;
    auto* here = Find<IWorldRoom>();
    const qwcommonpb::RoomInfo* room = here ? here->roomInfo() : nullptr;
    // A copy, because the user may take long over the popup and the room's own record may change
    // or go meanwhile.
    const qwcommonpb::RoomInfo present = room ? *room : qwcommonpb::RoomInfo();
    popup->Show(loader ? loader->mapName() : "", present.maxusercount());
    auto wish = co_await popup->Ask();
    if (!wish) co_return;
    // The service may have been silent about a map by users that the user is on. The room knows it.
    bool isCustom = present.maptype() == qwcommonpb::MapType_Enum_Custom;
    // Filled in only if the wish is for the present map and has no id yet. Another map chosen in
    // the popup keeps what was found for it.
    if (isCustom && wish->room.customMapId.empty() && wish->room.mapCode == present.mapcode()) {
        wish->room.mapType = present.maptype();
        wish->room.customMapId = present.mapid();
        wish->setting.IsOfficial = false;
    }
    co_await Create(*wish);
}

Routine Lobby::Create(NewRoom wish) {
    // Whoever has to try again finds it as it was.
    World::RoomCreateSetting::Save(wish.setting);
    // Asked before Leave(), so that a failure keeps the user in this room and the earlier
    // selection as it was.
    auto server = co_await ServerOfNewRooms();
    if (!server) {
        OnRpcException()(CallFailure(server.Error()), "server/get");
        co_return;
    }
    Leave(wish.room, ReferrerType::CREATE, wish.isRecently, *server);
    Connector::SetInvites(wish.invites);
}

// --- Going there -----------------------------------------------------------------------------------

engine::RoutineOf<bool> Lobby::CanEnter(std::string mapCode, int32_t maxUserCount) {
    Map map = MapInfoRegistry::Instance().GetMapInfo(mapCode);
    // A map that the registry doesn't know passes both checks and goes straight on to the question
    // about the crowd.
    if (map && !map->IsValid()) {
        co_await WorldSystemPopup::Ask(
            {.title = "QW_ALERT_WAIT", .text = "QW_Lobby_EnterRoom_Blocked"});
        co_return false;
    }
    if (map && !Connector::CheckMapVersion(map->About().minVersion)) co_return false;
    co_return co_await AskAboutCrowd(std::move(mapCode), maxUserCount);
}

engine::RoutineOf<bool> Lobby::AskAboutCrowd(std::string mapCode, int32_t maxUserCount) {
    int32_t warning = WorldContents::GetWarningRoomCapacity(mapCode);
    // With a warning at 10, a room for 10 passes and one for 30 is asked about. A warning of 0
    // means that there is none.
    if (warning == 0 || maxUserCount <= warning) co_return true;
    co_return co_await WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT",
                                              .text = "QW_Lobby_Roomenter_Alert",
                                              .cancel = "QW_COMMON_CONFIRM_CANCLE"});
}

void Lobby::Leave(const WorldMapInfo& room, ReferrerType type, bool isRecently,
                  std::string server) {
    auto* here = Find<IWorldRoom>();
    if (!here || !Dispatcher()) return;
    // The choice has to be written before the room is left, because the scene that begins anew
    // goes by it.
    ChooseRoom(room, type, isRecently);
    LeaveForNewRoom(*here, server);
}

}  // namespace QuveloWorld
