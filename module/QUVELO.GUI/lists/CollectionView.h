#pragma once

#include <functional>
#include <vector>

#include "engine/base/Event.h"
#include "engine/ui/ScrollView.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/QUVELO.GUI/motion/EasingFunctions.h"

namespace Quvelo::UI {

/// Where a list's items come from.
class ICollectionViewDelegate {
public:
    virtual ~ICollectionViewDelegate() = default;
    virtual int GetNumberOfCells(CollectionViewBase& scroller) = 0;
    /// From the view's `GetCellView`, with its item.
    virtual CollectionViewCell* GetCellView(CollectionViewBase& scroller, int dataIndex,
                                            int cellIndex) = 0;
};
/// For cells of different lengths, without the gap between them.
class ICollectionViewCellViewSizeDelegate {
public:
    virtual ~ICollectionViewCellViewSizeDelegate() = default;
    virtual float GetCellViewSize(CollectionViewBase& scroller, int dataIndex) = 0;
};

/// A source that may end before its list.
template <typename T>
class CollectionViewSource {
public:
    CollectionViewSource(T* value = nullptr) : value_(value) {
        auto* living = dynamic_cast<engine::Tracked*>(value);
        isTracked_ = living != nullptr;
        if (living) owner_ = *living;
    }
    T* Get() const { return isTracked_ && !owner_ ? nullptr : value_; }

private:
    T* value_;
    engine::Ref<engine::Tracked> owner_;
    bool isTracked_ = false;
};

/// What all lists share: their source, cells that come back, and the selection.
class CollectionViewBase : public engine::Component {
public:
    enum class ScrollDirectionEnum : int32_t { Vertical, Horizontal };
    enum class CellViewPositionEnum : int32_t { Before, After };

    enum class ScrollbarVisibilityEnum : int32_t { OnlyIfNeeded, Always, Never };

    ScrollDirectionEnum scrollDirection = ScrollDirectionEnum::Vertical;
    ScrollbarVisibilityEnum scrollbarVisibility = ScrollbarVisibilityEnum::OnlyIfNeeded;
    bool selectable = false;
    bool allowUnselected = false;
    /// Left, bottom, right, top.
    engine::Vector4 padding{0, 0, 0, 0};

    engine::Event<CollectionViewCell&> cellViewVisibilityChanged;
    engine::Event<CollectionViewCell&> cellViewWillRecycle;
    engine::Event<engine::Vector2, float> scrollerScrolled;
    engine::Event<bool> scrollerScrollingChanged;
    engine::Event<> SelectedIndexChanged;

    /// The list is read again in the next frame.
    void SetDelegate(ICollectionViewDelegate* source);
    void SetCellViewSizeDelegate(ICollectionViewCellViewSizeDelegate* source);
    int NumberOfCells();

    /// -1: none.
    int SelectedIndex() const { return selectedIndex_; }
    void SetSelectedIndex(int value);

    /// A cell that waits, or a copy of the template.
    template <typename T>
    T* GetCellView(T& original) {
        return dynamic_cast<T*>(FindOrCopy(original));
    }
    /// The visible ones, in their order.
    const std::vector<CollectionViewCell*>& ActiveCells() const { return activeCellViews_; }
    void RefreshActiveCellViews();
    void ClearActive() { Clear(activeCellViews_); }
    void ClearRecycled() { Clear(recycledCellViews_); }
    void ClearAll();

protected:
    bool IsHorizontal() const { return scrollDirection == ScrollDirectionEnum::Horizontal; }
    CollectionViewCell* AskForCell(int cellIndex);
    void RecycleCell(size_t active);
    void RecycleAllCells();

    CollectionViewSource<ICollectionViewDelegate> delegate_;
    CollectionViewSource<ICollectionViewCellViewSizeDelegate> sizes_;
    engine::Ref<engine::SceneObject> container_;
    std::vector<CollectionViewCell*> activeCellViews_;
    std::vector<CollectionViewCell*> recycledCellViews_;
    bool reloadData_ = false;

private:
    CollectionViewCell* FindOrCopy(CollectionViewCell& original);
    static void Clear(std::vector<CollectionViewCell*>& cells);

    int selectedIndex_ = -1;
    bool missesCells_ = false;
};

/// A list that keeps only the cells in its window: a row, a column or a grid. It stands on a ScrollView's object.
class CollectionView : public CollectionViewBase {
public:
    static constexpr int Order = 60;

    enum class LoopJumpDirectionEnum : int32_t { Closest, Up, Down };
    /// `immediate`, or the curves of EaseType in an order of their own.
    enum class TweenType : int32_t {
        immediate,
        linear,
        spring,
        easeInQuad,
        easeOutQuad,
        easeInOutQuad,
        easeInCubic,
        easeOutCubic,
        easeInOutCubic,
        easeInQuart,
        easeOutQuart,
        easeInOutQuart,
        easeInQuint,
        easeOutQuint,
        easeInOutQuint,
        easeInSine,
        easeOutSine,
        easeInOutSine,
        easeInExpo,
        easeOutExpo,
        easeInOutExpo,
        easeInCirc,
        easeOutCirc,
        easeInOutCirc,
        easeInBounce,
        easeOutBounce,
        easeInOutBounce,
        easeInBack,
        easeOutBack,
        easeInOutBack,
        easeInElastic,
        easeOutElastic,
        easeInOutElastic,
    };

