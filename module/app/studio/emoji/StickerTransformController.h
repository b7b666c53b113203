#pragma once

#include "engine/graphics/Camera.h"
#include "engine/scene/Routine.h"
#include "engine/ui/Gesture.h"
#include "engine/ui/Graphic.h"

/// Fingers on a picture of the avatar: they choose decorations, move, scale and turn them, or move the avatar when they come down
/// beside them. It covers the avatar's view; `Contents` lies below it and is as large.
class StickerTransformController : public engine::Component {
public:
    /// What holds the avatar, and the camera that shows it.
    engine::Ref<engine::SceneObject> CharacterTransform;
    /// From its feet up, in metres.
    float CharacterHeight = 1;
    engine::Ref<engine::Camera> Camera;
    /// Turns stay at its multiples, in degrees; 0: at none.
    float SnapAngle = 90;
    /// Its children are the decorations.
    engine::Ref<engine::UiRect> Contents;

    /// Lies around the chosen decoration.
    engine::Ref<engine::UiRect> TransformController;
    engine::Ref<engine::Graphic> TransformBorder;
    engine::Color TransformBorderSnapColor{0, 1, 0, 1};
    /// In place of the border around small ones.
    engine::Ref<engine::Graphic> DashImage;
    engine::Vector2 DashMinSize{160, 160};
    /// Holds the handles; never smaller than `DashMinSize`.
    engine::Ref<engine::UiRect> Anchors;
    engine::Ref<engine::SceneObject> TransformAnchor;
    engine::Ref<engine::SceneObject> DeleteAnchor;
    engine::Ref<engine::SceneObject> FlipAnchor;

    engine::UiRect* SelectedTransform() const { return selected_.Get(); }
    void Select(engine::UiRect* decoration);
    /// It was just chosen or added, and lies on top from now on.
    static engine::Routine SelectAnimation(engine::Ref<engine::SceneObject> target);
    /// Tells by the border's colour whether it has snapped.
    float SnapAngleValue(float angle);

    // --- Its handles

    void Flip();
    void Delete();

    void OnCreate() override;

private:
    enum class Hit : uint8_t { Nothing, Ground, Decoration, Handle };

    engine::Gesture& Watch(engine::Gesture::Kind kind,
                           void (StickerTransformController::*follow)(const engine::Gesture&));
    /// Whether another gesture is under way.
    bool IsHolding(const engine::Gesture& besides) const;
    Hit Touch(engine::Gesture& gesture);
    /// In the view's own units: tablets show it smaller.
    engine::Vector2 WayOf(const engine::Gesture& gesture) const;
    void OnDrag(const engine::Gesture& gesture);
    void OnPinch(const engine::Gesture& gesture);
    void OnTurn(const engine::Gesture& gesture);
    void DragHandle(const engine::Gesture& gesture);
    void DragAvatar(const engine::Gesture& gesture);
    void MeasureAvatar();
    /// Its middle, or the nearest point of the view.
    engine::Vector2 InView(const engine::SceneObject& object, engine::Vector2 margin = {}) const;
    void Place();
    /// Where the decoration's corner is out of sight, it stays in sight.
    void Place(engine::SceneObject& handle) const;
    void ShowHandles(bool transform, bool others);
    void End();

    engine::Ref<engine::UiRect> selected_;
    Hit held_ = Hit::Nothing;
    // As they were when the gesture began.
    engine::Vector2 position_;
    engine::Vector2 size_;
    float turn_ = 0;
    /// Of the avatar: shares of the view, and metres before the camera. Of a handle: from the decoration's middle.
    engine::Vector3 begin_;
    /// Around the avatar, in shares of the view from there.
    engine::Rect figure_;
};
