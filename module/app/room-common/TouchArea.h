#pragma once

#include <vector>

#include "engine/physics/Collider.h"
#include "engine/ui/Pointer.h"

namespace VezeZurozu::Net {

/// Fingers on the room itself, behind all that can be touched, also what stands in the room: drags, pinches, and taps on
/// characters. It fills the main camera's view by itself.
class TouchArea : public engine::Component, public engine::PointerListener {
public:
    static constexpr int Order = 1000;

    /// This frame's drag of one finger, in pixels.
    engine::Vector2 deltaPos;
    /// How much nearer two fingers came in this frame, in pixels.
    float deltaDistance = 0;
    /// A tap: the nearest character, or null for one at nothing.
    engine::Event<engine::Collider*> OnHit;

    void OnCreate() override;
    int PointerKinds() const override { return Presses | Clicks | Drags; }
    void OnPress(const engine::PointerEvent& event) override;
    void OnRelease(const engine::PointerEvent& event) override;
    void OnClick(const engine::PointerEvent& event) override;
    void OnDrag(const engine::PointerEvent& event) override;
    void OnPause(bool paused) override;
    /// What nobody has used by now is over.
    void OnLateFrame() override;

private:
    struct Finger {
        int id;
        engine::Vector2 position;
    };
    void Reset();
    void FollowCamera();
    float Distance() const;

    std::vector<Finger> fingers_;
};

}  // namespace VezeZurozu::Net
