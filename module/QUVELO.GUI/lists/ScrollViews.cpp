/*
 * Decides who gets a drag when a scroll view shares the finger with something around it. One kind
 * passes the drag back and forth between itself and the outer column and hands over leftover
 * velocity; one settles by direction, at the start of a drag, who keeps it; one changes the height
 * of a sheet before its list scrolls. Positions run from 1 at the start to 0 at the end, and a
 * positive y movement goes towards the end.
 */
#include "module/QUVELO.GUI/lists/ScrollViews.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"

ENGINE_COMPONENT(PriorityScrollView, "PriorityScrollView", parentUpFirst, parentDownFirst,
                 dontPassToParent, parentScrollView)
ENGINE_COMPONENT(DirectionScrollView, "DirectionScrollView")
ENGINE_COMPONENT(ResizableScrollView, "ResizableScrollView", resizeTarget, resizableHeight,
                 targetSizeChanged, onDragging)

using engine::PointerEvent;
using engine::ScrollView;
using engine::UiRect;
using engine::Vector2;

namespace {

ScrollView* Outer(const ScrollView& inner) {
    engine::SceneObject* above = inner.Object().Parent();
    return above ? above->GetAbove<ScrollView>() : nullptr;
}

bool IsAtStart(const ScrollView& view) { return view.Position().y >= 0.99999F; }
bool IsAtEnd(const ScrollView& view) { return view.Position().y <= 0.00001F; }
bool IsElastic(const ScrollView& view) { return view.movement == ScrollView::Movement::Elastic; }
/// Content that fits is always at its start.
bool HasMoreBelow(const ScrollView& view) {
    return view.content && view.content->Height() > UiRect::Find(view.Object())->Height() &&
           !IsAtEnd(view);
}

/// For a view that takes a drag over: it begins where the finger is now.
PointerEvent FromHere(PointerEvent event) {
    // A finger at 300 after a step of 4 counts as pressed at 296, so this step is still part of
    // the drag and the way before it isn't.
    event.pressPosition.at = event.position.at - event.moved.by;
    return event;
}

// The source stops and is pinned to position; whatever velocity the destination had is replaced.
void PassVelocity(ScrollView& source, ScrollView& destination, Vector2 position) {
    destination.velocity = std::exchange(source.velocity, {});
    source.SetPosition(position);
}

}  // namespace

// --- A column in a column --------------------------------------------------------------------------

ScrollView* PriorityScrollView::ParentScrollView() {
    if (!parentScrollView) parentScrollView = Outer(*this);
    return parentScrollView.Get();
}

// True when the content is lower than the window, save where this view is elastic and its parent
// isn't. Reads parentScrollView unchecked, so callers go through ParentScrollView first.
bool PriorityScrollView::IsAlwaysYield() const {
    return content && UiRect::Find(Object())->Height() > content->Height() &&
           (!IsElastic(*this) || IsElastic(*parentScrollView));
}

// True if the parent takes the step. With the default flags, this view at 0.8 and the parent at
// 0.5, a finger going up moves the parent; one going down moves this view until it is back at 1.
bool PriorityScrollView::Yields(float moved) const {
    const ScrollView& parent = *parentScrollView;
    if (IsAlwaysYield()) return true;
    if (moved > 0) return IsAtEnd(*this) || (parentUpFirst && HasMoreBelow(parent));
    if (parentDownFirst) return IsAtStart(*this) || !IsAtStart(parent);
    // With both at their start, a view that can stretch keeps the pull if its parent can't.
    bool canPull = IsElastic(*this) && !IsElastic(parent);
    return IsAtStart(*this) && !(canPull && IsAtStart(parent));
}

// Asked again for each event, so a drag can change sides half-way: one view is told of an end, the
// other of a beginning. Null means that this view takes the event itself.
ScrollView* PriorityScrollView::Choose(const PointerEvent& event) {
    ScrollView* parent = ParentScrollView();
    if (!parent) return nullptr;
    bool yields = Yields(event.moved.by.y);
    if (yields != std::exchange(lastIsYield_, yields)) {
        if (yields) {
            // Named with the base class, since the own override would ask Choose again.
            ScrollView::OnDragEnd(event);
            parent->OnDragBegin(FromHere(event));
        } else {
            parent->OnDragEnd(event);
            ScrollView::OnDragBegin(FromHere(event));
        }
    }
    return yields ? parent : nullptr;
}

