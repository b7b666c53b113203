/*
 * Teaches timeline gestures page by page over a darkened background. After the fade-in ShowPage
 * turns on one page and SetCurrentIndex lets the row act out its gesture; Next moves on. Past the
 * last page the row is hidden, the background fades out and the popup closes, which stores the
 * flag that CheckEverSeen reads. The derived classes supply the row and the key, and currentIndex_
 * ties taps and running animations to the page in view.
 */
#include "module/app/media-editor/timeline/EditTutorials.h"

#include <utility>

#include "engine/base/Record.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/settings/PreferenceUtils.h"
#include "module/QUVELO.Common/text/Localization.h"

ENGINE_COMPONENT(VideoEditTutorialPresenter, "VideoEditTutorialPresenter", background, tutorials,
                 timelineCellView, tutorialMessage)
ENGINE_COMPONENT(MusicEditTutorialPresenter, "MusicEditTutorialPresenter", background, tutorials,
                 timelineCellView)
ENGINE_CALLS(VideoEditTutorialPresenter, Next)
ENGINE_CALLS(MusicEditTutorialPresenter, Next)

namespace {

constexpr float fading = 0.5F;
constexpr float half = 0.5F;

}  // namespace

// With the always-on setting this is false even when the flag is stored, so the tutorial comes
// again.
bool BaseTutorialPresenter::CheckEverSeen(const engine::Key& key) {
    return !PreferenceUtils::SettingsAlwaysOnTutorial().Value() &&
           NativePreference::GetInt(key) == 1;
}

// --- Pages -----------------------------------------------------------------------------------------

void BaseTutorialPresenter::OnOpened() {
    constexpr float dark = 0.8F;
    ArPopupBase::OnOpened();
    // The popup can be closed or gone before the fade ends, hence the Ref and the test for
    // closing.
    DoFade(*background, dark, fading, [self = engine::Ref(*this)] {
        if (!self || self->IsClosing()) return;
        if (self->tutorials.empty()) return self->Close();
        self->ShowPage(self->InitialIndex);
    });
}

void BaseTutorialPresenter::OnClosed() {
    ArPopupBase::OnClosed();
    // Stored on closing, so a tutorial left before its last page counts as seen too.
    NativePreference::SetInt(SeenKey(), 1);
}

void BaseTutorialPresenter::Next() {
    // The index is -1 until the fade-in has ended and equals the number of pages after the last
    // one, so taps during either fade do nothing.
    if (currentIndex_ < 0 || currentIndex_ >= std::ssize(tutorials)) return;
    tutorials[size_t(currentIndex_)]->SetActive(false);
    ShowPage(currentIndex_ + 1);
}

void BaseTutorialPresenter::ShowPage(int index) {
    // Set before the animation starts, because ShowWindow captures it to know its page.
    currentIndex_ = index;
    if (index < std::ssize(tutorials)) {
        tutorials[size_t(index)]->SetActive(true);
        SetCurrentIndex(index);
    } else {
        Row().Object().SetActive(false);
        DestroyPopup();
    }
}

void BaseTutorialPresenter::DestroyPopup() {
    DoFade(*background, 0, fading, [self = engine::Ref(*this)] {
        if (self && !self->IsClosing()) self->Close();
    });
}

// --- The row ---------------------------------------------------------------------------------------

void BaseTutorialPresenter::SetCurrentIndex(int index) {
    Row().Object().SetActive(true);
    // Page 0 shows trimming and later pages show moving. Starting at index 1 therefore skips
    // trimming.
    if (index == 0) return ShowTrimming();
    ShowMoving();
}

void BaseTutorialPresenter::ShowWindow(float from, float to, std::function<float(float)> endOf) {
    constexpr float seconds = 3;
    GetTweeningPosition(from, to, seconds,
                        [row = engine::Ref(Row()), page = currentIndex_, self = engine::Ref(*this),
                         endOf = std::move(endOf)](engine::Vector2 place) {
                            // An animation of an earlier page may still run after a tap; it must
                            // not move the row that the next page now uses.
                            if (!row || !self || self->currentIndex_ != page) return;
                            row->SetTrimmingBoundary(place.x, endOf(place.x));
                        });
}

void BaseTutorialPresenter::ShowTrimming() {
    // The begin goes from 0 to 0.5 while the end stays at 1.
    ShowWindow(0, half, [](float) { return 1.0F; });
}

void BaseTutorialPresenter::ShowMoving() {
    Row().OnLongPressTimeline();
    // The window keeps its width: from 0.5 to 1 at first, from 0 to 0.5 at the end.
    ShowWindow(half, 0, [](float begin) { return begin + half; });
}

// --- For the medium --------------------------------------------------------------------------------

void VideoEditTutorialPresenter::OnCreate() {
    tutorialMessage->text =
        Localization::Get("CC_TUTORIAL_SELECT_SECOND", int(DecoItem::LongestLine));
    // Hidden during the fade-in; SetCurrentIndex shows it with the first page.
    timelineCellView->Object().SetActive(false);
}

VideoEditTutorialPresenter& VideoEditTutorialPresenter::UseOnlyFirstTooltip(bool use) {
    InitialIndex = use ? 1 : 0;
    return *this;
}

VideoEditTutorialPresenter& VideoEditTutorialPresenter::SetThumbnails(
    MediaTimelineCellView::Pictures pictures) {
    timelineCellView->SetThumbnails(std::move(pictures));
    return *this;
}

VideoEditTutorialPresenter& VideoEditTutorialPresenter::ExistItem(bool existItem) {
    timelineCellView->OnChangedUiSate(EditUiState::Sub, DecoModel::DecoType::Trimming, existItem);
    return *this;
}

void VideoEditTutorialPresenter::SetCurrentIndex(int index) {
    timelineCellView->progressBar->Object().SetActive(false);
    BaseTutorialPresenter::SetCurrentIndex(index);
}

// --- For a track -----------------------------------------------------------------------------------

MusicEditTutorialPresenter& MusicEditTutorialPresenter::SetDecoItem(const DecoItem& item) {
    // A copy, so that the changes below leave the listed item as it is. It has no object on the
    // canvas and spans the whole range from 0 to 1, the same scale in which ShowWindow moves the
    // bars.
    auto shown = std::make_shared<DecoItem>(item);
    shown->SceneObjectOnCanvas = nullptr;
    shown->IsSelected = true;
    shown->OrgBegin = shown->TrimBegin = 0;
    shown->OrgEnd = shown->TrimEnd = 1;
    timelineCellView->SetData(std::any(std::move(shown)));
    return *this;
}
