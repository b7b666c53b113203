/*
 * Shows a medium on a row and lets fingers cut, shift, scroll and seek it. On a frame, a trim set
 * elsewhere goes into the window, the strip's scroll position moves the line that the row stands
 * for, and the marker takes its place from the clock. Changes by a finger go the other way: from
 * the window through StoreTrim into the bound Trim, and on to ShowAt. BeginDrag and ShowAt take
 * hold_, and it goes once neither isDragging_ nor isSeeking_ is set.
 */
#include "module/app/media-editor/timeline/MediaTimelineCellView.h"

#include <algorithm>
#include <utility>

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/media-editor/timeline/VideoThumbCellView.h"

ENGINE_RECORD(MediaTimelineCellView, thumbView, cellTemplate, progressBar, leftDimArea,
              rightDimArea, videoStatusBar, trimmedTime)
ENGINE_COMPONENT(VideoThumbCellView, "VideoThumbCellView", picture)

using Quvelo::UI::CollectionViewBase;

void MediaTimelineCellView::OnCreate() {
    TimelineCellView::OnCreate();
    if (progressBar) {
        progressBar->began.Add(*this, [this] { BeginDrag(); });
        progressBar->moved.Add(*this, [this](float touch) { DragMarker(touch); });
        progressBar->ended.Add(*this, [this] { EndDrag(); });
    }
    if (!thumbView) return;
    // Without it, a drag on the body short of a long press would scroll the list around the row
    // instead of the strip.
    if (body) body->scroller = thumbView->Object().Get<engine::ScrollView>();
    thumbView->SetCellViewSizeDelegate(this);
    thumbView->SetDelegate(this);
}

// Keeps a pointer to the trim, which has to outlive the binding. A shown duration of zero differs
// from that of a loaded medium, so the first frame fills the window even if the trim equals
// shown_.
void MediaTimelineCellView::Bind(KIVRA::IReplay& replay, KIVRA::Trim& trim) {
    replay_ = replay;
    trim_ = &trim;
    shownDuration_ = 0;
    if (videoStatusBar) videoStatusBar->Bind(replay);
    OnFrame();
}

// lineBegin_ may lie past either end and is clamped here: of 90 seconds, 45 gives a line from 30
// to 90. Without a replay the line is empty, at zero.
EditLine MediaTimelineCellView::Line() const {
    double length = replay_ ? replay_->Duration() : 0;
    double seconds = std::min(length, DecoItem::LongestLine);
    return {.begin = std::clamp(lineBegin_, 0.0, length - seconds), .seconds = seconds};
}

void MediaTimelineCellView::OnFrame() {
    if (!replay_ || replay_->Duration() <= 0) return;
    FollowTrim();
    FollowScroll();
    if (!isDragging_) PlaceMarker(replay_->Time());
}

// --- The window ------------------------------------------------------------------------------------

/// Others set it too; of a long medium the line takes a minute.
void MediaTimelineCellView::FollowTrim() {
    double length = replay_->Duration();
    if (*trim_ == shown_ && length == shownDuration_) return;
    // The last cell's width depends on the duration, so the strip is laid out anew when that
    // changes.
    if (std::exchange(shownDuration_, length) != length && thumbView) thumbView->Resize(true);
    shown_ = *trim_;
    SetTrimmingBoundary(Line().ShareOf(shown_.begin),
                        Line().ShareOf(shown_.end < 0 ? length : shown_.end));
    if (length > DecoItem::LongestLine) StoreTrim();
}

void MediaTimelineCellView::StoreTrim() {
    EditLine line = Line();
    trim_->begin = line.TimeOf(window_.left / MaxTimelineWidth);
    trim_->end = line.TimeOf(window_.right / MaxTimelineWidth);
    // Else FollowTrim would take the row's own change for someone else's on the next frame.
    shown_ = *trim_;
}

void MediaTimelineCellView::OnChangedTimelineRect(Change change) {
    if (leftDimArea) leftDimArea->SetWidth(window_.left);
    if (rightDimArea) rightDimArea->SetWidth(MaxTimelineWidth - window_.right);
    if (!replay_) return;
    // A window merely shown came from the trim; writing it back would turn a negative end into a
    // number.
    if (change != Change::Shown) StoreTrim();
    EditLine line = Line();
    double begin = line.TimeOf(window_.left / MaxTimelineWidth);
    if (videoStatusBar) videoStatusBar->begin = begin;
    if (trimmedTime) {
        TimelineTime time(double(window_.Width() / MaxTimelineWidth) * line.seconds);
        trimmedTime->text = Localization::Get("CC_EDITOR_TRIM_TIME", time.Text());
    }
    if (change == Change::Left || change == Change::Moved) ShowAt(begin);
    if (change == Change::Right)
        ShowAt(line.TimeOf((window_.right - MarkerWidth()) / MaxTimelineWidth));
}

// --- The marker ------------------------------------------------------------------------------------

float MediaTimelineCellView::MarkerWidth() const {
    return progressBar ? engine::UiRect::Find(progressBar->Object())->Width() : 0;
}

float MediaTimelineCellView::MarkerPlace() const {
    return replay_ ? Line().ShareOf(replay_->Time()) * MaxTimelineWidth : 0;
}

void MediaTimelineCellView::PlaceMarker(double time) {
    if (!progressBar) return;
    auto& marker = *engine::UiRect::Find(progressBar->Object());
    marker.SetPosition({Line().ShareOf(time) * MaxTimelineWidth, marker.Position().y});
}

