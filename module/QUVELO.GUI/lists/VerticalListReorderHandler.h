#pragma once

#include "engine/base/Event.h"
#include "engine/ui/ScrollView.h"

/// The handle of a row: held for a moment, it lifts the row, which then follows the finger to another place
/// among its neighbours. A quick finger scrolls the list instead.
class VerticalListReorderHandler : public engine::Component, public engine::PointerListener {
public:
    engine::Ref<engine::ScrollView> scrollView;
    /// Of the lifted row.
    float dragOffset = 0;
    float dragAlpha = 1;
    /// Seen on the lifted row.
    engine::Ref<engine::SceneObject> shadow;
    /// For each new place, and when a drag ends.
    engine::Event<> OnReordered;

    int PointerKinds() const override { return Presses | Drags; }
    void OnPress(const engine::PointerEvent& event) override;
    void OnDragBegin(const engine::PointerEvent& event) override;
    void OnDrag(const engine::PointerEvent& event) override;
    void OnRelease(const engine::PointerEvent& event) override;
    void OnDragEnd(const engine::PointerEvent& event) override;
    void OnFrame() override;
    void OnDisable() override { Drop(); }

private:
    engine::SceneObject& Item() const { return *Object().Parent(); }
    bool IsAnotherLifted() const;
    void Lift();
    void Drop();
    void MoveClone();
    void Reorder();
    void ScrollNearEdges();

    engine::PointerEvent press_;
    bool isPressed_ = false;
    /// Since when the finger holds still; it is asked once.
    bool isWaiting_ = false;
    double since_ = 0;
    engine::Vector2 pointer_;
    engine::Ref<engine::SceneObject> clone_;
    engine::Vector3 offset_;
    engine::ScrollView::Movement movement_ = engine::ScrollView::Movement::Elastic;
};
