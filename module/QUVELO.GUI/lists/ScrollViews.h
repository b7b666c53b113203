#pragma once

#include <functional>

#include "engine/ui/ScrollView.h"

/// A column inside of a column. A finger moves the one that can still move; a fling goes on in the other one.
class PriorityScrollView : public engine::ScrollView {
public:
    /// Which one moves first, for a finger that goes up and for one that goes down.
    bool parentUpFirst = true;
    bool parentDownFirst = false;
    bool dontPassToParent = false;
    engine::Ref<engine::ScrollView> parentScrollView;

    engine::ScrollView* ParentScrollView();

    void OnDragBegin(const engine::PointerEvent& event) override;
    void OnDrag(const engine::PointerEvent& event) override;
    void OnDragEnd(const engine::PointerEvent& event) override;
    void OnLateFrame() override;

private:
    bool IsAlwaysYield() const;
    bool Yields(float moved) const;
    /// The one that takes the event, after the other one has let go.
    engine::ScrollView* Choose(const engine::PointerEvent& event);
    void PassMomentum();

    bool lastIsYield_ = false;
};

/// A row inside of a column, or the reverse: drags along the other axis are the outer list's.
class DirectionScrollView : public engine::ScrollView {
public:
    using Handler = std::function<void(const engine::PointerEvent&)>;
    Handler nextBeginDragHandler;
    Handler nextDragHandler;
    Handler nextEndDragHandler;

    void OnStart() override;
    void OnDragBegin(const engine::PointerEvent& event) override;
    void OnDrag(const engine::PointerEvent& event) override;
    void OnDragEnd(const engine::PointerEvent& event) override;

private:
    bool NeedYieldEvent(const engine::PointerEvent& event) const;

    engine::Ref<engine::ScrollView> parentScrollView_;
    bool isYieldDragging_ = false;
};

/// A list in a sheet. At its top the finger makes the sheet higher or lower before it moves the list.
class ResizableScrollView : public engine::ScrollView {
public:
    engine::Ref<engine::UiRect> resizeTarget;
    /// What it may grow by.
    float resizableHeight = 100;
    engine::Event<> targetSizeChanged;
    engine::Event<> onDragging;

    /// Takes the sheet there within a fifth of a second; drags wait.
    void Snap(float height);

    void OnStart() override;
    /// Which drops a snap half-way.
    void OnDisable() override { isSnapping_ = false; }
    void OnDragBegin(const engine::PointerEvent& event) override;
    void OnDrag(const engine::PointerEvent& event) override;
    void OnDragEnd(const engine::PointerEvent& event) override;

private:
    bool IsAtTop() const;
    void SetTargetHeight(float height);
    void ContinueAsScroll(const engine::PointerEvent& event);
    engine::Routine RunSnap(float height);

    float defaultTargetHeight_ = 0;
    bool isDragging_ = false;
    bool isSnapping_ = false;
};
