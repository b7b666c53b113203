/*
 * Turns pages by passing three views, or four with padding, round in a ring instead of making one
 * for each item. A drag sets offset_, the way from rest in pages, or Turn starts it from 0. Settle
 * then hands it to OnFrame, which eases it to 0, 1 or -1 and lets Shift swap the views' roles once
 * a whole page has gone by. While autoPaging_ is true, fingers pull nothing. Without a template no
 * view is made, and no page is shown or turned.
 */
#include "module/QUVELO.GUI/widgets/SwipeablePage.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

ENGINE_RECORD(SwipeablePageViewBase)
ENGINE_ENUM(SwipeablePageBase::Axis, Horizontal, Vertical)
ENGINE_RECORD(SwipeablePageBase, swipePageViewTemplate, direction, autoPagingDuration, padding,
              turnsFrom, loop, clampScroll)

using engine::UiRect;
using engine::Vector2;

// --- Views -----------------------------------------------------------------------------------------

void SwipeablePageBase::OnCreate() {
    if (!swipePageViewTemplate) return;
    swipePageViewTemplate->Object().SetActive(false);
    prev_ = Make("Prev");
    active_ = Make("Active");
    next_ = Make("Next");
    // The fourth view is for pagers whose neighbours are seen: while a page turns, the one after
    // the next comes into sight. Padding is asked here once, so a later change from 0 makes no
    // fourth view.
    if (padding > 0) {
        extra_ = Make("Extra");
        extra_->Object().SetActive(false);
    } else {
        prev_->Object().SetActive(false);
        next_->Object().SetActive(false);
    }
    UpdateContents(true);
    UpdateLayout();
}

void SwipeablePageBase::OnStart() { parentScrollView_ = Object().GetAbove<engine::ScrollView>(); }

SwipeablePageBase::View SwipeablePageBase::Make(const char* name) {
    auto& object = engine::Instantiate(swipePageViewTemplate->Object(), &Object());
    object.name = name;
    object.SetActive(true);
    return View(object.Get<SwipeablePageViewBase>());
}

float SwipeablePageBase::Itemsize() const {
    Vector2 size = UiRect::Of(Object()).Size();
    return (IsVertical() ? size.y : size.x) - padding;
}

void SwipeablePageBase::Place(const View& view, int slot) {
    float size = Itemsize();
    // Slot 0 is the page at rest. A width of 400 with a padding of 40 makes pages of 360: the
    // active one starts at 20 and the next at 380, so 20 units of it are seen. The vertical axis
    // counts down from the top, so there a positive offset lifts the pages.
    float along = size * (float(slot) + (IsVertical() ? -offset_ : offset_)) + padding / 2;
    UiRect& rect = UiRect::Of(view->Object());
    if (IsVertical()) {
        rect.SetForm({{0, 1}, {1, 1}, {0.5F, 1}, {0, -along}, {0, size}});
    } else {
        rect.SetForm({{0, 0}, {0, 1}, {0, 0.5F}, {along, 0}, {size, 0}});
    }
}

void SwipeablePageBase::UpdateLayout() {
    if (!active_) return;
    laidOutSize_ = Itemsize();
    Place(prev_, -1);
    Place(active_, 0);
    Place(next_, 1);
    // A horizontal page that goes to -1 brings the next one, so the extra view waits at slot 2. On
    // the vertical axis it is 1 that does so.
    if (autoPaging_ && extra_) Place(extra_, (settlingTo_ <= -1) == IsVertical() ? -2 : 2);
}

void SwipeablePageBase::OnLateFrame() {
    if (laidOutSize_ != Itemsize()) UpdateLayout();
}

// --- Items -----------------------------------------------------------------------------------------

int SwipeablePageBase::MaxIndex() {
    // Some sequence may never end.
    constexpr int most = 1'000'000;
    // Counts by asking for one index after another. An empty sequence gives -1, and a long one
    // costs a question for each item on every call.
    int last = -1;
    while (last < most && IsValidIndex(last + 1)) ++last;
    return last;
}

// True if the view was bound. In a loop the index wraps: of 5 items, -1 becomes 4. Without a loop
// it goes to Bind as it is, even -1 or one past the end.
bool SwipeablePageBase::SetDataIndex(const View& view, int index, bool force) {
    const int count = loop ? MaxIndex() + 1 : 0;
    if (count > 0) index = (index % count + count) % count;
    if (!force && index == view->DataIndex) return false;
    view->DataIndex = index;
    Bind(*view, index);
    return true;
}