void MediaTimelineCellView::DragMarker(float touch) {
    // The finger covers it else.
    constexpr float beside = 30;
    float place = std::clamp(touch - beside, window_.left, window_.right);
    ShowAt(Line().TimeOf(place / MaxTimelineWidth));
}

void MediaTimelineCellView::Rewind() {
    if (!replay_) return;
    BeginDrag();
    ShowAt(trim_->begin);
    EndDrag();
}

// --- The clock stands meanwhile --------------------------------------------------------------------

void MediaTimelineCellView::BeginDrag() {
    if (!replay_ || std::exchange(isDragging_, true)) return;
    if (!hold_) hold_.emplace(*replay_, KIVRA::IReplay::Hold::By::Finger);
}

void MediaTimelineCellView::EndDrag() {
    isDragging_ = false;
    LetGoOfClock();
}

void MediaTimelineCellView::LetGoOfClock() {
    if (!isDragging_ && !isSeeking_) hold_.reset();
}

/// At most one moment is on the way; where the finger is by then comes next.
void MediaTimelineCellView::ShowAt(double seconds) {
    PlaceMarker(seconds);
    wanted_ = seconds;
    if (!hold_) hold_.emplace(*replay_, KIVRA::IReplay::Hold::By::Finger);
    // If 4 and 5 are asked for while 3 is on its way, 5 comes next and 4 is skipped.
    if (!std::exchange(isSeeking_, true)) engine::Dispatcher::Start(Seek(*this), *this);
}

engine::Routine MediaTimelineCellView::Seek(engine::Ref<MediaTimelineCellView> self) {
    while (self->wanted_) {
        // Emptied before the wait, so that a moment set meanwhile survives and gets its own round.
        double wanted = *std::exchange(self->wanted_, std::nullopt);
        (void)co_await self->hold_->ShowAt(wanted);
    }
    // Before letting go, which keeps the clock held while this is set.
    self->isSeeking_ = false;
    self->LetGoOfClock();
}

// --- The strip -------------------------------------------------------------------------------------

int MediaTimelineCellView::MaxVisibleThumbnailCount() const {
    return int(MaxTimelineWidth / thumbView->cellSize.x + 0.5F);
}

void MediaTimelineCellView::SetThumbnails(Pictures thumbnails) {
    thumbnails_ = std::move(thumbnails);
    // A finger would lose its hold.
    if (!thumbView->Object().Get<engine::ScrollView>()->Dragging())
        thumbView->ReloadData(thumbView->NormalizedScrollPosition());
}

int MediaTimelineCellView::GetNumberOfCells(CollectionViewBase& /*scroller*/) {
    return CellCount();
}

Quvelo::UI::CollectionViewCell* MediaTimelineCellView::GetCellView(CollectionViewBase& scroller,
                                                                   int dataIndex,
                                                                   int /*cellIndex*/) {
    auto* cell = scroller.GetCellView(*cellTemplate);
    if (!cell) return nullptr;
    cell->dataIndex = dataIndex;
    cell->SetData(CellData(dataIndex));
    cell->Object().SetActive(true);
    return cell;
}

/// The last one reaches to the medium's end.
float MediaTimelineCellView::GetCellViewSize(CollectionViewBase& /*scroller*/, int dataIndex) {
    float width = thumbView->cellSize.x;
    if (!replay_ || dataIndex < CellCount() - 1) return width;
    double minutes = std::max(replay_->Duration() / DecoItem::LongestLine, 1.0);
    // Of 84 seconds, at eight cells a row, eleven cells would cover 1.375 rows of 1.4; the last
    // one grows from 0.125 to 0.15 of a row.
    return std::max(float(minutes) * MaxTimelineWidth - width * float(dataIndex), width);
}

// The trim is written last: FollowScroll stores the window's part into it, and with lineBegin_ up
// to date the next frame finds no scrolling that would overwrite it.
void MediaTimelineCellView::Restore(const KIVRA::Trim& trim, double lineBegin) {
    thumbView->SetLinearVelocity(0);
    thumbView->SetScrollPosition(float(lineBegin / DecoItem::LongestLine) * MaxTimelineWidth);
    // It takes the window along.
    FollowScroll();
    *trim_ = trim;
}

void MediaTimelineCellView::FollowScroll() {
    if (!thumbView || replay_->Duration() <= DecoItem::LongestLine) return;
    constexpr double least = 0.1;
    double before = Line().begin;
    double way = double(thumbView->ScrollPosition() / MaxTimelineWidth) * DecoItem::LongestLine;
    const auto* finger = thumbView->Object().Get<engine::ScrollView>();
    // Less than a tenth of a unit counts as standing still; once the finger is off too, the drag
    // begun by the scrolling ends.
    if (std::abs(way - lineBegin_) * double(MaxTimelineWidth) / DecoItem::LongestLine < least) {
        if (!finger->Dragging() && std::exchange(isScrolling_, false)) EndDrag();
        return;
    }
    if (!std::exchange(isScrolling_, true)) BeginDrag();
    lineBegin_ = way;
    // Measured between clamped lines, so pulling the strip past its end shifts nothing.
    double moved = Line().begin - before;
    // The window stays where it is on the row while the line moves below: from 0 to 20 seconds, a
    // part of 0 to 60 becomes 20 to 80.
    StoreTrim();
    OnScrolled.Raise(Line().begin);
    OnChangedTimelineState().Raise();
    if (videoStatusBar) videoStatusBar->begin = trim_->begin;
    // The moment shown moves along by as much; one still waiting in wanted_ goes before the
    // clock's.
    ShowAt((wanted_ ? *wanted_ : replay_->Time()) + moved);
}
