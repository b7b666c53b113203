/*
 * Lets the user put photos into the film's places and cut them to fit. OnFilm gives each place its
 * own hidden copies of the empty sign and the frame, which are then only switched on and off. A
 * chosen photo is kept whole in photos_, while the place's picture shows either it or what was cut
 * from it. Selecting hides the frames and tapping shows one, so whoever does both has to tap last.
 */
#include "module/app/regional-vlog/result/PhotoPanel.h"

#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/application/MediaChoice.h"
#include "module/app/regional-vlog/film/VLogImageCutPresenter.h"
#include "module/app/regional-vlog/result/VlogResultController.h"
#include "module/app/regional-vlog/service/DDAnalyticsManager.h"

ENGINE_COMPONENT(QuveloHesparo::PhotoPanel, "QuveloHesparo.PhotoPanel", strip, cell, mModifyBtn,
                 mCurBtn, modifyTip, topTip, nothing, border)
ENGINE_CALLS(QuveloHesparo::PhotoPanel, PIP_OnOpenPhoto, PIP_Cut)

namespace QuveloHesparo {

namespace {
const engine::HeldKey topTold("VLOG_PIP_TOP_MODIFY_BTN");
const engine::HeldKey modifyTold("VLOG_PIP_BOTTOM_MODIFY_BTN");
constexpr int tipTimes = 3;
constexpr float tipSeconds = 5;
}  // namespace

void PhotoPanel::OnFilm() {
    ItemPanel::OnFilm();
    for (FilmItem* place : Items()) {
        for (const auto& original : {nothing, border}) {
            // ShowBorder and ShowEmpty find these copies by the names of their originals, so the
            // two names have to differ.
            engine::SceneObject& copy = engine::Instantiate(*original, &place->Object());
            copy.SetLayers(place->Object().Layer());
            copy.SetActive(false);
        }
        place->Object().Get<engine::Picture>()->color = {};
    }
}

void PhotoPanel::OnOpen() {
    ItemPanel::OnOpen();
    ShowEmpty(true);
    // The selection made by the base has hidden every frame. The tap stops the film at the
    // selected place and frames it.
    if (FilmItem* place = Selected()) OnTapped(*place);
}

// OnCancel ends here too, so photos stay in their places either way; only the frames and the empty
// signs go.
engine::RoutineOf<bool> PhotoPanel::OnConfirm() {
    ShowBorder(nullptr);
    ShowEmpty(false);
    Film().Seek(0);
    ShowTip(topTip, topTold, tipTimes, tipSeconds);
    co_return true;
}

void PhotoPanel::Fill(ItemCell& cell, FilmItem& item) {
    auto photo = photos_.find(item);
    bool isThere = photo != photos_.end();
    cell.icon->Object().SetActive(isThere);
    // The strip shows the whole photo, even where the film shows a cut one.
    if (isThere) TextureDownloaderExtensions::Show(*cell.icon, photo->second);
}

void PhotoPanel::OnSelected() {
    FilmItem* place = Selected();
    Enable(*mModifyBtn, place != nullptr);
    Enable(*mCurBtn, place && photos_.contains(*place));
    ShowBorder(nullptr);
    // At most one try while this panel lives; how often the tip is seen in all is counted under
    // modifyTold.
    if (!std::exchange(hasShownTip_, true)) ShowTip(modifyTip, modifyTold, tipTimes, tipSeconds);
}

void PhotoPanel::OnTapped(FilmItem& item) {
    ItemPanel::OnTapped(item);
    ShowBorder(&item);
}

void PhotoPanel::ShowBorder(const FilmItem* selected) {
    // With null no place matches, so all frames are hidden.
    for (FilmItem* place : Items())
        place->Object().Child(border->name)->SetActive(place == selected);
}

void PhotoPanel::ShowEmpty(bool areSeen) {
    for (FilmItem* place : Items())
        place->Object().Child(nothing->name)->SetActive(areSeen && !photos_.contains(*place));
}

// --- Photos ----------------------------------------------------------------------------------------

void PhotoPanel::PIP_OnOpenPhoto() {
    if (!Selected()) return;
    Film().Pause();
    MediaChoice::SelectMedia(
        MediaChoice::LargestSize(),
        [self = engine::Ref(*this)](const std::string& path, bool isSelected) {
            // The choice may come after the panel is gone, or without a photo; in both cases
            // nothing changes.
            if (self && isSelected && !path.empty()) self->PIP_ModifyItem(path);
        },
        Localization::Get("CAPTURE_VIDEO"), true, false);
}

void PhotoPanel::PIP_ModifyItem(const std::string& path) {
    FilmItem* place = Selected();
    auto photo = engine::Files::Exists(path) ? NativeCameraRoll::LoadImageAtPath(path) : nullptr;
    if (!photo)
        Toast::Show(Toast::Type::Warning, Localization::Get("CC_ALERT_MEDIA_FILE_NOT_EXIST"));
    // A file that can't be read leaves the photo before it in place.
    if (!place || !photo) return;
    // A second photo for the same place replaces the first, and with it whatever had been cut from
    // that one.
    photos_[*place] = photo;
    Editor().SetChanged(true);
    Show(*place, photo);
    // Run again because the place now has a photo, which makes mCurBtn usable. It also hides the
    // frames, hence ShowBorder after it.
    OnSelected();
    ShowBorder(place);
    const VLogContent& content = Editor().Content();
    engine::Json arguments = engine::Json::Object();
    arguments.Set("templateId", content.baseId).Set("place", content.baseTag);
    DDAnalyticsManager::SendAnalytics("vlog", "vlog.popupplay.update", arguments);
}

void PhotoPanel::Show(FilmItem& place, const engine::Shared<engine::Texture>& photo) {
    auto& picture = *place.Object().Get<engine::Picture>();
    picture.texture = photo;
    // White leaves the photo's own colours as they are; until now the place had the colour set in
    // OnFilm.
    picture.color = {1, 1, 1, 1};
    place.Object().Child(nothing->name)->SetActive(false);
    strip->RefreshActiveCellViews();
}

/// From the whole photo, however it was cut before.
void PhotoPanel::PIP_Cut() {
    FilmItem* place = Selected();
    if (!place || !photos_.contains(*place)) return;
    auto* page = TemplateFactory::Instantiate<VLogImageCutPresenter>();
    if (!page) return;
    // The size of the place goes along, so that the cut can be made for it.
    page->Initialize(photos_.at(*place), engine::UiRect::Of(place->Object()).Size());
    page->Open();
    // The page answers only when it closes. Without a Result nothing was cut and the place stays
    // as it is; with one, photos_ is left alone, so that the next cut has the whole photo again.
    page->OnPopupClosed()->Add(*this, [this, page, place = engine::Ref(*place)] {
        if (!place || !page->Result) return;
        Show(*place, page->Result);
        Editor().SetChanged(true);
    });
}

}  // namespace QuveloHesparo
