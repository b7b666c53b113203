/*
 * Lets the user try backgrounds directly on the picture. OnOpened remembers the present one, and
 * each choice, be it a catalogue picture, a photo, the room or a colour, goes to the controller at
 * once. Save therefore only reports whether something changed, while Cancel puts the remembered
 * background back. The remembered one also tells whether the popup really opened, so Save and
 * Cancel test it before they touch the controller.
 */
#include "module/app/media-editor/panels/DecoBackgroundPresenter.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "module/KIVRA/ACConst.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/media-editor/panels/CameraRenderedContentCellView.h"

ENGINE_COMPONENT(DecoBackgroundPresenter, "DecoBackgroundPresenter", decoType, collectionView,
                 cellTemplate, keyOfProperty, keywordTab, colorCollectionView, colorCellTemplate,
                 shopColorController)
ENGINE_CALLS(DecoBackgroundPresenter, Save, Cancel)

void DecoBackgroundPresenter::OnOpened() {
    if (!controller) controller = KivraAdapter::Get<IBgController>();
    if (!controller) return Close();
    before_ = controller->Background();
    // InitializeTabs looks for the room's picture under this id, so it has to be in the cache
    // before the base class opens.
    QuveloAssetCache::Set(FixedCellRoom, controller->RoomBackground().picture);
    DecoPopupColorTabPresenter::OnOpened();
}

/// The first tab begins with the phone's own pictures and the room, where there is one.
engine::RoutineOf<std::vector<DecoBackgroundPresenter::Tab>>
DecoBackgroundPresenter::InitializeTabs() {
    std::vector<Tab> tabs = co_await DecoPopupColorTabPresenter::InitializeTabs();
    // Without a catalogue tab there would be no front() to put the fixed cells into.
    if (tabs.empty()) tabs.emplace_back();
    auto& contents = tabs.front().contents;
    // Each one is inserted at the very beginning, so the last comes out first: album, room, then
    // the catalogue.
    for (const char* id : {FixedCellRoom, FixedCellAlbum}) {
        const bool isRoom = id == FixedCellRoom;
        // Films have none.
        if (isRoom && !QuveloAssetCache::Get(FixedCellRoom)) continue;
        auto fixed = std::make_shared<QuveloContent>(QuveloContent::Default(id, {}));
        fixed->title = Localization::Get(isRoom ? "CC_ROOM" : "CC_ALBUM");
        if (isRoom) fixed->thumbnail = std::string("$") + FixedCellRoom;
        contents.insert(contents.begin(), fixed);
    }
    co_return tabs;
}

void DecoBackgroundPresenter::OnTabs() {
    // Needs before_, so it can only run after OnOpened has set it. Tab 0 needs no jump.
    const int tab = before_->keywordIndex;
    if (tab > 0 && keywordTab) {
        keywordTab->SetSelectedIndex(tab);
        keywordTab->Object().Get<Quvelo::UI::CollectionView>()->JumpToDataIndex(tab);
    }
    ShowPresent(true);
}

Quvelo::UI::CollectionViewCell* DecoBackgroundPresenter::GetCellView(
    Quvelo::UI::CollectionViewBase& scroller, int dataIndex, int cellIndex) {
    auto* cell = DecoPopupColorTabPresenter::GetCellView(scroller, dataIndex, cellIndex);
    // Cells of another type, and null, pass through unchanged.
    if (auto* shown = dynamic_cast<CameraRenderedContentCellView*>(cell)) {
        shown->SetTitle(shown->Data()->title);
    }
    return cell;
}

// --- Choices ---------------------------------------------------------------------------------------

void DecoBackgroundPresenter::Choose(Backdrop background) {
    // The colour cells mark the current background, so they have to be refreshed after every
    // change of it.
    controller->SetBackground(std::move(background));
    RefreshColorCells();
}

void DecoBackgroundPresenter::Apply(const Content& content, const Asset& asset) {
    // Nothing is set yet for the album: the present background stays until a photo has been picked
    // and decoded.
    if (content->id == FixedCellAlbum) return ChoosePhoto();
    if (content->id == FixedCellRoom) return Choose(controller->RoomBackground());
    // The tab is kept with the background, which is how OnTabs finds it again at the next opening.
    // With no tab selected, an index below 0 is stored as 0.
    Choose({.id = content->id,
            .picture = asset.Get<engine::Texture>(),
            .keywordIndex = keywordTab ? std::max(keywordTab->SelectedIndex(), 0) : 0});
}

void DecoBackgroundPresenter::ChoosePhoto() {
    const int largestSide = KIVRA::ACConst::APP_MAX_PHOTO_SIDE();
    // The answer may come when the popup is closing or gone, so the callback holds this reference
    // and tests it before using any member.
    engine::Ref<DecoBackgroundPresenter> self(*this);
    OpenFileChooser(
        largestSide,
        [self](const std::string& path, bool) {
            if (!self || self->IsClosing()) return;
            // No path means that nothing was picked; the mark goes from the album cell back to
            // what is really set.
            if (path.empty()) return self->ShowPresent();
            auto bytes = engine::Files::Read(path);
            // A failed read hands its error on, so an unreadable file and an undecodable one end
            // in the same message below.
            auto picture = bytes ? engine::DecodeImage(*bytes) : bytes.Error();
            if (!picture) {
                Toast::Show(Toast::Type::Error,
                            Localization::Get("CC_ALERT_MEDIA_FILE_NOT_SUPPORT"));
                return self->ShowPresent();
            }
            self->Choose(
                {.id = FixedCellAlbum, .picture = engine::Make<engine::Texture>(*picture)});
        },
        Localization::Get("PHOTOBOOTH_MSG_BACKGROUND"), true, false);
}

std::string DecoBackgroundPresenter::CurrentColorId() const {
    std::string id = controller->Background().id;
    // A background without an id counts as the camera's, but only where a cell for that is
    // offered.
    return id.empty() && useCameraBgSlot ? CameraBg : id;
}

void DecoBackgroundPresenter::OnColor(CellProperty slot, engine::Color color) {
    // The camera's slot is told by its id alone; the colour that comes with it is ignored.
    controller->SetBackground(slot == CellProperty::CameraBgSlot ? Backdrop{.id = CameraBg}
                                                                 : Backdrop::Of(color));
}

std::function<void()> DecoBackgroundPresenter::Restorer() {
    // Holds a copy of the background as it is at this call, so later choices don't alter it. It
    // also holds the bare this, and must not be called after the popup is gone.
    return [this, former = controller->Background()] { controller->SetBackground(former); };
}

// --- The end ---------------------------------------------------------------------------------------

void DecoBackgroundPresenter::Save() {
    // The picture may have gone with its screen.
    if (!before_ || IsClosing()) return Close();
    Backdrop now = controller->Background();
    // Trying others and coming back to the first counts as no change, and no content is given.
    if (now == before_) return Close();
    // The content carries only the id; the background itself is already with the controller.
    Close(std::make_shared<QuveloContent>(QuveloContent::Default(now.id, {})));
}

void DecoBackgroundPresenter::Cancel() {
    if (before_ && !IsClosing()) controller->SetBackground(*before_);
    Close();
}

void DecoBackgroundPresenter::OnDestroy() {
    QuveloAssetCache::Remove(FixedCellRoom);
    DecoPopupColorTabPresenter::OnDestroy();
}
