#pragma once

#include "engine/ui/UiRect.h"
#include "module/app/camera/ar/ContentTransformBase.h"
#include "module/app/media-editor/decoration/Outline.h"

// What fingers do to the four kinds of things. A turn is kept as the fingers made it, and shown snapped.

/// An angle near a quarter turn is shown as one.
class SnappedAngle {
public:
    static float SnapAngleValue(float degrees);

    /// What is to be seen after the step. Whatever else has turned the thing since counts.
    float Turn(float present, float step);

private:
    float kept_ = 0;
    float shown_ = 0;
};

/// A flat thing on the picture.
class Content2DTransform : public ContentTransformBase {
public:
    ContentSpace Space() const override { return ContentSpace::UI2DSpace; }
    /// One finger doesn't take hold of a transparent spot.
    ContentTransformBase* TakenAt(engine::Vector2 point, int fingers) override;
    void SetMarked(bool isMarked) override;
    void SetLocalScale(float scale) override { localScale_ = scale; }
    void InitTouch(engine::Vector2 at) override;
    void OnPanGesture(engine::Vector2 sinceBegan) override;
    void InitScale() override { beginGrowth_ = Growth(); }
    void OnScaleGesture(float sinceBegan) override { SetGrowth(beginGrowth_ * sinceBegan); }
    void OnRotateGesture(float step) override;

    /// Against its natural size; 1 for a new one.
    float Growth() const;
    /// Not below what one can still touch.
    void SetGrowth(float growth);

private:
    engine::Vector2 NaturalSize() const;

    engine::Vector3 panStart_;
    SnappedAngle angle_;
    float localScale_ = 1;
    float beginGrowth_ = 1;
    bool isInMiddle_ = false;
};

/// Stands before the camera.
class Content3DTransform : public ContentTransformBase {
public:
    ContentSpace Space() const override { return ContentSpace::UI3DSpace; }
    void SetMarked(bool isMarked) override { Outline::Show(Object(), isMarked); }
    void SetLocalScale(float scale) override { localScale_ = scale; }
    void InitTouch(engine::Vector2 at) override;
    void OnPanGesture(engine::Vector2 sinceBegan) override;
    void InitScale() override;
    void OnScaleGesture(float sinceBegan) override;
    void OnRotateGesture(float step) override;

private:
    engine::Vector3 panStart_;
    engine::Vector3 beginPlace_;
    SnappedAngle angle_;
    float localScale_ = 1;
};

/// Stands on the floor that the camera sees.
class ContentSlamTransform : public ContentTransformBase {
public:
    ContentSpace Space() const override { return ContentSpace::SlamSpace; }
    void SetMarked(bool isMarked) override { Outline::Show(Object(), isMarked); }
    void InitTouch(engine::Vector2 at) override;
    void OnPanGesture(engine::Vector2 sinceBegan) override;
    void EndTouch() override;
    void InitScale() override;
    void OnScaleGesture(float sinceBegan) override;
    void OnRotateGesture(float step) override;

private:
    void ShowFloor(bool isShown) const;

    /// Of its place on the screen when it was touched.
    engine::Vector2 panStart_;
    engine::Vector3 beginScale_;
    SnappedAngle angle_;
};

/// A booth's picture: fingers take hold of the avatars in it, and so of the booth.
class BoothPicture : public ContentTransformBase {
public:
    engine::Ref<ContentTransformBase> booth;

    ContentSpace Space() const override { return ContentSpace::UI2DSpace; }
    ContentTransformBase* TakenAt(engine::Vector2 point, int fingers) override;
};

/// Is seen through its booth's own camera, which moves instead.
class ContentBoothTransform : public ContentTransformBase {
public:
    /// Shows what that camera sees; as high as the screen unless set.
    engine::Ref<engine::UiRect> picture;

    ContentSpace Space() const override { return ContentSpace::BoothSpace; }
    void SetLocalScale(float scale) override { localScale_ = scale; }
    void InitTouch(engine::Vector2 at) override;
    void OnPanGesture(engine::Vector2 sinceBegan) override;
    void InitScale() override;
    void OnScaleGesture(float sinceBegan) override;
    void OnRotateGesture(float step) override;

private:
    engine::Vector2 lensStart_;
    float beginAngle_ = 0;
    float localScale_ = 1;
};
