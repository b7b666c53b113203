/*
 * Shows a long list with cells only for the slots in its window. Resize measures all slots into
 * sizes and running ends, sets the content's length and recycles the cells; a search in those ends
 * then turns a position into a range of slots, and cells are added or recycled to match. Positions
 * come from the scroll view through OnScrolled or from code through SetScrollPosition, which jumps
 * and snaps use too. A loop lays its items out in three blocks and returns to the middle one.
 * OnLateFrame catches up with a changed window, loop or source.
 */
#include "module/QUVELO.GUI/lists/CollectionView.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"

ENGINE_ENUM(Quvelo::UI::CollectionView::TweenType, immediate, linear, spring, easeInQuad,
            easeOutQuad, easeInOutQuad, easeInCubic, easeOutCubic, easeInOutCubic, easeInQuart,
            easeOutQuart, easeInOutQuart, easeInQuint, easeOutQuint, easeInOutQuint, easeInSine,
            easeOutSine, easeInOutSine, easeInExpo, easeOutExpo, easeInOutExpo, easeInCirc,
            easeOutCirc, easeInOutCirc, easeInBounce, easeOutBounce, easeInOutBounce, easeInBack,
            easeOutBack, easeInOutBack, easeInElastic, easeOutElastic, easeInOutElastic)
ENGINE_COMPONENT(Quvelo::UI::CollectionView, "Quvelo.UI.CollectionView", grid, gridConstraint,
                 cellSize, spacing, loop, snapping, snapVelocityThreshold, snapWatchOffset,
                 snapJumpToOffset, snapCellCenterOffset, snapUseCellSpacing, snapTweenType,
                 snapTweenTime)
ENGINE_COMPONENT(Quvelo::UI::SingleDirectionCollectionView,
                 "Quvelo.UI.SingleDirectionCollectionView")

