#pragma once

#include "engine/graphics/Camera.h"

/// Where a thing lies that fingers can move.
enum class ContentSpace : int32_t {
    None,
    /// Flat, over the picture.
    UI2DSpace,
    /// Before the camera.
    UI3DSpace,
    /// On the floor that the camera sees.
    SlamSpace,
    /// In a booth, seen through the booth's own camera.
    BoothSpace,
};

/// What fingers do to a thing that lies over the camera's picture; one on each of them. `ContentGestures` calls it.
class ContentTransformBase : public engine::Component {
public:
    /// It is seen through this one: the AR camera, or its booth's.
    engine::Ref<engine::Camera> ViewCamera;

    virtual ContentSpace Space() const { return ContentSpace::None; }

    /// What so many fingers take hold of at this point of its rectangle: it, somebody who is seen in it, or nothing,
    /// as where it is transparent.
    virtual ContentTransformBase* TakenAt(engine::Vector2 /*point*/, int /*fingers*/) {
        return this;
    }
    /// Marks it as the chosen one.
    virtual void SetMarked(bool /*isMarked*/) {}

    // --- One finger moves it

    /// So many units of the 2D space are a pixel of the finger's way. Told before `InitTouch`.
    virtual void SetLocalScale(float /*scale*/) {}
    /// In pixels of its camera's picture.
    virtual void InitTouch(engine::Vector2 /*at*/) {}
    /// In pixels of the screen.
    virtual void OnPanGesture(engine::Vector2 /*sinceBegan*/) {}
    virtual void EndTouch() {}

    // --- Two fingers scale and turn it

    virtual void InitScale() {}
    virtual void OnScaleGesture(float /*sinceBegan*/) {}
    /// Degrees since the last call, counter-clockwise.
    virtual void OnRotateGesture(float /*step*/) {}
};