void PriorityScrollView::OnDragBegin(const PointerEvent& event) {
    // A virtual call, so a parent of this same kind chooses again between itself and its own
    // parent.
    if (ScrollView* other = Choose(event)) return other->OnDragBegin(event);
    ScrollView::OnDragBegin(event);
}
void PriorityScrollView::OnDrag(const PointerEvent& event) {
    if (ScrollView* other = Choose(event)) return other->OnDrag(event);
    ScrollView::OnDrag(event);
}
void PriorityScrollView::OnDragEnd(const PointerEvent& event) {
    if (ScrollView* other = Choose(event)) return other->OnDragEnd(event);
    ScrollView::OnDragEnd(event);
}

void PriorityScrollView::OnLateFrame() {
    PassMomentum();
    ScrollView::OnLateFrame();
}

// Hands a fling to the other list once its own list is at its limit. With parentUpFirst, an outer
// list at 0 with a velocity of 1000 stops there, and this view goes on with the 1000 if it isn't
// at its end.
void PriorityScrollView::PassMomentum() {
    ScrollView* parent = ParentScrollView();
    if (!parent || dontPassToParent || parent->Dragging() || IsAlwaysYield()) return;
    float own = velocity.y;
    float outer = parent->velocity.y;
    if (std::abs(own) + std::abs(outer) < 0.0001F) return;
    constexpr Vector2 end{0, 0};
    constexpr Vector2 start{0, 1};
    if (parentUpFirst && !IsAtEnd(*this) && IsAtEnd(*parent) && outer > 0) {
        PassVelocity(*parent, *this, end);
    } else if (IsAtEnd(*this) && own > 0 &&
               (parentUpFirst ? IsAtEnd(*parent) : IsAtStart(*parent))) {
        PassVelocity(*this, *parent, end);
    }
    // Read again, since the upward half may have moved a velocity across.
    own = velocity.y;
    outer = parent->velocity.y;
    if (parentDownFirst && !IsAtStart(*this) && IsAtStart(*parent) && outer < 0) {
        PassVelocity(*parent, *this, start);
    } else if (IsAtStart(*this) && own < 0 &&
               (parentDownFirst ? IsAtStart(*parent) : IsAtEnd(*parent))) {
        PassVelocity(*this, *parent, start);
    }
}

// --- A row in a column -----------------------------------------------------------------------------

void DirectionScrollView::OnStart() { parentScrollView_ = Outer(*this); }

// A row that is only horizontal keeps a step of (6, 2) and yields one of (2, 6). Equal parts count
// as upright.
bool DirectionScrollView::NeedYieldEvent(const PointerEvent& event) const {
    bool isSideways = std::abs(event.moved.by.x) > std::abs(event.moved.by.y);
    return isSideways ? vertical : horizontal;
}

void DirectionScrollView::OnDragBegin(const PointerEvent& event) {
    // Settled once and kept until the drag ends, so a finger that turns doesn't change lists.
    isYieldDragging_ = NeedYieldEvent(event);
    if (!isYieldDragging_) return ScrollView::OnDragBegin(event);
    if (parentScrollView_) parentScrollView_->OnDragBegin(event);
    if (nextBeginDragHandler) nextBeginDragHandler(event);
    // Lets go of a drag this view may still hold, as the end of a yielded drag doesn't reach the
    // base class.
    ScrollView::OnDragEnd(event);
}
void DirectionScrollView::OnDrag(const PointerEvent& event) {
    if (!isYieldDragging_) return ScrollView::OnDrag(event);
    if (parentScrollView_) parentScrollView_->OnDrag(event);
    if (nextDragHandler) nextDragHandler(event);
}
void DirectionScrollView::OnDragEnd(const PointerEvent& event) {
    if (!isYieldDragging_) return ScrollView::OnDragEnd(event);
    if (parentScrollView_) parentScrollView_->OnDragEnd(event);
    if (nextEndDragHandler) nextEndDragHandler(event);
}

