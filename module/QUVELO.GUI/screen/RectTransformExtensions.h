#pragma once

#include "engine/ui/Layout.h"
#include "engine/ui/UiRect.h"

/// Distances of a rectangle's edges from its anchors, inwards.
class RectTransformExtensions {
public:
    static float GetLeft(const engine::UiRect& rect) { return Margins(rect).x; }
    static float GetBottom(const engine::UiRect& rect) { return Margins(rect).y; }
    static float GetRight(const engine::UiRect& rect) { return Margins(rect).z; }
    static float GetTop(const engine::UiRect& rect) { return Margins(rect).w; }
    static void SetLeft(engine::UiRect& rect, float left) { Set(rect, 0, left); }
    static void SetBottom(engine::UiRect& rect, float bottom) { Set(rect, 1, bottom); }
    static void SetRight(engine::UiRect& rect, float right) { Set(rect, 2, right); }
    static void SetTop(engine::UiRect& rect, float top) { Set(rect, 3, top); }

    /// Left, bottom, right, top.
    static engine::Vector4 Margins(const engine::UiRect& rect);
    static void SetMargins(engine::UiRect& rect, engine::Vector4 margins);

private:
    static void Set(engine::UiRect& rect, int edge, float value);
};

/// Keeps its rectangle around another one.
class RectTransformExtender : public engine::Component {
public:
    engine::Ref<engine::UiRect> target;
    /// Left, top, right, bottom.
    engine::Vector4 margin{0, 0, 0, 0};
    void OnCreate() override;

private:
    void UpdateRectTransform();
};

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

/// Children in rows that break where the width ends.
class AutoSizeFlowLayout : public engine::LayoutGroup {
public:
    engine::Vector2 spacing{0, 0};

    engine::LayoutSize WidthWish() const override { return Wish(0); }
    engine::LayoutSize HeightWish() const override { return Wish(1); }
    void PlaceWidths() override { Arrange(true); }
    void PlaceHeights() override { Arrange(true); }
    void Sign(engine::Signature& signature) const override;

private:
    engine::LayoutSize Wish(int axis) const {
        float size = Arrange(false)[axis];
        return {size, size, size};
    }
    /// The size that the rows take.
    engine::Vector2 Arrange(bool places) const;
};
