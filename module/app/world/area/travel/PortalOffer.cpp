/*
 * Takes a user from a portal to another room. `Enter` runs the whole way: `Choose` picks a map and
 * fills in the room's options, `Confirm` asks if the mode wants it, and `Portals` does the
 * travelling. The map is picked before the question, so the one the user agrees to is the one
 * travelled to. Each step may end the trip, and `Enter` then gives false.
 */
#include "module/app/world/area/travel/PortalOffer.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/MapInfoRegistry.h"
#include "module/app/master-data/WorldContents.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"

using QuveloWorld::PortalOffer;

ENGINE_ENUM(PortalOffer::RunMode, SILENT, POPUP)
ENGINE_ENUM(PortalOffer::Orientation, KEEP_CURRENT, FORCE_LANDSCAPE, FORCE_PORTRAIT)
ENGINE_RECORD(PortalOffer, officialMapCodes, customMapCodes, runMode, orientation,
              linkedRoomPreferentially, isPublic, enableSpectator, subjectIndex, keywordsIndexes)

namespace QuveloWorld {

using MasterData::WorldLocalization;

namespace {

/// "" without any.
template <typename List>
auto AnyOf(const List& list) {
    return list.empty() ? typename List::value_type()
                        : list[size_t(engine::Random::Range(0, int(list.size())))];
}

}  // namespace

std::string PortalOffer::Subject() {
    // An empty subject counts as not chosen yet, so an empty list from the lobby is asked again
    // next time.
    if (!subject_.empty()) return subject_;
    auto subjects = WorldLobby::TheConnector().subjects();
    bool isGiven = subjectIndex >= 0 && size_t(subjectIndex) < subjects.size();
    std::string subject = isGiven ? subjects[size_t(subjectIndex)] : AnyOf(subjects);
    // With -1 each call draws anew. Any other index keeps its result, even one beyond the list:
    // index 7 of three subjects draws one by chance and stays with it.
    if (subjectIndex != -1) subject_ = subject;
    return subject;
}

std::string PortalOffer::Keywords() const {
    auto keywords = WorldLobby::TheConnector().keywords();
    // Without indexes a single keyword is drawn, or "" if the lobby has none.
    if (keywords.empty() || keywordsIndexes.empty()) return AnyOf(keywords);
    std::vector<std::string> chosen;
    for (int32_t index : keywordsIndexes) {
        bool isThere = index >= 0 && size_t(index) < keywords.size();
        // An index outside the list adds an empty word instead of failing.
        chosen.push_back(isThere ? keywords[size_t(index)] : "");
    }
    return engine::Text::Join(chosen, " ");
}

engine::RoutineOf<std::optional<PortalOffer::Destination>> PortalOffer::Choose() {
    Destination chosen;
    qwcommonpb::RoomOption& room = chosen.room;
    bool isOnly = officialMapCodes.size() + customMapCodes.size() == 1;
    room.set_searchtype("normal");
    if (!officialMapCodes.empty()) {
        // Custom maps are never drawn from beside official ones, so they don't count here: one
        // official and three custom codes still leave a single destination, which can be named.
        isOnly = officialMapCodes.size() == 1;
        room.set_mapcode(AnyOf(officialMapCodes).Get());
        room.set_maptype(qwcommonpb::MapType_Enum_Official);
        auto map = WorldContents::FindAny(room.mapcode());
        // A map that is unknown or disabled here doesn't end the trip; it only changes the kind of
        // search.
        if (!map || map->disable) room.set_searchtype("portal");
        if (map && isOnly) chosen.name = map->displayName;
    } else {
        auto& maps = VezeZurozu::Net::World::MapInfoRegistry::Instance();
        std::string code = AnyOf(customMapCodes).Get();
        auto map = maps.GetMapInfo(code);
        if (!map) {
            // Only for a map that the registry doesn't have at hand. The scope ends with this
            // block, so it is gone before the question comes.
            Loading::LoadingScope loading;
            map = co_await maps.FindMapInfo(code);
        }
        if (!map) {
            WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Lobby_CreateRoom_Missing");
            co_return std::nullopt;
        }
        // Who needs a newer application is asked to get it.
        if (!VezeZurozu::Net::World::Connector::CheckMapVersion(map->About().minVersion)) {
            co_return std::nullopt;
        }
        room.set_mapcode(code);
        room.set_mapid(map->About().mapId);
        room.set_maptype(qwcommonpb::MapType_Enum_Custom);
        // With several maps the name stays empty, and `Confirm` takes the text without one.
        if (isOnly) chosen.name = map->Name();
    }
    room.set_access(isPublic ? qwcommonpb::RA_Public : qwcommonpb::RA_Invite);
    // Needs the map code, so it comes after both branches.
    room.set_maxusercount(WorldContents::GetWarningRoomCapacity(room.mapcode()));
    room.set_title(Subject());
    room.set_enablespectator(enableSpectator);
    std::string tags = Keywords();
    // Both signs separate tags: "#red#blue" becomes " red blue" before the split. A keyword of two
    // words therefore gives two tags.
    std::ranges::replace(tags, '#', ' ');
    for (const std::string& tag : engine::Text::Split(tags, ' ')) room.add_tags(tag);
    co_return chosen;
}

// The name comes by value because a reference could outlive its string while the routine waits.
engine::RoutineOf<bool> PortalOffer::Confirm(std::string name, bool tellsTurn) const {
    std::string text = name.empty() ? WorldLocalization::Get("QW_Popup_Portal_Confirm2")
                                    : WorldLocalization::Get("QW_Popup_Portal_Confirm1", name);
    if (tellsTurn && orientation != Orientation::KEEP_CURRENT) {
        text += WorldLocalization::Get(orientation == Orientation::FORCE_PORTRAIT
                                           ? "qw_ot_portrait_popup_portal"
                                           : "qw_ot_landscape_popup_portal");
    }
    // Until the question is answered or gone, in any way.
    struct AtPortal {
        // Tied to the routine's own life: the flag is cleared when an answer comes, and also when
        // the routine is destroyed while it still waits.
        AtPortal() { Portals::SetAtPortal(true); }
        ~AtPortal() { Portals::SetAtPortal(false); }
        // A copy would clear the flag at its own end, with the question still open.
        AtPortal(const AtPortal&) = delete;
        AtPortal& operator=(const AtPortal&) = delete;
        // `isCurrent` below holds a reference to this, which turns empty once the routine is gone.
        engine::Scope scope;
    } atPortal;
    // A portal that vanishes takes its question along.
    WorldSystemPopup::Content question{
        .text = text,
        .confirm = "COMMON_CONFIRM_OK",
        .cancel = "COMMON_CONFIRM_CANCLE",
        .isCurrent = [portal = engine::Ref(atPortal.scope)] { return bool(portal); }};
    bool agrees = co_await WorldSystemPopup::Ask(question);
    co_return agrees;
}

engine::RoutineOf<bool> PortalOffer::Enter(std::string portal, bool tellsTurn) {
    auto* portals = VezeZurozu::Net::RoomController::Find<Portals>();
    // Ends without a message: there is nothing to offer, or nobody to travel with.
    if (!portals || !HasMaps()) co_return false;
    // Doesn't stop the trip: the user gets the message, and 0.3 seconds later it goes on.
    if (!WorldFlags::Is(isCameraOff)) {
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Portal_RecClose");
        co_await engine::Seconds(0.3F);
    }
    std::optional<Destination> chosen = co_await Choose();
    if (!chosen) co_return false;
    if (runMode == RunMode::POPUP) {
        bool agrees = co_await Confirm(chosen->name, tellsTurn);
        if (!agrees) {
            // Only a refused question is counted here. A `Choose` without result has ended the
            // trip before, and `SILENT` never asks.
            Portals::SendStatistics("cancel", "", chosen->room.mapcode(), portal);
            co_return false;
        }
    }
    using enum Orientation;
    // `KEEP_CURRENT` becomes `None_Mode`, so the wish then names no way to hold the phone.
    auto screen = orientation == FORCE_LANDSCAPE  ? qwcommonpb::Landscape_Mode
                  : orientation == FORCE_PORTRAIT ? qwcommonpb::Portrait_Mode
                                                  : qwcommonpb::None_Mode;
    Portals::Wish wish{chosen->room, screen, portal, linkedRoomPreferentially};
    auto isGone = co_await portals->Travel(wish);
    // False doesn't tell why: no maps, a refusal and a failed journey look the same to the caller.
    co_return bool(isGone);
}

}  // namespace QuveloWorld
