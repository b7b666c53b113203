/*
 * Draws a window on a row and lets fingers change it. Handles report to the lambdas of ListenTo
 * and OnCreate: PullTo moves one edge, and after a long press MoveTo shifts the whole. Both end in
 * Show, which lays out the rects and tells the derived row through OnChangedTimelineRect.
 * BeginDrag and EndDrag enclose the gesture. One event, shared by the rows, tells that the user
 * changed something.
 */
#include "module/app/media-editor/timeline/TimelineCellView.h"

#include <algorithm>
#include <utility>

#include "engine/base/Record.h"
#include "module/QUVELO.Common/phone/HapticUtils.h"
#include "module/app/camera/screen/BasePopupPresenter.h"

ENGINE_RECORD(TimelineCellView, originTimeline, timeline, leftTrimmingBar, rightTrimmingBar, body,
              showTrimmingBar, enableOnLongPress)

namespace {
engine::Global<engine::Event<>> changed;
}

engine::Event<>& TimelineCellView::OnChangedTimelineState() { return *changed; }

void TimelineCellView::OnCreate() {
    ListenTo(*leftTrimmingBar, Edge::Left);
    ListenTo(*rightTrimmingBar, Edge::Right);
    if (body) {
        body->needsHold = true;
        body->held.Add(*this, [this] { OnLongPressTimeline(); });
        body->moved.Add(*this, [this](float touch) { MoveTo(touch); });
        body->ended.Add(*this, [this] { LetGo(); });
    }
    SetShowTrimmingBar(showTrimmingBar);
    // Derived rows get OnChangedTimelineRect here, perhaps before they have anything to show.
    Show(Change::Shown);
}

void TimelineCellView::ListenTo(TimelineHandle& bar, Edge edge) {
    bar.began.Add(*this, [this, &bar] {
        // It may lie over the other one.
        bar.Object().SetPlace(bar.Object().Parent()->Children().size() - 1);
        // After a long press on the bar, OnLongPressTimeline has already begun the drag.
        if (!isMoving_) BeginDrag();
    });
    bar.held.Add(*this, [this] {
        if (MovesByBars()) OnLongPressTimeline();
    });
    bar.moved.Add(*this, [this, edge](float touch) {
        if (isMoving_) return MoveTo(touch);
        PullTo(edge, touch);
    });
    bar.ended.Add(*this, [this] { LetGo(); });
}

// --- Shown -----------------------------------------------------------------------------------------

float TimelineCellView::BarWidth() const {
    return engine::UiRect::Find(leftTrimmingBar->Object())->Width();
}

void TimelineCellView::SetTrimmingBoundary(float begin, float end) {
    window_.left = begin * MaxTimelineWidth;
    window_.right = end * MaxTimelineWidth;
    Show(Change::Shown);
}

void TimelineCellView::SetOriginBoundary(float begin, float end) {
    window_.from = begin * MaxTimelineWidth;
    window_.to = end * MaxTimelineWidth;
    Show(Change::Shown);
}

void TimelineCellView::SetShowTrimmingBar(bool isShown) {
    showTrimmingBar = isShown;
    leftTrimmingBar->Object().SetActive(isShown);
    rightTrimmingBar->Object().SetActive(isShown);
}

void TimelineCellView::RefreshCellView() {
    if (!Data()) return;
    window_ = TimelineWindow::Of(*Data());
    Show(Change::Shown);
}

void TimelineCellView::Show(Change change) {
    auto span = [](engine::UiRect& rect, float left, float right) {
        // Cuts what is drawn, not window_.
        right = std::min(right, MaxTimelineWidth);
        rect.SetPosition({left, rect.Position().y});
        rect.SetWidth(std::max(right - left, 0.0F));
    };
    if (originTimeline) span(*originTimeline, window_.from, window_.to);
    span(*timeline, window_.left, window_.right);
    auto place = [](TimelineHandle& bar, float at) {
        auto& rect = *engine::UiRect::Find(bar.Object());
        rect.SetPosition({at, rect.Position().y});
    };
    place(*leftTrimmingBar, window_.left);
    place(*rightTrimmingBar, window_.right - BarWidth());
    OnChangedTimelineRect(change);
}

// --- Dragged ---------------------------------------------------------------------------------------

void TimelineCellView::PullTo(Edge edge, float touch) {
    changed->Raise();
    window_.Pull(edge, touch, BarWidth(), NarrowestWindow());
    Show(edge == Edge::Left ? Change::Left : Change::Right);
    if (auto* screen = Object().GetAbove<BasePopupPresenter>()) screen->UseTrim = true;
}

void TimelineCellView::OnLongPressTimeline() {
    isMoving_ = true;
    // The press brings no place; the first move takes the grip.
    grip_.reset();
    HapticUtils::Execute(true);
    for (const auto& object : enableOnLongPress) object->SetActive(true);
    BeginDrag();
}

void TimelineCellView::MoveTo(float touch) {
    if (!isMoving_) return;
    if (!grip_) {
        grip_ = touch - window_.left;
        width_ = window_.Width();
    }
    // The last move may have cut the end off at the row's edge; from the width taken with the grip
    // it gets its length back.
    window_.right = window_.left + width_;
    // Grabbed at 150 with the left edge at 100, the grip is 50; a touch at 180 then asks for 130.
    window_.MoveTo(touch - *grip_, BarWidth(), Data() && Data()->Duration > 0);
    int place = int(window_.left);
    // Ticks once as the left edge enters the marker's whole unit: with the marker at 120.6, on
    // coming from 119 to 120.
    if (std::exchange(lastTick_, place) != place && place == int(MarkerPlace())) {
        HapticUtils::Execute(true);
    }
    Show(Change::Moved);
}

void TimelineCellView::LetGo() {
    // A pull has raised the event on its way; a move raises it once, here.
    if (std::exchange(isMoving_, false)) {
        for (const auto& object : enableOnLongPress) object->SetActive(false);
        changed->Raise();
    }
    EndDrag();
}
