/*
 * Turns events of the room into toasts, log lines, notices and statistics. Init subscribes to the
 * dispatcher's channels, and the first room info counts as entering: it keeps the map's code and
 * sends the statistics. OnMapLoaded builds on that, since it picks notices by the kept code and
 * reports the loading time if entering has asked for it.
 */
#include "module/app/world/hub/RoomNews.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.API/catalogue/QuveloNotices.h"
#include "module/QUVELO.API/economy/QuestRequests.h"
#include "module/QUVELO.Common/content/Velnar.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/MapInfoRegistry.h"
#include "module/app/room-common/IChatLog.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/LobbyFeatures.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world/people/Tutorials.h"
#include "module/app/world/screen/WorldNotices.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::RoomNews, "QuveloWorld.RoomNews")

namespace QuveloWorld {

namespace {

/// A notice's name may end in ":" and the maps that it is for.
bool IsForMap(const std::string& name, const std::string& mapCode) {
    // A name without a colon is for every map, an empty name for none.
    size_t colon = name.find(':');
    if (name.empty() || colon == std::string::npos) return !name.empty();
    std::string maps = engine::Text::Trim(name.substr(colon));
    // The colon is still part of maps, so a size below 2 means that nothing follows it, and the
    // notice is for every map. "sale:" gives ":" and fits everywhere; "sale:Beach" gives ":Beach"
    // and fits the code "Beach".
    return maps.size() < 2 || maps.contains(mapCode);
}

std::string ToLogString(ReferrerType type) {
    // The type's number is the index, so the order here must follow the values of ReferrerType: 3
    // gives "quick". A number outside the list, a negative one too once it is a size_t, gives "".
    constexpr const char* names[] = {
        "invite",
        "invite_share",
        "create",
        "quick",
        "filter",
        "entry",
        "reconnect",
        "friends_select",
        "quick_worldLobby",
        "quick_mapDetails",
        "quick_roomList",
        "quick_inGamePortal",
        "quick_inGameRandom",
        "worldLobby_roomList_card",
        "worldLobby_letsPlayGame_card",
    };
    return size_t(type) < std::size(names) ? names[size_t(type)] : "";
}

// An event map that is also new counts as "event". A code that the registry doesn't know gives
// "none".
std::string BadgeOf(const std::string& mapCode) {
    auto map = World::MapInfoRegistry::Instance().GetMapInfo(mapCode);
    if (!map) return "none";
    return map->About().isEvent ? "event" : map->About().isNew ? "new" : "none";
}

// A negative start counts as no download: start -1 gives dlTime 0, start 10 and end 14 give 4. The
// total runs from the start of entering until this call, so it must be made when the map is there.
void TellHowLongItTook(const std::string& mapCode) {
    float start = World::Connector::DownloadStartTime();
    float download = start < 0 ? 0 : World::Connector::DownloadEndTime() - start;
    double all = engine::Time::Real() - World::Connector::EnterStartTime();
    engine::Json times = engine::Json::Object();
    times.Set("place", mapCode).Set("totalStartupTime", all).Set("dlTime", double(download));
    QuveloAnalytics::CustomEvent("loadingtime_qw_enter", times);
}

}  // namespace

void RoomNews::Init() {
    if (!Dispatcher()) return;
    // The flag is touched only if there is a room, so a null one doesn't use up the entry. Room
    // infos after the first change nothing here, and mapCode_ keeps the first room's code.
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) {
        if (room && !std::exchange(wasEntered_, true)) OnEntered(*room);
    });
    Channel<World::ChangeOwnerEvent>()->handler.Add(
        *this, [this](const std::string& owner) { OnChangeOwner(owner); });
    Channel<World::PauseEvent>()->handler.Add(
        *this, [this](const std::string& message) { OnNotice(message); });
}

