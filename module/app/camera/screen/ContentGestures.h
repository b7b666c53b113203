#pragma once

#include <functional>

#include "engine/ui/Gesture.h"
#include "engine/ui/UiRect.h"
#include "module/app/camera/ar/ContentTransformBase.h"

/// Fingers on what lies over the camera's picture: one moves a thing, two scale and turn it, a tap chooses it, and
/// whatever is let go over the trash is gone. Stands on the screen's own object, and rests while that isn't the
/// popup on top, or something is being loaded or saved.
class ContentGestures : public engine::Component {
public:
    /// What was touched stays chosen.
    bool isEditMode = false;
    /// While something is moved, there is a place to throw it away.
    bool UseTrash = true;
    /// Nothing is marked or thrown away then.
    bool isRecording = false;
    /// A button; its border grows below the finger.
    engine::Ref<engine::SceneObject> trash;
    engine::Ref<engine::UiRect> trashBorder;

    /// Whose picture the things are in. Without one they can't be touched.
    engine::Ref<engine::Camera> camera;
    /// Where that picture lies, in pixels of the screen; all over it unless set.
    std::function<engine::Rect()> area;

    /// Null for none.
    ContentTransformBase* Selected() const { return selected_.Get(); }
    void Select(engine::SceneObject* object);
    void Deselect();
    /// Nobody wants to see on a photo which thing is the chosen one.
    void Unmark();
    void Delete();
    /// Mirrors the chosen one.
    void Flip();

    /// In edit mode: the user has chosen it.
    engine::Event<engine::SceneObject&> onSelected;
    engine::Event<engine::SceneObject&> onTapped;
    /// It goes right afterwards.
    engine::Event<engine::SceneObject&> onDeleting;
    /// A finger came down beside all things and controls.
    engine::Event<> onNothingHit;
    /// Something is about to be moved, scaled or turned.
    engine::Event<> onDirty;
    /// Whether the trash is wanted.
    engine::Event<bool> onTrashMode;

    /// A tapped or new thing grows for a moment, and is as before.
    static void Bounce(engine::SceneObject& target);

    void OnCreate() override;
    void OnDisable() override;

private:
    using Handler = void (ContentGestures::*)(engine::Gesture&);
    void Recognise(engine::Gesture::Kind kind, Handler handler);
    void OnPan(engine::Gesture& gesture);
    void OnPinch(engine::Gesture& gesture);
    void OnRotate(engine::Gesture& gesture);
    void OnTap(engine::Gesture& gesture);

    bool IsOnTop() const;
    engine::Rect Area() const;
    engine::Vector2 InPicture(engine::Vector2 finger) const;
    bool Follow(engine::Gesture& gesture, bool takes);
    void Take(engine::Gesture& gesture);
    ContentTransformBase* FindFlat(engine::Vector2 at, int fingers) const;
    ContentTransformBase* FindSolid(engine::Vector2 at) const;
    void Mark();
    bool IsSolid() const;
    void EndPan();
    void EndPinch();
    void SetTrashMode(bool isTrashMode);
    void FollowTrash(engine::Vector2 finger);

    engine::Ref<ContentTransformBase> selected_;
    engine::Ref<ContentTransformBase> marked_;
    engine::Ref<ContentTransformBase> panned_;
    engine::Ref<ContentTransformBase> pinched_;
    float beginScale_ = 1;
    float turned_ = 0;
    bool isTrashMode_ = false;
    bool isOnTrash_ = false;
};
