/*
 * Turns the pointer events on a handle into held, began, moved and ended, or passes them to a
 * list. A drag is claimed at its beginning by Take, or else goes to the list. Release closes a
 * claim or a hold, whether the finger leaves or the handle is disabled.
 */
#include "module/app/media-editor/timeline/TimelineHandle.h"

#include <utility>

#include "engine/base/Record.h"
#include "engine/ui/Canvas.h"
#include "module/app/media-editor/timeline/TimelineCellView.h"

ENGINE_COMPONENT(TimelineHandle, "TimelineHandle", needsHold, scroller)

using engine::PointerEvent;

void TimelineHandle::OnCreate() {
    auto& press = Object().Add<engine::Gesture>(
        [](engine::Gesture& made) { made.kind = engine::Gesture::Kind::LongPress; });
    press.changed.Add(*this, [this, &press] {
        // A long press counts if the finger is still down and has not taken the handle by
        // dragging.
        if (press.Now() != engine::Gesture::State::Ended || isTaken_ || !isPressed_) return;
        isHeld_ = true;
        held.Raise();
    });
}

engine::ScrollView* TimelineHandle::Scroller() const {
    return scroller ? scroller.Get() : Object().GetAbove<engine::ScrollView>();
}

float TimelineHandle::PlaceOf(const PointerEvent& event) const {
    const auto* row = Object().GetAbove<TimelineCellView>();
    if (!row) return 0;
    auto place = engine::Canvas::PointOn(row->Object(), event.position);
    constexpr float margin = (TimelineWindow::ScreenWidth - TimelineWindow::RowWidth) / 2;
    // A touch on the row's left edge gives the margin, not 0.
    return place ? place->x - engine::UiRect::Find(row->Object())->Local().x + margin : 0;
}

void TimelineHandle::Take() {
    if (!std::exchange(isTaken_, true)) began.Raise();
}

void TimelineHandle::Release() {
    // Both are cleared before ended is raised, so a Release from OnDisable after the drag raises
    // nothing more.
    bool wasHeld = std::exchange(isHeld_, false);
    if (std::exchange(isTaken_, false) || wasHeld) ended.Raise();
}

void TimelineHandle::OnPress(const PointerEvent& event) {
    isPressed_ = true;
    if (auto* list = Scroller()) list->OnPress(event);
}

void TimelineHandle::OnRelease(const PointerEvent& event) {
    isPressed_ = false;
    // While dragging, OnDragEnd does this.
    if (!event.dragging) Release();
}

void TimelineHandle::OnDragBegin(const PointerEvent& event) {
    if (!needsHold || isHeld_) return Take();
    if (auto* list = Scroller()) list->OnDragBegin(event);
}

void TimelineHandle::OnDrag(const PointerEvent& event) {
    if (isTaken_) return moved.Raise(PlaceOf(event));
    if (auto* list = Scroller()) list->OnDrag(event);
}

void TimelineHandle::OnDragEnd(const PointerEvent& event) {
    if (isTaken_) return Release();
    if (auto* list = Scroller()) list->OnDragEnd(event);
}
