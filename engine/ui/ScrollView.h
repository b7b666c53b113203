#pragma once

#include "engine/base/Event.h"
#include "engine/ui/Pointer.h"

namespace engine {

/// Moves its content under a finger. Its own rectangle is the window; a `Mask` beside it cuts the rest off.
class ScrollView : public Component, public PointerListener {
public:
    static constexpr int Order = 50;

    enum class Movement : uint8_t { Free, Elastic, Clamped };
    Ref<UiRect> content;
    bool horizontal = false;
    bool vertical = true;
    Movement movement = Movement::Elastic;
    /// Goes on by itself after a drag; what is left of its speed after a second.
    bool inertia = true;
    float deceleration = 0.135F;
    /// These move and stop together with it.
    std::vector<Ref<ScrollView>> others;
    /// Spanned over the part of their tracks, which are their parents, that the window shows.
    Ref<UiRect> horizontalBar;
    Ref<UiRect> verticalBar;
    /// Position, whenever it or the sizes have changed, whoever changed them; once a frame.
    Event<Vector2> moved;

    /// 0 to 1, with 1 at the top and 0 at the left.
    Vector2 Position() const;
    void SetPosition(Vector2 position);
    /// Design units a second, up positive.
    Vector2 velocity;
    bool Dragging() const { return dragging_; }
    /// The content has been put elsewhere by so much: a finger on it and its speed go on from there.
    void Carry(Vector2 by);

    int PointerKinds() const override { return Presses | Drags | Wheels; }
    void OnPress(const PointerEvent&) override { velocity = {}; }
    /// Handed on to the others too.
    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    void OnWheel(const PointerEvent& event) override;
    void OnLateFrame() override;

protected:
    void OnAttach() override { UiRect::Of(Object()); }

private:
    void Begin(const PointerEvent& event);
    void Follow(const PointerEvent& event);
    void Turn(const PointerEvent& event);
    void Release(const PointerEvent& event);
    void StopOthers();
    /// How far the content stands inside of the window's edges: 0 while it covers them.
    Vector2 Overshoot(Vector2 step) const;
    Vector2 Allowed(Vector2 step) const;
    void Glide(float seconds);
    void Report();
    void ShowBar(const Ref<UiRect>& bar, int axis) const;

    bool dragging_ = false;
    /// The one that drags; others are not followed meanwhile.
    int finger_ = 0;
    Vector2 grabbed_;
    Vector2 began_;
    Vector2 lastPlace_;
    Vector2 lastVelocity_;
    Vector2 reportedPlace_{1e9F, 0};
    /// The window's and the content's.
    std::pair<Vector2, Vector2> reportedSizes_;
};

}  // namespace engine