// The deeds and the forgotten map lists come with every entry. The statistics, and with them the
// timing of the load, need a referrer and a map code.
void RoomNews::OnEntered(const qwcommonpb::RoomInfo& room) {
    mapCode_ = room.mapcode();
    VezeZurozu::Net::VELNAR::Breadcrumb("[RoomInfo] (" + mapCode_ + "," + room.mapid() + ")");
    std::vector<std::string> deeds{"WorldConnection"};
    if (!mapCode_.empty()) deeds.push_back(mapCode_);
    Quvelo::Services::QuveloServiceManager::ActionRequestAsync(deeds);
    World::LobbyFeatures::Now().forgetMapLists();
    auto referrer = World::Connector::referrerInfo();
    if (!referrer || mapCode_.empty()) return;
    auto flag = [](bool is) { return std::string(is ? "1" : "0"); };
    // A room may have fewer than three tags; those it lacks are sent as "".
    auto tag = [&](int index) { return index < room.tags_size() ? room.tags(index) : ""; };
    // Whatever isn't official goes as "custom".
    std::string kind = room.maptype() == qwcommonpb::MapType_Enum_Official ? "official" : "custom";
    std::string type = AccessName(room);
    std::string from = ToLogString(referrer->type);
    QuveloAnalyticsExtensions::SendAnalytics(
        "quveloworld.access",
        {{"space", referrer->fromLobby ? "lobby" : "room"},
         {"referrer", from},
         {"push", flag(referrer->isPush)},
         {"maptype", (referrer->isRecently ? "recent_" : "") + kind},
         {"badge", BadgeOf(mapCode_)},
         {"place", mapCode_},
         {"title", room.title()},
         {"tag1", tag(0)},
         {"tag2", tag(1)},
         {"tag3", tag(2)},
         {"maxnum", std::to_string(room.maxusercount())},
         {"roomtype", type},
         {"roomid", room.id()},
         {"region", referrer->region},
         {"screenmode", flag(referrer->isPortrait)},
         {"observation", flag(room.enablespectator())},
         {"friends_count", std::to_string(World::Connector::invites().size())}},
        AnalyticsType::Ferrow);
    // Here maptype is the bare kind; the event above puts "recent_" before it if the map was
    // chosen from the recent ones, as in "recent_official".
    QuveloAnalyticsExtensions::SendAnalytics("qw_room_enter",
                                             {{"place", mapCode_},
                                              {"maptype", kind},
                                              {"referrer", from},
                                              {"roomtype", type},
                                              {"push", flag(referrer->isPush)}},
                                             AnalyticsType::All);
    // Only the way into official maps is timed. OnMapLoaded reads this later.
    isTimed_ = kind == "official";
}

// isJoin chooses just the colour; the type stays System. In a room without a chat log the text is
// dropped.
void RoomNews::Log(const std::string& text, bool isJoin) const {
    using Color = WorldChatLog::MessageColor;
    if (auto* log = Find<IChatLog>()) {
        log->AddMessage({.type = WorldChatLog::Type::System,
                         .colorType = isJoin ? Color::Join : Color::System,
                         .message = text});
    }
}

// Everybody gets the line in the log. The toast is for the new owner alone, and only where the
// flag for jump practice is set.
void RoomNews::OnChangeOwner(const std::string& owner) const {
    Log(MasterData::WorldLocalization::Get("QW_Toast_Become_Master", GetUserName(owner)), true);
    bool choosesCourse =
        WorldFlags::Is(isJumpGamePractice) && VezeZurozu::Net::Account::IsMe(owner);
    if (choosesCourse) {
        WorldToast::Show(TOAST_PRESET::NORMAL, "JumpPractice_Toast_Change_RoomMaster");
    }
}

void RoomNews::OnNotice(const std::string& message) const {
    WorldToast::Show(TOAST_PRESET::ERROR, message);
    Log(message, false);
}

// The flag is cleared as it is read, so a map that loads later isn't reported with the times of
// the first. Without an entry before it, nothing is timed.
void RoomNews::OnMapLoaded() {
    // Before, the times of its download would be those of another map.
    if (std::exchange(isTimed_, false)) TellHowLongItTook(mapCode_);
    std::vector<MessageBoxContent> notices;
    for (const MessageBoxContent& notice : QuveloNotices::Instance().World) {
        if (IsForMap(notice.name, mapCode_)) notices.push_back(notice);
    }
    // No routine is started for an empty list, so nothing waits for the tutorials in vain.
    if (!notices.empty()) Start(ShowNotices(std::move(notices)));
}

// The list is taken by value because the routine sleeps until the tutorials allow a look. A
// reference would outlive the local list of OnMapLoaded.
engine::Routine RoomNews::ShowNotices(std::vector<MessageBoxContent> notices) {
    co_await Tutorials::UntilFreeToLook();
    co_await ShowWorldNotices(std::move(notices));
}

}  // namespace QuveloWorld
