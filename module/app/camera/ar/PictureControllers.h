/*
 * Three controllers that stand on one session's object and reach its camera and renderer through
 * it. Background and filter are held here as values, so each session has its own, and `OnEnable`
 * brings them into force when the session comes back.
 */
#pragma once

#include "module/KIVRA/session/StickerManager.h"
#include "module/QUVELO.Common/camera/PostProcessingLUT.h"
#include "module/app/camera/ar/Controllers.h"

// On each session: what is seen behind and over its picture. They keep it while another session runs.

class BgController : public engine::Component, public IBgController {
public:
    Backdrop Background() const override { return shown_; }
    /// A large picture becomes a smaller one.
    void SetBackground(Backdrop background) override;
    void SetEditViewColor(std::optional<engine::Color> color) override;
    Backdrop RoomBackground() override;

    void OnEnable() override { Show(); }

private:
    void Show();

    Backdrop shown_;
    // None by default: the session's own picture is seen then where there is no background.
    std::optional<engine::Color> viewColor_;
};

class FilterController : public engine::Component, public IFilterController {
public:
    ColorFilter Filter() const override { return filter_; }
    void SetFilter(ColorFilter filter) override;
    engine::RoutineOf<engine::Image> CaptureFullScreen() override;
    engine::RoutineOf<engine::Image> CaptureSquare() override;

    void OnEnable() override;

private:
    ColorFilter filter_;
};

class RenderController : public engine::Component, public IRenderController {
public:
    engine::Camera& ArCamera() const override;
    KIVRA::BackgroundRenderer& ArCameraBg() const override;
    void SetHashcodeWatermark(bool isShown) override;

private:
    // Null until the watermark is first shown.
    engine::Ref<engine::SceneObject> watermark_;
};
