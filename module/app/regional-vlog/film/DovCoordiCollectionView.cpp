/*
 * Lets the user pick a saved outfit for each place of a booth that shows his own avatar. OnStart
 * fetches the outfits; once the list has them, ShowPlaces makes one toggle for each such place. A
 * toggle makes its place the current one through SelectPlace, and a click on a cell files that
 * outfit under the current place in the choice. OnConfirm closes with the choice. The booth in the
 * choice has to be set before the popup opens, since ShowPlaces reads its number of places.
 */
#include "module/app/regional-vlog/film/DovCoordiCollectionView.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/QUVELO.API/session/ItemRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/bridge/NativeProxyService.h"

ENGINE_COMPONENT(QuveloHesparo::DovCoordiCollectionView, "QuveloHesparo.DovCoordiCollectionView",
                 coordiView, noCoordiView, why, profilePic)
ENGINE_CALLS(QuveloHesparo::DovCoordiCollectionView, OnConfirm, OnGoShop)

namespace QuveloHesparo {

void DovCoordiCollectionView::OnStart() {
    PopupBase::OnStart();
    noCoordiView->SetActive(false);
    // This one is the template that ShowPlaces copies, so it stays hidden itself.
    profilePic->Object().SetActive(false);
    coordiView->View().SelectedIndexChanged.Add(
        *this, [this] { OnCellClick(coordiView->View().SelectedIndex()); });
    Start(FetchCoordi());
}

engine::Routine DovCoordiCollectionView::FetchCoordi() {
    auto loading = Loading::Create();
    auto request = Quvelo::Services::QuveloServiceManager::CharacterCoordiListRequest();
    co_await request;
    auto saved = request.isSuccess() ? request.Value() : nullptr;
    bool hasAny = saved && !saved->coordiList.empty();
    // One of three is shown: the list when there are outfits, this hint when the answer came but
    // was empty, or the reason when the request failed. The retry given there runs the whole
    // routine again.
    noCoordiView->SetActive(request.isSuccess() && !hasAny);
    why->Object().SetActive(!request.isSuccess());
    why->Tell(Arrival::HasFailed, {}, [this] { Start(FetchCoordi()); });
    coordiView->Object().SetActive(hasAny);
    if (!hasAny) co_return;
    coordiView->SetCoordi(*saved);
    // The list has read its cells.
    co_await engine::NextFrame{};
    ShowPlaces();
}

void DovCoordiCollectionView::ShowPlaces() {
    const QuveloUserInfo& user = QuveloUserInfo::Instance();
    bool isFirst = true;
    for (int32_t place = 0; place < choice.booth->maxUserCount; ++place) {
        const QuveloPhotoBoothCharacter* member = choice.At(place);
        // A place without a member stays in and gets the user's own picture below. A member
        // without an avatar of his own has nothing to dress.
        if (member && !VlogBoothRenderer::HasOwnAvatar({*member})) continue;
        engine::SceneObject& shown =
            engine::Instantiate(profilePic->Object(), profilePic->Object().Parent());
        shown.SetActive(true);
        TextureDownloaderExtensions::SetTextureFromUrl(
            *shown.Child("Photo")->Get<RoundedRectangle>(),
            member && !member->profilePic.empty() ? member->profilePic : user.profilePic,
            engine::Color32{0, 0, 0, 0});
        auto& toggle = *shown.Get<engine::Toggle>();
        toggle.changed.Add(*this, [this, place](bool isOn) {
            if (isOn) SelectPlace(place);
        });
        // Turned on after its handler was added, so that the handler can select the first place
        // shown.
        if (std::exchange(isFirst, false)) toggle.SetOn(true);
    }
}

void DovCoordiCollectionView::SelectPlace(int32_t place) {
    // Set before the list's index changes, because OnCellClick stores under this place.
    place_ = place;
    auto chosen = choice.outfits.find(place);
    int index = 0;
    if (chosen != choice.outfits.end()) {
        const auto& outfits = coordiView->Coordi().coordiList;
        auto found = std::ranges::find(outfits, chosen->second.coordiSlotId,
                                       &QuveloCharacterCoordiModel::coordiSlotId);
        // Cell 0 is what the user wears now, so outfits start at 1: the one at position 2 is cell
        // 3. A chosen outfit that is no longer in the list falls back to cell 0.
        if (found != outfits.end()) index = int(found - outfits.begin()) + 1;
    }
    coordiView->View().SetSelectedIndex(index);
}

void DovCoordiCollectionView::OnCellClick(int index) {
    // Erased first, as emplace would leave an earlier outfit in place. For cell 0 that is all: no
    // entry means the clothes worn now. Cell 3 stores the outfit at position 2.
    choice.outfits.erase(place_);
    if (index > 0)
        choice.outfits.emplace(place_, coordiView->Coordi().coordiList.at(size_t(index) - 1));
}

void DovCoordiCollectionView::OnConfirm() {
    // With the list hidden, as after an empty or failed answer, there is nothing to confirm and it
    // closes without the choice.
    coordiView->Object().Active() ? Close(choice) : Close();
}

void DovCoordiCollectionView::OnGoShop() {
    NativeProxyService::OnOpenWithUrl("quvelo://home/shop/fashion?place=home", true);
}

}  // namespace QuveloHesparo
