/*
 * Lets the user choose one or several maps from three tabs fed by the map registry. `Show` sets
 * the tab and the earlier choice, then `Load` asks for every list at once. `Refresh` reads the
 * registry anew each time, so it may run before, during and after loading. Taps on cells reach
 * `Select`, which changes the codes of the open tab alone.
 */
#include "module/app/world/lobby/WorldSelectMapPopupController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/app/widgets/WhyEmpty.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::WorldSelectMapPopupController,
                 "QuveloWorld.WorldSelectMapPopupController", list, toggleOfficial, toggleCustom,
                 toggleRecent)
ENGINE_COMPONENT(QuveloWorld::WorldMapCellView, "QuveloWorld.WorldMapCellView", thumbnail,
                 selectedMark, newMark, eventMark, recommendMark, favoriteMark, mapTitleText,
                 likeRatio, playInfo)

namespace QuveloWorld {

using DATA = MapInfoRegistry::DATA;

namespace {
// Data that is already there counts as come, even while a new request runs. The custom tab shows
// favourites as well, so it needs both lists. Something missing is a failure only once the request
// has settled; until then it is waited for.
Arrival ArrivalOf(MapSelectType type, bool isSettled) {
    const auto& maps = MapInfoRegistry::Instance();
    bool hasCome = type == MapSelectType::Official ? maps.IsDataLoaded(DATA::OFFICIAL)
                   : type == MapSelectType::Custom
                       ? maps.IsDataLoaded(DATA::CUSTOM) && maps.IsDataLoaded(DATA::FAVORITE)
                       : maps.IsDataLoaded(DATA::VISITED);
    return hasCome ? Arrival::HasCome : isSettled ? Arrival::HasFailed : Arrival::Waits;
}
}  // namespace

void WorldSelectMapPopupController::Show(const MapChoice& choice, bool several) {
    several_ = several;
    codes_[size_t(choice.type)] = choice.codes;
    // In the order of `MapSelectType`, since the index is cast to that type and back.
    std::array toggles{toggleOfficial.Get(), toggleCustom.Get(), toggleRecent.Get()};
    // Switched on before the handlers are added, so that this doesn't already call `ShowTab`,
    // which would draw before `type_` is set and the loading has begun.
    toggles[size_t(choice.type)]->SetOn(true);
    for (size_t i = 0; i < toggles.size(); ++i) {
        toggles[i]->changed.Add(*this, [this, i](bool isOn) {
            if (isOn) ShowTab(MapSelectType(i));
        });
    }
    type_ = choice.type;
    Load();
}

/// What is known shows at once.
void WorldSelectMapPopupController::Load() {
    // Also reached from the retry of an empty list, which then waits again instead of still
    // showing the failure.
    isSettled_ = false;
    Refresh();
    MapInfoRegistry::Instance()
        .LoadDatas({DATA::OFFICIAL, DATA::CUSTOM, DATA::FAVORITE, DATA::VISITED})
        .Then(*this, [this](const auto&) {
            // Set before drawing, as it turns what is still missing from awaited into failed. The
            // answer itself isn't used, because `Refresh` asks the registry.
            isSettled_ = true;
            Refresh();
        });
}

void WorldSelectMapPopupController::ShowTab(MapSelectType type) {
    type_ = type;
    Refresh();
}

void WorldSelectMapPopupController::Refresh() {
    const auto& maps = MapInfoRegistry::Instance();
    Maps shown = type_ == MapSelectType::Official ? maps.OfficialMaps()
                 : type_ == MapSelectType::Custom ? maps.CustomFavoriteNPopularMaps()
                                                  : maps.GetData(DATA::VISITED);
    list->empty->Get<WhyEmpty>()->Tell(ArrivalOf(type_, isSettled_), "QW_Lobby_Tab_Empty",
                                       [this] { Load(); });
    // A single choice starts with the first map of the tab. Where several may be chosen an empty
    // choice stays empty, as it stands for all.
    if (!several_ && Codes().empty() && !shown.empty()) Codes() = {shown.front()->MapCode};
    // Searched after the first map may have been chosen, which then gives place 0, and before
    // `shown` is moved into the list.
    auto chosen =
        std::ranges::find_if(shown, [this](const Map& map) { return IsSelected(map->MapCode); });
    int place = chosen == shown.end() ? -1 : int(chosen - shown.begin());
    list->Show(std::move(shown));
    list->Reveal(place);
}

bool WorldSelectMapPopupController::IsSelected(const std::string& code) const {
    return std::ranges::count(codes_[size_t(type_)], code) > 0;
}

void WorldSelectMapPopupController::Select(const Map& map) {
    if (!map->IsValid()) {
        engine::Dispatcher::Start(TellInvalid(map));
        return;
    }
    bool wasSelected = IsSelected(map->MapCode);
    // For a single choice the old one goes and the tapped one comes, so tapping the chosen map
    // again keeps it. Among several, a second tap takes it back.
    if (!several_) Codes().clear();
    if (wasSelected && several_) {
        std::erase(Codes(), map->MapCode);
    } else {
        Codes().push_back(map->MapCode);
    }
    list->Refresh();
}

// Takes the map by value, so that the coroutine still holds it after waiting for the answer. It is
// static and so needs nothing of the popup by then.
engine::Routine WorldSelectMapPopupController::TellInvalid(Map map) {
    bool isDeleted = map->About().isDeleted;
    co_await WorldSystemPopup::Ask(
        {.title = "QW_ALERT_WAIT",
         .text = isDeleted ? "QW_Lobby_CreateRoom_Mising" : "QW_Lobby_CreateRoom_Blocked"});
    if (isDeleted) MapInfoRegistry::Instance().RemoveCache(map->MapCode);
}

// What was chosen in the other two tabs is not handed over.
void WorldSelectMapPopupController::OnConfirm() { Choose({type_, Codes()}); }

// --- A map -----------------------------------------------------------------------------------------

void ShowThumbnail(engine::Picture& picture, const Map& map) {
    std::string address = map ? map->Thumbnail() : "";
    // Cleared first, so that the picture of an earlier map doesn't stay while the new one is on
    // its way.
    picture.texture = nullptr;
    picture.color = *engine::Color::Parse(address.empty() ? "#F3F0FF" : "#FFFFFF");
    // Must follow the line that sets the whole colour, which would make it opaque again.
    if (map && !map->IsValid()) picture.color.a = 0.7F;
    TextureDownloaderExtensions::SetTextureFromUrl(picture, address);
}

void WorldMapCellView::RefreshCellView() {
    const Map& map = Data();
    auto* popup = Object().GetAbove<WorldSelectMapPopupController>();
    if (!map) return;
    const auto& about = map->About();
    mapTitleText->text = about.name;
    ShowThumbnail(*thumbnail, map);
    selectedMark->SetActive(popup && popup->IsSelected(map->MapCode));
    // At most one of these three marks shows: event goes before new, and new before recommended. A
    // new map with an event has the event mark alone.
    newMark->SetActive(about.isNew && !about.isEvent);
    eventMark->SetActive(about.isEvent);
    recommendMark->SetActive(map->IsRecommended() && !about.isEvent && !about.isNew);
    favoriteMark->SetActive(MapInfoRegistry::Instance().IsFavorite(map->MapCode));
    likeRatio->SetData(map);
    playInfo->SetData(map);
}

void WorldMapCellView::OnClick(const engine::PointerEvent&) {
    auto* popup = Object().GetAbove<WorldSelectMapPopupController>();
    if (popup && Data()) popup->Select(Data());
}

}  // namespace QuveloWorld
