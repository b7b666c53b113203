#pragma once

#include "engine/ui/Layout.h"

/// Gives its rectangle the least or the wished for size of its content, up to a limit.
class QuveloContentSizeFitter : public engine::Fitter {
public:
    enum class FitMode : int32_t { Unconstrained, MinSize, PreferredSize };
    FitMode horizontalFit = FitMode::Unconstrained;
    FitMode verticalFit = FitMode::Unconstrained;
    /// Below 1: no limit.
    int32_t maxWidth = 0;
    int32_t maxHeight = 0;
    /// The content's sizes are divided by it. It is 1 until the object comes under another canvas.
    float canvasScaleFactor = 1;

    bool Fits(int axis) const override { return Mode(axis) != FitMode::Unconstrained; }
    float Length(int axis, float preferred) const override;
    void OnCreate() override;

private:
    FitMode Mode(int axis) const { return axis == 0 ? horizontalFit : verticalFit; }
};