namespace Quvelo::UI {

using engine::UiRect;
using engine::Vector2;

namespace {

/// The curves without bounds come first, then those that swing.
EasingFunction CurveOf(CollectionView::TweenType type) {
    auto number = int(type);
    if (number == int(CollectionView::TweenType::immediate)) return nullptr;
    if (number == int(CollectionView::TweenType::linear)) {
        return EasingFunctions::GetEasingFunction(EaseType::linear);
    }
    if (number == int(CollectionView::TweenType::spring)) {
        return EasingFunctions::GetEasingFunction(EaseType::spring);
    }
    // easeInOutCirc goes from 23 to 20 and easeInBounce from 24 to 23. 21 and 22 are never reached
    // this way; linear and spring are asked for by name above.
    int shift = number < int(CollectionView::TweenType::easeInBounce) ? 3 : 1;
    return EasingFunctions::GetEasingFunction(EaseType(number - shift));
}

}  // namespace

// --- Sizes and places ------------------------------------------------------------------------------

void CollectionView::OnCreate() {
    scrollView_ = Object().GetOrAdd<engine::ScrollView>();
    if (Scroll().content) engine::DestroyNow(Scroll().content->Object());
    auto& container = engine::SceneObject::Create("Container", Object());
    // Bars and the like lie over it.
    container.SetPlace(0);
    container_ = container;
    UiRect& rect = UiRect::Of(container);
    // The content stretches across the window, so Resize sets only its length. The direction is
    // read for the anchors here alone and must be set before.
    if (IsHorizontal()) {
        rect.SetForm({{0, 0}, {0, 1}, {0, 0.5F}, {0, 0}, {0, 0}});
    } else {
        rect.SetForm({{0, 1}, {1, 1}, {0.5F, 1}, {0, 0}, {0, 0}});
    }
    Scroll().content = rect;
    Scroll().horizontal = IsHorizontal();
    Scroll().vertical = !IsHorizontal();
    Scroll().moved.Add(*this, [this](Vector2) { OnScrolled(); });
    seenWindow_ = UiRect::Of(Object()).Size();
    seenLoop_ = loop;
}

float CollectionView::Insets() const {
    return IsHorizontal() ? padding.x + padding.z : padding.y + padding.w;
}
float CollectionView::ScrollRectSize() const {
    Vector2 size = UiRect::Of(Object()).Size();
    return IsHorizontal() ? size.x : size.y;
}
float CollectionView::ScrollSize() const {
    // Lists on hidden pages haven't begun.
    if (!container_) return 0;
    Vector2 content = UiRect::Of(*container_).Size();
    return std::max((IsHorizontal() ? content.x : content.y) - ScrollRectSize(), 0.0F);
}
float CollectionView::NormalizedScrollPosition() const {
    // A short list can be pulled, too, but has no way.
    float size = ScrollSize();
    return size > 0 ? std::max(scrollPosition_, 0.0F) / size : 0;
}

// Each slot gets its length with the gap before it. In a grid of three, 7 cells of 100 with a gap
// of 10 give 100, 0, 0, 110, 0, 0, 110, so the cells of a line share one end in offsets_: 100, 210
// or 320.
void CollectionView::MeasureCells() {
    sizes.clear();
    int count = NumberOfCells();
    ICollectionViewCellViewSizeDelegate* lengths = grid ? nullptr : sizes_.Get();
    for (int i = 0; i < count; ++i) {
        // A line of a grid counts at its first cell.
        bool counts = i % PerLine() == 0;
        float own = lengths ? lengths->GetCellViewSize(*this, i) : Extent();
        sizes.push_back(counts ? own + (i > 0 ? Gap() : 0) : 0);
    }
}

void CollectionView::RepeatForLoop() {
    float total = 0;
    for (float size : sizes) total += size;
    if (grid || total <= 0) return;
    // One block is longer than the window; the middle one of three is where the list lives.
    auto repeat = [this](size_t count, int times) {
        for (int i = 0; i < times; ++i) {
            // The very first slot has no gap before it, but its copies need one, or the blocks
            // would touch at the seam.
            for (size_t k = 0; k < count; ++k) sizes.push_back(sizes[k] + (k == 0 ? Gap() : 0));
        }
    };
    // Items of 300 in a window of 700 get three more copies, four sets in all. A block is a whole
    // number of sets, so slot % count still gives the item.
    if (total < ScrollRectSize()) repeat(sizes.size(), int(std::ceil(ScrollRectSize() / total)));
    auto block = int(sizes.size());
    loopFirstCell_ = block;
    loopLastCell_ = 2 * block - 1;
    repeat(size_t(block), 2);
}

void CollectionView::Resize(bool keepPosition) {
    float before = scrollPosition_;
    MeasureCells();
    bool loops = loop && !grid && !sizes.empty();
    if (loops) RepeatForLoop();
    offsets_.clear();
    float end = 0;
    for (float size : sizes) offsets_.push_back(end += size);
    UiRect& content = UiRect::Of(*container_);
    if (IsHorizontal()) {
        content.SetWidth(end + Insets());
    } else {
        content.SetHeight(end + Insets());
    }
    if (loops) {
        using enum CellViewPositionEnum;
        // Five cells of 100 with a gap of 10 put the middle block at 550 to 1090. In a window of
        // 400 this gives 555 and 695, where the window begins or ends half a gap past the block's
        // edge.
        loopFirst_ = GetScrollPositionForCellViewIndex(loopFirstCell_, Before) + Gap() / 2;
        loopLast_ =
            GetScrollPositionForCellViewIndex(loopLastCell_, After) - ScrollRectSize() + Gap() / 2;
    }
    ShowScrollbar();
    RecycleAllCells();
    // No range ends at -1 and no clamped position is -1, so the calls below can't take the new
    // list for an unchanged one and leave it without cells.
    end_ = -1;
    float wanted = keepPosition ? before : loops ? loopFirst_ : 0;
    scrollPosition_ = -1;
    SetScrollPosition(wanted);
}

void CollectionView::ShowScrollbar() {
    // Noted before the early return, or a list without a bar could come here in every late frame.
    seenVisibility_ = scrollbarVisibility;
    const auto& bar = IsHorizontal() ? Scroll().horizontalBar : Scroll().verticalBar;
    engine::SceneObject* track = bar ? bar->Object().Parent() : nullptr;
    if (!track) return;
    using enum ScrollbarVisibilityEnum;
    bool isNeeded = !offsets_.empty() && offsets_.back() >= ScrollRectSize();
    track->SetActive(isNeeded ? scrollbarVisibility != Never : scrollbarVisibility == Always);
}

void CollectionView::SetLoop(bool value) {
    if (value == loop) return;
    // loopFirst_ is the old one here and the new one after Resize. If it is 555, switching on
    // turns 100 into 655, and switching off turns 655 into 100.
    float before = scrollPosition_ - (value ? 0 : loopFirst_);
    loop = seenLoop_ = value;
    Resize(false);
    SetScrollPosition(before + (value ? loopFirst_ : 0));
}

float CollectionView::GetScrollPositionForCellViewIndex(int cellViewIndex,
                                                        CellViewPositionEnum edge) {
    if (offsets_.empty()) return 0;
    int slot = std::max(cellViewIndex, 0);
    if (edge == CellViewPositionEnum::Before && slot < PerLine()) return 0;
    if (slot >= int(offsets_.size())) return offsets_.back();
    if (edge == CellViewPositionEnum::After) return offsets_[size_t(slot)] + Lead();
    return offsets_[size_t(slot - PerLine())] + Gap() + Lead();
}

float CollectionView::GetScrollPositionForDataIndex(int dataIndex, CellViewPositionEnum edge) {
    return GetScrollPositionForCellViewIndex(dataIndex + (loop ? NumberOfCells() : 0), edge);
}

int CollectionView::GetCellViewIndexAtPosition(float position) const {
    // Finds the first slot that ends at or after the position, which needs offsets_ in rising
    // order. With ends at 100 and 210, 105 gives slot 1, as a gap belongs to the slot after it.
    // Past the end it is the last slot.
    auto found = std::ranges::lower_bound(offsets_, position - Lead());
    return std::min(int(found - offsets_.begin()), std::max(int(offsets_.size()) - 1, 0));
}

float CollectionView::LastLead() {
    return GetScrollPositionForCellViewIndex(int(sizes.size()) - 1, CellViewPositionEnum::Before);
}

// --- Its cells -------------------------------------------------------------------------------------

void CollectionView::RefreshActive() {
    if (offsets_.empty()) return;
    int start = GetCellViewIndexAtPosition(scrollPosition_);
    int end = GetCellViewIndexAtPosition(scrollPosition_ + ScrollRectSize());
    // The search finds a line's first cell, but the window needs the whole line: with 7 cells in
    // threes, 3 becomes 5, and 6 stays 6.
    if (grid && end % PerLine() == 0) end = std::min(end + PerLine(), int(offsets_.size())) - 1;
    if (start != start_ || end != end_) ShowRange(start, end);
}

// The active cells are in slot order, so only the ends need work: from 3..7 to 5..9 it recycles 3
// and 4 and adds 8 and 9.
void CollectionView::ShowRange(int start, int end) {
    start_ = start;
    end_ = end;
    for (size_t i = 0; i < activeCellViews_.size();) {
        int slot = activeCellViews_[i]->cellIndex;
        if (slot < start || slot > end) {
            RecycleCell(i);
        } else {
            ++i;
        }
    }
    if (activeCellViews_.empty()) {
        for (int slot = start; slot <= end; ++slot) AddCell(slot, true);
        return;
    }
    int first = activeCellViews_.front()->cellIndex;
    int last = activeCellViews_.back()->cellIndex;
    for (int slot = first - 1; slot >= start; --slot) AddCell(slot, false);
    for (int slot = last + 1; slot <= end; ++slot) AddCell(slot, true);
}

void CollectionView::AddCell(int cellIndex, bool atEnd) {
    CollectionViewCell* cell = AskForCell(cellIndex);
    if (!cell) return;
    activeCellViews_.insert(atEnd ? activeCellViews_.end() : activeCellViews_.begin(), cell);
    PlaceCell(*cell);
    // PlaceCell has made the cell a child by now, so the count includes it.
    cell->Object().SetPlace(atEnd ? container_->ChildCount() - 1 : 0);
    cellViewVisibilityChanged.Raise(*cell);
}

void CollectionView::PlaceCell(CollectionViewCell& cell) {
    cell.Object().SetParent(container_.Get(), engine::Keep::Local);
    cell.Object().SetLocalScale({1, 1, 1});
    auto slot = size_t(cell.cellIndex);
    size_t line = slot - slot % size_t(PerLine());
    // The line's end less its size is the end of the line before, and the gap leads on to the
    // cell. For slot 4 in MeasureCells' grid, with a lead of 20: 20 + 210 - 110 + 10 = 130.
    float along = Lead() + offsets_[slot] - sizes[line] + (line > 0 ? Gap() : 0);
    float length = sizes[line] - (line > 0 ? Gap() : 0);
    engine::RectForm form;
    form.pivot = {0, 1};
    if (grid) {
        auto beside = float(slot - line);
        form.anchorMin = form.anchorMax = {0, 1};
        form.size = cellSize;
        form.position = IsHorizontal()
                            ? Vector2(along, -padding.w - beside * (cellSize.y + spacing.y))
                            : Vector2(padding.x + beside * (cellSize.x + spacing.x), -along);
    } else if (IsHorizontal()) {
        form.anchorMin = {0, 0};
        form.anchorMax = {0, 1};
        form.size = {length, -padding.y - padding.w};
        form.position = {along, -padding.w};
    } else {
        form.anchorMin = {0, 1};
        form.anchorMax = {1, 1};
        form.size = {-padding.x - padding.z, length};
        form.position = {padding.x, -along};
    }
    UiRect::Of(cell.Object()).SetForm(form);
}

// --- Moving ----------------------------------------------------------------------------------------

void CollectionView::Move(float position) {
    Vector2 place = UiRect::Of(*container_).Position();
    (IsHorizontal() ? place.x : place.y) = IsHorizontal() ? -position : position;
    UiRect::Of(*container_).SetPosition(place);
}

void CollectionView::SetScrollPosition(float value) {
    value = std::clamp(value, 0.0F, ScrollSize());
    if (value == scrollPosition_) return;
    scrollPosition_ = value;
    Move(value);
    RefreshActive();
}

void CollectionView::Wrap() {
    if (!loop || grid || sizes.empty()) return;
    // The move is one block long, so the same items stand in the same places. With the numbers in
    // Resize the triggers are 155 and 1095: 150 becomes 695 - 5 + 10 = 700, and 1100 becomes 5 +
    // 555 - 10 = 550.
    float to = scrollPosition_;
    if (scrollPosition_ < FirstTrigger()) {
        to = loopLast_ - (FirstTrigger() - scrollPosition_) + Gap();
    } else if (scrollPosition_ > LastTrigger()) {
        to = scrollPosition_ - LastTrigger() + loopFirst_ - Gap();
    }
    if (to == scrollPosition_) return;
    // Finger and fling go on across the seam.
    Vector2 before = Scroll().content->Position();
    SetScrollPosition(to);
    Scroll().Carry(Scroll().content->Position() - before);
}

void CollectionView::OnScrolled() {
    Vector2 place = UiRect::Of(*container_).Position();
    float position = IsHorizontal() ? -place.x : place.y;
    // The content may be pulled past its ends, but the position used to find cells stays between 0
    // and the last slot's beginning.
    scrollPosition_ = std::clamp(position, 0.0F, std::max(LastLead(), 0.0F));
    scrollerScrolled.Raise(Scroll().Position(), scrollPosition_);
    float speed = std::abs(LinearVelocity());
    if (snapping && !isSnapping_ && !Scroll().Dragging() && speed > 0 &&
        speed <= snapVelocityThreshold) {
        Snap();
    }
    Wrap();
    RefreshActive();
}

float CollectionView::LinearVelocity() const {
    return IsHorizontal() ? Scroll().velocity.x : Scroll().velocity.y;
}
void CollectionView::SetLinearVelocity(float value) {
    Scroll().velocity = IsHorizontal() ? Vector2(value, 0) : Vector2(0, value);
}

void CollectionView::ReloadData(float scrollPositionFactor) {
    if (!Object().InScene()) {
        reloadData_ = true;
        return;
    }
    reloadData_ = false;
    Resize(false);
    if (scrollPositionFactor > 0) return SetScrollPosition(ScrollSize() * scrollPositionFactor);
    // What glided was the former list.
    Scroll().velocity = {};
}

void CollectionView::OnLateFrame() {
    if (reloadData_) ReloadData();
    Vector2 window = UiRect::Of(Object()).Size();
    if (window != seenWindow_ || loop != seenLoop_) {
        seenWindow_ = window;
        seenLoop_ = loop;
        Resize(true);
    }
    if (scrollbarVisibility != seenVisibility_) ShowScrollbar();
    // A finger that held still leaves no speed to lose, nor does a tap that stopped the list.
    bool isStopped = (isScrolling_ || isDragged_) && LinearVelocity() == 0 && !isTweening_ &&
                     !engine::Input::Touches().empty();
    // The exchange yields the last frame's state and stores the new one before the right side
    // reads it, so this is true only in the frame of letting go. OnScrolled misses a release at
    // rest, as it wants a speed above 0.
    bool isLetGo = std::exchange(isDragged_, Scroll().Dragging() || isStopped) && !isDragged_;
    if (isLetGo && snapping && !isSnapping_ && std::abs(LinearVelocity()) <= snapVelocityThreshold)
        Snap();
    bool isMoving = LinearVelocity() != 0;
    if (isMoving == isScrolling_) return;
    isScrolling_ = isMoving;
    scrollerScrollingChanged.Raise(isMoving);
}

// --- Jumps -----------------------------------------------------------------------------------------

void CollectionView::JumpToDataIndex(int dataIndex, float scrollerOffset, float cellOffset,
                                     bool useSpacing, TweenType tweenType, float tweenTime,
                                     std::function<void()> jumpComplete,
                                     LoopJumpDirectionEnum direction) {
    int count = NumberOfCells();
    float gap = useSpacing ? Gap() : 0;
    float offset = 0;
    if (cellOffset != 0) {
        bool isInside = dataIndex > 0 && dataIndex < count - 1;
        // The length is cellSize's, even if a size delegate gives others. To centre item 3 of ten
        // cells of 100 with gaps of 10 in a window of 400, both offsets are 0.5: 60 - 200 = -140,
        // plus its lead of 330 is 190, less the gap below is 180. Cell and window then have their
        // middle at 380.
        offset = (Extent() + gap + (isInside ? gap : 0)) * cellOffset;
    }
    if (scrollerOffset == 1) offset += padding.y;
    offset -= ScrollRectSize() * scrollerOffset;
    auto lead = [this](int slot) {
        return GetScrollPositionForCellViewIndex(slot, CellViewPositionEnum::Before);
    };
    float target = offset + lead(dataIndex);
    if (loop) {
        float places[3];
        // With five items taking 550 and the list at 600, item 0 lies at 0, 550 and 1100 when both
        // offsets are 0. Closest takes 550; Up takes the first and Down the last, whatever the
        // distance.
        for (int i = 0; i < 3; ++i) places[i] = offset + lead(dataIndex + i * count);
        float gaps[3];
        for (int i = 0; i < 3; ++i) gaps[i] = std::abs(places[i] - scrollPosition_);
        int nearest = gaps[0] < gaps[1] && gaps[0] < gaps[2] ? 0 : gaps[1] < gaps[2] ? 1 : 2;
        target = places[direction == LoopJumpDirectionEnum::Up     ? 0
                        : direction == LoopJumpDirectionEnum::Down ? 2
                                                                   : nearest];
    }
    float most = std::max(LastLead(), 0.0F);
    target = std::clamp(std::clamp(target, 0.0F, most) - gap, 0.0F, most);
    // Takes the list from a tween still under way, which compares its own number and stops moving
    // the list, but still calls its callback when it ends.
    ++jumps_;
    if (target == scrollPosition_) {
        if (jumpComplete) jumpComplete();
        return;
    }
    Scroll().velocity = {};
    EasingFunction curve = CurveOf(tweenType);
    if (!curve || tweenTime <= 0) {
        SetScrollPosition(target);
        return EndTween(jumpComplete);
    }
    Start(TweenPosition(curve, tweenTime, scrollPosition_, target, std::move(jumpComplete)));
}

engine::Routine CollectionView::TweenPosition(EasingFunction curve, float time, float from,
                                              float to, std::function<void()> complete) {
    const int jump = jumps_;
    isTweening_ = true;
    scrollerTweeningChanged.Raise(true);
    for (tweenTime_ = 0; tweenTime_ < time; tweenTime_ += engine::Time::UnscaledDelta()) {
        float position = curve(from, to, tweenTime_ / time);
        // The curve knows nothing of the seam, so a value beyond a trigger is moved into the
        // middle block.
        if (loop && to > from && position > LastTrigger()) {
            position += loopFirst_ - LastTrigger();
        } else if (loop && to < from && position < FirstTrigger()) {
            position += loopLast_ - FirstTrigger();
        }
        if (jump == jumps_) SetScrollPosition(position);
        co_await engine::NextFrame{};
    }
    // The last round stays below the full time, so the exact end is set here.
    if (jump == jumps_) SetScrollPosition(to);
    EndTween(complete);
}

void CollectionView::EndTween(const std::function<void()>& complete) {
    if (complete) complete();
    isTweening_ = false;
    scrollerTweeningChanged.Raise(false);
}

void CollectionView::Snap() {
    int count = NumberOfCells();
    if (count <= 0) return;
    isSnapping_ = true;
    SetLinearVelocity(0);
    snapInertia_ = std::exchange(Scroll().inertia, false);
    float watched = ScrollRectSize() * engine::Clamp01(snapWatchOffset);
    // At 190, a watch offset of 0.5 in a window of 400 looks at 390, which is slot 3 for cells of
    // 100 with gaps of 10. In a loop of five items, slot 13 is item 3 again.
    int slot = GetCellViewIndexAtPosition(scrollPosition_ + watched);
    int item = slot % count;
    auto complete = [this, slot, item] {
        // Comes before the event, so a listener finds inertia restored and can start another snap.
        EndSnap();
        auto found = std::ranges::find(activeCellViews_, item, &CollectionViewCell::dataIndex);
        scrollerSnapped.Raise(slot, item, found == activeCellViews_.end() ? nullptr : *found);
    };
    JumpToDataIndex(item, snapJumpToOffset, snapCellCenterOffset, snapUseCellSpacing, snapTweenType,
                    snapTweenTime, complete);
}

/// Also when the view is hidden on the way, which drops the jump.
void CollectionView::EndSnap() {
    // OnDisable comes here without a snap, too; snapInertia_ then holds no current setting and
    // must not be put back.
    if (std::exchange(isSnapping_, false)) Scroll().inertia = snapInertia_;
    isTweening_ = false;
}

void SingleDirectionCollectionView::OnLateFrame() {
    engine::Rect window = UiRect::Of(Object()).InParent();
    // The flag is set before the base runs, so the reload falls in this same frame. The rectangle
    // is the one in the parent, so a mere move counts as well.
    if (std::exchange(window_, window) != window) reloadData_ = true;
    CollectionView::OnLateFrame();
}

}  // namespace Quvelo::UI
