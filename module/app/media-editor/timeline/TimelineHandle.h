#pragma once

#include "engine/base/Event.h"
#include "engine/ui/Gesture.h"
#include "engine/ui/ScrollView.h"

/// What a finger takes hold of on a timeline. Places count as in `TimelineWindow`.
class TimelineHandle : public engine::Component, public engine::PointerListener {
public:
    /// Only a long press takes hold of it; before, a finger scrolls what it lies on.
    bool needsHold = false;
    /// In place of the list around it.
    engine::Ref<engine::ScrollView> scroller;

    engine::Event<> held;
    engine::Event<> began;
    engine::Event<float> moved;
    engine::Event<> ended;

    int PointerKinds() const override { return Presses | Drags; }
    void OnPress(const engine::PointerEvent& event) override;
    void OnRelease(const engine::PointerEvent& event) override;
    void OnDragBegin(const engine::PointerEvent& event) override;
    void OnDrag(const engine::PointerEvent& event) override;
    void OnDragEnd(const engine::PointerEvent& event) override;

    void OnCreate() override;
    void OnDisable() override { Release(); }

private:
    engine::ScrollView* Scroller() const;
    float PlaceOf(const engine::PointerEvent& event) const;
    void Take();
    void Release();

    /// Not by a finger that stops the gliding list: nobody hears when that one leaves.
    bool isPressed_ = false;
    bool isHeld_ = false;
    bool isTaken_ = false;
};
