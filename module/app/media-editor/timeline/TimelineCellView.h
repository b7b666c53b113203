#pragma once

#include <memory>
#include <vector>

#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/media-editor/timeline/TimelineHandle.h"
#include "module/app/media-editor/timeline/TimelineWindow.h"

/// A row of a timeline: where something may be, where it is, and a bar at each end of that. Bars cut it; after a long press
/// it moves as a whole.
class TimelineCellView : public Quvelo::UI::CollectionViewCellOf<std::shared_ptr<DecoItem>> {
public:
    static constexpr float MaxTimelineWidth = TimelineWindow::RowWidth;
    using Edge = TimelineWindow::Edge;

    // Of the template.

    engine::Ref<engine::UiRect> originTimeline;
    engine::Ref<engine::UiRect> timeline;
    engine::Ref<TimelineHandle> leftTrimmingBar;
    engine::Ref<TimelineHandle> rightTrimmingBar;
    /// On `timeline`.
    engine::Ref<TimelineHandle> body;
    bool showTrimmingBar = true;
    /// While it moves as a whole.
    std::vector<engine::Ref<engine::SceneObject>> enableOnLongPress;

    /// Both in shares of the row.
    void SetTrimmingBoundary(float begin, float end);
    void SetOriginBoundary(float begin, float end);
    void SetShowTrimmingBar(bool isShown);
    /// Takes hold of it as a long press does.
    virtual void OnLongPressTimeline();
    bool IsMovingTimeline() const { return isMoving_; }

    /// By the user: what is edited has changed.
    static engine::Event<>& OnChangedTimelineState();

    void RefreshCellView() override;
    bool AlwaysRefreshCell() const override { return true; }
    void OnCreate() override;

protected:
    /// A finger holds a part of it.
    virtual void BeginDrag() {}
    virtual void EndDrag() {}
    /// By a finger that pulls at that edge, or that moves it; by nobody's while it is shown anew.
    enum class Change : uint8_t { Shown, Left, Right, Moved };
    virtual void OnChangedTimelineRect(Change change) = 0;
    /// In units.
    virtual float NarrowestWindow() const { return 2 * BarWidth(); }
    float BarWidth() const;
    /// A long press on a bar moves it too.
    virtual bool MovesByBars() const { return false; }
    /// What its edges and its marker are drawn to.
    virtual float MarkerPlace() const { return 0; }

    TimelineWindow window_;

private:
    void ListenTo(TimelineHandle& bar, Edge edge);
    void PullTo(Edge edge, float touch);
    void MoveTo(float touch);
    void LetGo();
    void Show(Change change);

    bool isMoving_ = false;
    /// From the window's beginning to the finger; none until it moves.
    std::optional<float> grip_;
    /// The window's own, however much the row's end cuts off on the way.
    float width_ = 0;
    int lastTick_ = -1;
};
