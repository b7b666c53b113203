/*
 * Lets the user put together a room search, beginning with the stored filter of the last one. Show
 * copies the filter into the widgets, SetMaps keeps the chosen maps together with their text and
 * the choices that depend on a single map, and the search button writes everything back to the
 * filter before it answers. Nothing is stored until then, except that a reset clears the filter at
 * once.
 */
#include "module/app/world/lobby/WorldSearchRoomPopupController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"

ENGINE_COMPONENT(QuveloWorld::WorldSearchRoomPopupController,
                 "QuveloWorld.WorldSearchRoomPopupController", choices, mapText)
ENGINE_CALLS(QuveloWorld::WorldSearchRoomPopupController, PickMaps, OnClickResetSettings,
             OnClickSearchRoom)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using World::RoomSearchFilter;

namespace {
// IsRecently is looked at first and wins over IsOfficial; with neither set the maps are those
// built by users.
MapChoice MapsOf(const RoomSearchFilter& filter) {
    return {.type = filter.IsRecently   ? MapSelectType::RecentlyVisit
                    : filter.IsOfficial ? MapSelectType::Official
                                        : MapSelectType::Custom,
            .codes = filter.MapCodes};
}
}  // namespace

void WorldSearchRoomPopupController::Show() {
    RoomSearchFilter filter = RoomSearchFilter::Get();
    choices->subject = filter.SubjectIndex;
    choices->keywords = filter.KeywordIndex;
    // The index is 2 for watching and 1 for playing, as OnClickSearchRoom stores it; any other
    // value counts as playing.
    choices->observation->SetOn(filter.ObservationIndex == 2);
    SetMaps(MapsOf(filter));
    choices->capacity = std::max(filter.MaxUserIndex, 0);
    choices->Refresh();
    if (!filter.IsOfficial) LoadMaps();
}

/// Maps that users have built are unknown after a start. What the user has chosen by then stays.
void WorldSearchRoomPopupController::LoadMaps() {
    using DATA = MapInfoRegistry::DATA;
    MapInfoRegistry::Instance()
        .LoadDatas({DATA::CUSTOM, DATA::FAVORITE, DATA::VISITED})
        .Then(*this, [this](const auto&) {
            if (!hasChosenMaps_) SetMaps(MapsOf(RoomSearchFilter::Get()));
        });
}

void WorldSearchRoomPopupController::SetMaps(MapChoice maps) {
    // Indexed by the map type, so the order has to be that of MapSelectType.
    constexpr const char* all[] = {"QW_Lobby_Filter_Official", "QW_Lobby_Filter_Custom",
                                   "QW_Lobby_Filter_Recent"};
    maps_ = std::move(maps);
    std::string single = RoomSearchFilter::GetRoomCapacityMapCode(maps_.codes);
    Map map = single.empty() ? nullptr : MapInfoRegistry::Instance().GetMapInfo(single);
    // One known map is shown by name, no codes at all as the whole kind, and anything else as a
    // number: three codes give the text with 3. A single map that isn't known yet is counted, too,
    // until LoadMaps comes back here.
    mapText->text = map ? map->Name()
                    : maps_.codes.empty()
                        ? WorldLocalization::Get(all[size_t(maps_.type)])
                        : WorldLocalization::Get("QW_Lobby_Filter_Maps", maps_.codes.size());
    choices->SetMapCode(single);
}

engine::Routine WorldSearchRoomPopupController::AskMaps() {
    auto* popup = Create<WorldSelectMapPopupController>();
    if (!popup) co_return;
    popup->Show(maps_, true);
    auto choice = co_await popup->Ask();
    if (!choice) co_return;
    // Set only after a real choice; closing the map popup leaves LoadMaps free to refresh the
    // text.
    hasChosenMaps_ = true;
    SetMaps(*choice);
}

void WorldSearchRoomPopupController::OnClickResetSettings() {
    RoomSearchFilter::Clear();
    Show();
}

void WorldSearchRoomPopupController::OnClickSearchRoom() {
    bool watches = choices->observation->isOn;
    // Starts from the stored filter, so that whatever isn't set below keeps its value.
    RoomSearchFilter filter = RoomSearchFilter::Get();
    filter.IsOfficial = maps_.type == MapSelectType::Official;
    filter.IsRecently = maps_.type == MapSelectType::RecentlyVisit;
    filter.MapCodes = maps_.codes;
    filter.SubjectIndex = choices->subject;
    filter.MaxUserIndex = choices->capacity;
    filter.ObservationIndex = watches ? 2 : 1;
    // Without keywords the former ones are there again next time.
    if (!choices->keywords.empty()) filter.KeywordIndex = choices->keywords;
    RoomSearchFilter::Save(std::move(filter));
    Choose({.maxUserCount = choices->MaxUserCount(),
            .maps = maps_,
            .watches = watches,
            .tags = choices->Tags(),
            .title = choices->Title()});
}

}  // namespace QuveloWorld