void SwipeablePageBase::SetCurrentPageIndex(int index) {
    if (index == current_) return;
    current_ = index;
    UpdateContents(false);
}

void SwipeablePageBase::UpdateContents(bool force) {
    if (!active_) return;
    // It is bound when it is shown; what it held may be gone by then.
    if (force && extra_) extra_->DataIndex = INT_MIN;
    if (SetDataIndex(prev_, current_ - 1, force)) prev_->OnDeactive();
    if (SetDataIndex(active_, current_, force)) active_->OnActive();
    if (SetDataIndex(next_, current_ + 1, force)) next_->OnDeactive();
    OnActivePageChanged();
    if (!autoPaging_) return;
    // Contents that come while a page turns end the turning, or Shift would go one page on from
    // the new index.
    Rest();
    UpdateLayout();
}

// Lets the views draw again what they hold. Bind is not called here, as it is by ForceReloadData.
void SwipeablePageBase::ReloadData() {
    if (!active_) return;
    for (const View* view : {&prev_, &active_, &next_}) (*view)->RefreshView();
}

// --- The finger ------------------------------------------------------------------------------------

bool SwipeablePageBase::Yields(const engine::PointerEvent& event) const {
    bool isSideways = std::abs(event.moved.by.x) > std::abs(event.moved.by.y);
    return IsVertical() == isSideways;
}

Vector2 SwipeablePageBase::PointOf(engine::ScreenPoint finger) const {
    return engine::Canvas::PointOn(Object(), finger).value_or(downPosition_);
}

// The way since the finger set out, in pages: 100 of 400 units is 0.25. It ends at one page, as
// only the nearest neighbours stand ready.
float SwipeablePageBase::DragOf(const engine::PointerEvent& event) {
    Vector2 moved = PointOf(event.position) - downPosition_;
    float least = -1;
    float most = 1;
    if (clampScroll && !loop) {
        bool hasBefore = IsValidIndex(current_ - 1);
        bool hasAfter = IsValidIndex(current_ + 1);
        // On the vertical axis the next page comes with a finger that moves up.
        if (!(IsVertical() ? hasBefore : hasAfter)) least = 0;
        if (!(IsVertical() ? hasAfter : hasBefore)) most = 0;
    }
    return std::clamp((IsVertical() ? moved.y : moved.x) / Itemsize(), least, most);
}

void SwipeablePageBase::OnDragBegin(const engine::PointerEvent& event) {
    if (!active_) return;
    // Another finger takes a page over where it is, whichever way it goes.
    const bool isPulled = !autoPaging_ && offset_ != 0;
    if (parentScrollView_ && !isPulled && Yields(event)) {
        if (finger_ == event.finger) finger_ = None;
        return parentScrollView_->OnDragBegin(event);
    }
    finger_ = event.finger;
    // The start is moved back by what is already pulled, so the page doesn't jump: at 30 units, a
    // finger pressed at 300 counts from 270.
    float moved = offset_ * Itemsize();
    downPosition_ =
        PointOf(event.pressPosition) - (IsVertical() ? Vector2(0, moved) : Vector2(moved, 0));
}

void SwipeablePageBase::OnDrag(const engine::PointerEvent& event) {
    if (!active_) return;
    if (event.finger != finger_) {
        if (parentScrollView_) parentScrollView_->OnDrag(event);
        return;
    }
    if (autoPaging_) {
        // It begins to pull once the page has turned.
        downPosition_ = PointOf(event.position);
        return;
    }
    float drag = DragOf(event);
    offset_ = drag;
    if (drag != 0) EnsureNextPage(IsNext(drag), drag);
    UpdateLayout();
    pageChange.Raise(event);
}

