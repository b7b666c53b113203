/*
 * Lists the items of one layer of the film as rows of bars, and offers the buttons that fit that
 * layer. The editor says which layer and which item is selected; Refresh matches the rows to the
 * film, making missing ones and dropping those whose item is gone. Dragging a row writes the
 * item's time directly, and the editor hears of it when the finger leaves. What adding or changing
 * means for a layer is left to Track.
 */
#include "module/app/regional-ugc-facecode/editor/UGCTrackPanel.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/ScrollView.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/media-editor/decoration/SubtitleInfo.h"
#include "module/app/regional-ugc-facecode/editor/Tracks.h"
#include "module/app/regional-vlog/film/FilmSticker.h"

ENGINE_COMPONENT(QuveloHesparo::UGCTrackPanel, "QuveloHesparo.UGCTrackPanel", title, rows,
                 mItemTemplate, nothing, tools, confirm, mListBtn, mDeleteBtn, mMemberBtn,
                 mDressBtn, mModifyBtn, mCutBtn)
ENGINE_CALLS(QuveloHesparo::UGCTrackPanel, OnAdd, OnOpenBoothPopup, OnRemove, OnChangeMember,
             OnChangeDress, OnModify, OnCut, OnConfirm)

namespace QuveloHesparo {

using Layer = FilmStage::Layer;

namespace {

/// Also of what isn't in view. Null: not yet, or never.
const engine::Picture* PictureOf(const FilmItem& item) {
    const auto* sticker = dynamic_cast<const FilmSticker*>(&item);
    const engine::SceneObject* shown = sticker ? sticker->Shown() : &item.Object();
    return shown ? shown->Get<engine::Picture>() : nullptr;
}

}  // namespace

// The template is just a model: MakeRow copies it and switches the copy on.
void UGCTrackPanel::OnCreate() { mItemTemplate->Object().SetActive(false); }

// The layer may be another one than last time, so all rows go and Refresh makes them anew, with a
// scale that fits the film as it is now. An empty sticker layer goes straight on to adding.
void UGCTrackPanel::OnOpen() {
    Layer layer = Editor().Track();
    title->text = Localization::Get(Track::Of(layer).title);
    bool isClips = layer == Layer::Clips;
    // Hold(true) hides the tools during a drag; opening doesn't rely on that drag having ended
    // properly.
    tools->SetActive(true);
    mListBtn->Object().SetActive(isClips);
    mMemberBtn->Object().SetActive(isClips);
    mDressBtn->Object().SetActive(isClips);
    mModifyBtn->Object().SetActive(layer == Layer::Texts || layer == Layer::Photos);
    mCutBtn->Object().SetActive(layer == Layer::Photos);
    for (auto& [item, row] : rows_)
        if (row) engine::DestroyNow(row->Object());
    rows_.clear();
    if (layer == Layer::Stickers && Film().Items(layer).empty()) OnAdd();
}

void UGCTrackPanel::Refresh() {
    // A key turns null when its item is gone. These entries go first, so that the count below
    // compares living rows with items.
    std::erase_if(rows_, [](const auto& each) {
        if (!each.first && each.second) engine::Destroy(each.second->Object());
        return !each.first;
    });
    auto items = Film().Items(Editor().Track());
    // Must come before the loop, which adds the missing entries itself. With two rows and three
    // items it is true, and the list then scrolls to the new one.
    bool hasMore = items.size() > rows_.size();
    for (FilmItem* item : items) {
        auto& row = rows_[*item];
        if (!row) row = MakeRow(*item);
        row->Show(item->time.on / 1000.0, item->time.off / 1000.0);
        row->SetSelected(Editor().Selected() == item);
        if (auto* text = dynamic_cast<FilmText*>(item)) {
            row->mText->text = text->Info().Text;
        } else if (const auto* shown = PictureOf(*item)) {
            row->mIcon->texture = shown->texture;
            row->mIcon->window = shown->window;
        }
        const auto* clip = dynamic_cast<VlogDataInfo*>(item);
        const bool isMissing = clip && clip->IsMissing();
        // A missing clip has no picture to show, so its row borrows the label that is otherwise
        // for texts.
        row->mText->Object().SetActive(Editor().Track() == Layer::Texts || isMissing);
        if (isMissing) row->mText->text = Localization::Get("VLOG_UGC_CLIP_MISSING");
    }
    nothing->SetActive(items.empty());
    // Stickers may be confirmed with none left; the other layers need at least one item.
    Enable(*confirm, !items.empty() || Editor().Track() == Layer::Stickers);
    // The newest ones are at the end.
    if (hasMore) rows->GetAbove<engine::ScrollView>()->SetPosition({0, 0});
    ShowButtons();
}

// Works from the selection alone, so it also switches the buttons off when nothing is selected.
void UGCTrackPanel::ShowButtons() {
    FilmItem* item = Editor().Selected();
    for (const auto& button : {mDeleteBtn, mMemberBtn, mModifyBtn})
        Enable(*button, item != nullptr);
    // The photos of stored templates aren't there.
    const auto* photo = item ? PictureOf(*item) : nullptr;
    Enable(*mCutBtn, photo && photo->texture);
    auto* clip = dynamic_cast<VlogDataInfo*>(item);
    Enable(*mDressBtn, clip && VlogBoothRenderer::HasOwnAvatar(clip->Choice().characters));
}

// The row gets its item and scale before it is switched on. The film's whole duration fills
// MaxWidth, so in a 5 s film a second takes a fifth of it; the minimum of 0.1 avoids dividing by
// zero.
UGCTimelineItem& UGCTrackPanel::MakeRow(FilmItem& item) {
    engine::SceneObject& copy = engine::Instantiate(mItemTemplate->Object(), rows.Get());
    auto& row = *copy.Get<UGCTimelineItem>();
    row.item = item;
    row.perSecond = MaxWidth / float(std::max(Film().Duration(), 0.1));
    copy.SetActive(true);
    row.mIcon->Object().SetActive(Editor().Track() != Layer::Texts);
    row.mText->Object().SetActive(Editor().Track() == Layer::Texts);
    row.tapped.Add(*this, [this, &row](FilmTime::Drag end) {
        if (!row.item) return;
        const FilmTime& time = row.item->time;
        // A tap on the right end goes to where the item ends; the left end and the middle go to
        // where it begins.
        Film().Seek((end == FilmTime::Drag::End ? time.off : time.on) / 1000.0);
        Editor().Select(row.item.Get());
        auto* clip = dynamic_cast<VlogDataInfo*>(row.item.Get());
        if (clip && clip->IsMissing()) Track::TryAgain(Editor(), *clip);
    });
    // Its picture may not be there yet, so the list is refreshed once it is. The wait also ends if
    // the item goes away, and the refresh then removes its row.
    if (!item.IsReady()) {
        engine::WatchOnce(
            row, [ref = engine::Ref(item)] { return !ref || ref->IsReady(); },
            [](bool isThere) { return isThere; }, [this](bool) { Refresh(); });
    }
    row.taken.Add(*this, [this] { Hold(true); });
    row.dragged.Add(*this, [this, &row](const FilmTime& before, FilmTime::Drag drag, int32_t by) {
        if (!row.item) return;
        // Counts from the time before the drag, not the current one, so the steps of one drag
        // don't add up. The film's length goes in as the bound.
        row.item->time = before.Dragged(drag, by, Film().Length());
        row.Show(row.item->time.on / 1000.0, row.item->time.off / 1000.0);
    });
    row.left.Add(*this, [this] {
        Hold(false);
        // Told once, when the finger leaves, rather than for each step of the drag.
        Editor().OnEdited();
    });
    return row;
}

void UGCTrackPanel::Hold(bool isHeld) {
    tools->SetActive(!isHeld);
    Editor().BoothIconByLongPressChange(isHeld);
}

// --- Buttons ---------------------------------------------------------------------------------------

bool UGCTrackPanel::HasRoom() const {
    // Stops the film even if there turns out to be no room.
    Film().Pause();
    const Track& track = Track::Of(Editor().Track());
    // With `most` at 3, a third item can still be added but not a fourth.
    bool hasRoom = Film().Items(track.layer).size() < track.most;
    if (!hasRoom) Toast::Show(Toast::Type::Warning, Localization::Get("QW_Toast_CanHave_Exceed"));
    return hasRoom;
}
void UGCTrackPanel::OnAdd() {
    if (HasRoom()) Track::Of(Editor().Track()).add(Editor());
}
void UGCTrackPanel::OnOpenBoothPopup() {
    if (HasRoom()) Track::AddFromList(Editor());
}

void UGCTrackPanel::OnRemove() {
    // Checked here as well as by the buttons' state, because there may be no item to dereference.
    if (FilmItem* item = Editor().Selected()) Editor().Remove(*item);
}
void UGCTrackPanel::OnChangeMember() {
    if (Editor().Selected()) Track::ChangeMembers(Editor());
}
void UGCTrackPanel::OnChangeDress() {
    if (Editor().Selected()) Track::ChangeOutfits(Editor());
}
void UGCTrackPanel::OnModify() {
    if (!Editor().Selected()) return;
    // OnOpen shows this button for texts and photos alone, so whatever isn't a text here is a
    // photo.
    Editor().Track() == Layer::Texts ? Track::ChangeText(Editor()) : Track::ChangePhoto(Editor());
}
void UGCTrackPanel::OnCut() {
    if (Editor().Selected()) Track::CropPhoto(Editor());
}

// Texts are checked before the panel closes; other layers, and a text layer without items, close
// at once.
void UGCTrackPanel::OnConfirm() {
    bool hasTexts = Editor().Track() == Layer::Texts && !Film().Items(Layer::Texts).empty();
    if (!hasTexts) return OnClose();
    engine::Dispatcher::Start(Check(*this), *this);
}

// Sends all texts in one request, so "Hello" and "Sea" go as "Hello,Sea,". A refusal therefore
// concerns them together.
engine::Routine UGCTrackPanel::Check(engine::Ref<UGCTrackPanel> self) {
    auto loading = Loading::Create();
    std::string all;
    for (FilmItem* item : self->Film().Items(Layer::Texts))
        all += static_cast<FilmText*>(item)->Info().Text + ",";
    auto mayBeSaid = co_await VLogServer::TextCheck(std::move(all));
    // The panel may have gone while the answer was on its way, so `self` is tested before it is
    // used again.
    if (!self) co_return;
    // No answer is not the same as a no: either keeps the panel open, but the message differs.
    if (mayBeSaid && *mayBeSaid) co_return self->OnClose();
    Toast::Show(Toast::Type::Error,
                Localization::Get(mayBeSaid ? "VLOG_TEXT_REFUSED" : "COMMON_ERROR_NETWORK"));
}

}  // namespace QuveloHesparo