// --- A list in a sheet -----------------------------------------------------------------------------

void ResizableScrollView::OnStart() {
    if (resizeTarget) defaultTargetHeight_ = resizeTarget->Height();
}

bool ResizableScrollView::IsAtTop() const {
    // Within one unit: content of 900 at 0.9995 is 0.45 down and still counts as at the top.
    return !content || (1 - Position().y) * content->Height() < 1;
}

void ResizableScrollView::SetTargetHeight(float height) {
    resizeTarget->SetHeight(height);
    targetSizeChanged.Raise();
}

void ResizableScrollView::ContinueAsScroll(const PointerEvent& event) {
    ScrollView::OnDragBegin(FromHere(event));
    ScrollView::OnDrag(event);
}

void ResizableScrollView::OnDragBegin(const PointerEvent& event) {
    if (isSnapping_) return;
    onDragging.Raise();
    isDragging_ = resizeTarget && IsAtTop();
    if (!isDragging_) ScrollView::OnDragBegin(event);
}

void ResizableScrollView::OnDrag(const PointerEvent& event) {
    if (isSnapping_) return;
    if (!resizeTarget) return ScrollView::OnDrag(event);
    float moved = engine::Canvas::Units(Object(), event.moved).y;
    float height = resizeTarget->Height();
    float most = defaultTargetHeight_ + resizableHeight;
    if (isDragging_) {
        float wanted = height + moved;
        // With a default of 200, a most of 300, a height of 280 and a step of 30, wanted is 310:
        // the sheet stops at 300 and the list takes the drag over with this same event.
        float allowed = std::clamp(wanted, defaultTargetHeight_, most);
        if (allowed != height) SetTargetHeight(allowed);
        isDragging_ = wanted >= defaultTargetHeight_ && wanted < most;
        if (!isDragging_) ContinueAsScroll(event);
        return;
    }
    bool isAtTop = IsAtTop();
    // The list has the drag here. The sheet takes it back on a downward step with the list at its
    // top, or on an upward one while the sheet is at its lowest and the list isn't at its top.
    // This event then moves neither; the next one moves the sheet.
    bool shrinks = isAtTop && height > defaultTargetHeight_ && moved < 0;
    bool grows = !isAtTop && height == defaultTargetHeight_ && moved > 0;
    isDragging_ = shrinks || grows;
    if (!isDragging_) ScrollView::OnDrag(event);
}

void ResizableScrollView::OnDragEnd(const PointerEvent& event) {
    if (isSnapping_) return;
    ScrollView::OnDragEnd(event);
    if (!resizeTarget || resizableHeight <= 0) return;
    float share = (resizeTarget->Height() - defaultTargetHeight_) / resizableHeight;
    // For a sheet of 200 to 300 let go at 240: a downward or zero step takes it back to 200, an
    // upward one on to 300.
    if (share < 0.5F && event.moved.by.y <= 0) {
        Snap(defaultTargetHeight_);
    } else if (event.moved.by.y >= 0) {
        Snap(defaultTargetHeight_ + resizableHeight);
    }
}

void ResizableScrollView::Snap(float height) {
    if (!resizeTarget || resizeTarget->Height() == height) return;
    // A finger may leave after the list was hidden.
    if (!Object().InScene()) return SetTargetHeight(height);
    // Set before the routine starts, as the routine clears it at its end; until then drags are
    // ignored.
    isSnapping_ = true;
    Start(RunSnap(height));
}

engine::Routine ResizableScrollView::RunSnap(float height) {
    constexpr double duration = 0.2;
    double since = engine::Time::Now();
    float from = resizeTarget->Height();
    for (float share = 0; share < 1 && resizeTarget;) {
        // Goes by the clock and not by frames: from 200 to 300 it is at 250 after 0.1 s. The cap
        // at 1 makes the last step land on height.
        share = std::min(float((engine::Time::Now() - since) / duration), 1.0F);
        SetTargetHeight(from + (height - from) * share);
        if (share < 1) co_await engine::NextFrame{};
    }
    isSnapping_ = false;
}