    bool grid = false;
    /// Cells beside each other in a grid.
    int gridConstraint = 1;
    engine::Vector2 cellSize{100, 100};
    engine::Vector2 spacing{0, 0};
    /// Goes on from its end with its beginning.
    bool loop = false;
    /// Brings the nearest cell to its place when a fling has slowed down.
    bool snapping = false;
    float snapVelocityThreshold = 0;
    float snapWatchOffset = 0;
    float snapJumpToOffset = 0;
    float snapCellCenterOffset = 0;
    bool snapUseCellSpacing = false;
    TweenType snapTweenType = TweenType::immediate;
    float snapTweenTime = 0;
    engine::Event<bool> scrollerTweeningChanged;
    /// Slot, item and cell (null if it isn't seen).
    engine::Event<int, int, CollectionViewCell*> scrollerSnapped;

    /// Reads everything anew and stands at that share of the way.
    void ReloadData(float scrollPositionFactor = 0);
    /// Asks for all sizes anew.
    void Resize(bool keepPosition);
    /// From the content's beginning to the window's.
    float ScrollPosition() const { return scrollPosition_; }
    void SetScrollPosition(float value);
    float ScrollSize() const;
    float NormalizedScrollPosition() const;
    float ScrollRectSize() const;
    int StartCellViewIndex() const { return start_; }
    int EndCellViewIndex() const { return end_; }
    int StartDataIndex() { return start_ % std::max(NumberOfCells(), 1); }
    int EndDataIndex() { return end_ % std::max(NumberOfCells(), 1); }
    /// Keeps what is seen where it is.
    void SetLoop(bool value);
    bool IsScrolling() const { return isScrolling_; }
    bool IsTweening() const { return isTweening_; }

    /// Where an edge of a slot meets the window's beginning.
    float GetScrollPositionForCellViewIndex(int cellViewIndex, CellViewPositionEnum edge);
    float GetScrollPositionForDataIndex(int dataIndex, CellViewPositionEnum edge);
    int GetCellViewIndexAtPosition(float position) const;

    /// Brings a point of an item's cell to a point of the window; both are shares from their beginning.
    void JumpToDataIndex(int dataIndex, float scrollerOffset = 0, float cellOffset = 0,
                         bool useSpacing = true, TweenType tweenType = TweenType::immediate,
                         float tweenTime = 0, std::function<void()> jumpComplete = {},
                         LoopJumpDirectionEnum direction = LoopJumpDirectionEnum::Closest);
    void Snap();
    float LinearVelocity() const;
    void SetLinearVelocity(float value);

    void OnCreate() override;
    void OnDisable() override { EndSnap(); }
    void OnLateFrame() override;

private:
    engine::ScrollView& Scroll() const { return *scrollView_; }
    float Lead() const { return IsHorizontal() ? padding.x : padding.w; }
    float Insets() const;
    float Extent() const { return IsHorizontal() ? cellSize.x : cellSize.y; }
    float Gap() const { return IsHorizontal() ? spacing.x : spacing.y; }
    int PerLine() const { return grid ? std::max(gridConstraint, 1) : 1; }
    float LastLead();

    void MeasureCells();
    void RepeatForLoop();
    void Wrap();
    /// Beyond these the loop goes on in its middle.
    float FirstTrigger() const { return loopFirst_ - ScrollRectSize(); }
    float LastTrigger() const { return loopLast_ + ScrollRectSize(); }
    void ShowScrollbar();
    void EndSnap();
    void Move(float position);
    void OnScrolled();
    void RefreshActive();
    void ShowRange(int start, int end);
    void AddCell(int cellIndex, bool atEnd);
    void PlaceCell(CollectionViewCell& cell);
    engine::Routine TweenPosition(EasingFunction curve, float time, float from, float to,
                                  std::function<void()> complete);
    void EndTween(const std::function<void()>& complete);

    engine::Ref<engine::ScrollView> scrollView_;
    /// Of each slot with the gap before it, and where it ends.
    std::vector<float> sizes;
    std::vector<float> offsets_;
    float scrollPosition_ = 0;
    int start_ = 0;
    int end_ = 0;
    engine::Vector2 seenWindow_;
    bool seenLoop_ = false;
    bool isScrolling_ = false;
    bool isTweening_ = false;
    /// One clock for all jumps: a new one sets it back.
    float tweenTime_ = 0;
    /// The last one alone moves the list.
    int jumps_ = 0;
    bool isSnapping_ = false;
    bool snapInertia_ = false;
    bool isDragged_ = false;
    ScrollbarVisibilityEnum seenVisibility_ = ScrollbarVisibilityEnum::OnlyIfNeeded;
    int loopFirstCell_ = 0;
    int loopLastCell_ = 0;
    float loopFirst_ = 0;
    float loopLast_ = 0;
};

/// A plain row or column. Another place or size of its window takes it back to its beginning.
class SingleDirectionCollectionView : public CollectionView {
public:
    void OnLateFrame() override;

private:
    engine::Rect window_;
};

}  // namespace Quvelo::UI