void SwipeablePageBase::OnDragEnd(const engine::PointerEvent& event) {
    if (!active_) return;
    if (event.finger != finger_ && parentScrollView_) parentScrollView_->OnDragEnd(event);
    if (autoPaging_ || event.finger != finger_) return;
    float drag = DragOf(event);
    if (drag == 0) return;
    float far = std::abs(drag);
    bool isFlick = IsFlick(far * Itemsize(), engine::Time::Real() - event.pressTime);
    bool turns = isFlick || far >= turnsFrom;
    bool isNext = IsNext(drag);
    // The release may bring a place that no OnDrag has seen, so the neighbour on that side is
    // shown here too.
    EnsureNextPage(isNext, drag);
    // Only a finger is stopped at an end; NextPage and PrevPage go round.
    if (!loop && !IsValidIndex(current_ + (isNext ? 1 : -1))) turns = false;
    if (turns && extra_) ShowExtra(isNext);
    // A turn takes only the time for the way that is left: from 0.5 it is half of
    // autoPagingDuration. Going back takes all of it.
    Settle(turns ? std::copysign(1.0F, drag) : 0, autoPagingDuration * (turns ? 1 - far : 1));
}

void SwipeablePageBase::ShowExtra(bool isNext) {
    extra_->Object().SetActive(true);
    SetDataIndex(extra_, current_ + (isNext ? 2 : -2), false);
}

void SwipeablePageBase::EnsureNextPage(bool isNext, float drag) {
    if (!extra_) {
        prev_->Object().SetActive(!isNext);
        next_->Object().SetActive(isNext);
    } else if (1 - std::abs(drag) <= padding / 2 / Itemsize()) {
        // With a width of 400 and a padding of 40 this begins at about 0.94 of a page, just when
        // slot 2 reaches the pager's edge.
        ShowExtra(isNext);
        Place(extra_, isNext ? 2 : -2);
    } else {
        extra_->Object().SetActive(false);
    }
}

// --- Turning ---------------------------------------------------------------------------------------

void SwipeablePageBase::Settle(float to, float time) {
    autoPaging_ = true;
    settlingSince_ = engine::Time::Now();
    settlingFrom_ = offset_;
    settlingTo_ = to;
    settlingTime_ = time;
}

void SwipeablePageBase::Turn(bool isNext) {
    if (!active_) return;
    // A turn sets out from rest, even if the page was pulled or still turning.
    offset_ = 0;
    if (extra_) {
        ShowExtra(isNext);
    } else {
        EnsureNextPage(isNext, 0);
    }
    Settle(isNext == IsVertical() ? 1 : -1, autoPagingDuration);
}

void SwipeablePageBase::OnFrame() {
    if (!autoPaging_) return;
    auto passed = float(engine::Time::Now() - settlingSince_);
    float share = settlingTime_ > 0 ? std::min(passed / settlingTime_, 1.0F) : 1;
    // Fast at first, then slower: after half the time, 0.875 of the way is done.
    float eased = std::pow(share - 1, 3.0F) + 1;
    offset_ = settlingFrom_ + (settlingTo_ - settlingFrom_) * eased;
    if (share >= 1) {
        // Shift must come before Rest, which clears the offset asked here and hides the views that
        // are neighbours by then.
        if (std::abs(offset_) >= 1) Shift(IsNext(offset_));
        Rest();
    }
    UpdateLayout();
}

void SwipeablePageBase::Rest() {
    autoPaging_ = false;
    offset_ = 0;
    if (extra_) {
        extra_->Object().SetActive(false);
    } else {
        prev_->Object().SetActive(false);
        next_->Object().SetActive(false);
    }
}

// The active view becomes the one behind, and the one ahead becomes active. Without padding the
// old view from behind goes round to the front; with it the extra view takes that place and the
// old one becomes the extra.
void SwipeablePageBase::Shift(bool isNext) {
    View& ahead = isNext ? next_ : prev_;
    View& behind = isNext ? prev_ : next_;
    View old = behind;
    behind = active_;
    behind->OnDeactive();
    active_ = ahead;
    active_->OnActive();
    current_ += isNext ? 1 : -1;
    if (current_ > MaxIndex()) current_ = 0;
    if (current_ < 0) current_ = MaxIndex();
    offset_ = 0;
    ahead = extra_ ? extra_ : old;
    if (extra_) extra_ = old;
    // Past an end the views held items that there aren't.
    SetDataIndex(active_, current_, false);
    // Only a view with another index is bound: from page 1 to 2 without padding, that is just the
    // old view, from 0 to 3.
    SetDataIndex(prev_, current_ - 1, false);
    SetDataIndex(next_, current_ + 1, false);
    OnActivePageChanged();
}
