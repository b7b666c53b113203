/*
 * Reads and writes single edges by way of all four margins. A getter picks its part from Margins,
 * while a setter changes one and writes the four back, so the opposite edge stays and the size
 * changes.
 */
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
    // The numbers are places in the vector of Margins: 0 is `x`, 3 is `w`.
    static void SetLeft(engine::UiRect& rect, float left) { Set(rect, 0, left); }
    static void SetBottom(engine::UiRect& rect, float bottom) { Set(rect, 1, bottom); }
    static void SetRight(engine::UiRect& rect, float right) { Set(rect, 2, right); }
    static void SetTop(engine::UiRect& rect, float top) { Set(rect, 3, top); }

    /// Left, bottom, right, top.
    static engine::Vector4 Margins(const engine::UiRect& rect);
    static void SetMargins(engine::UiRect& rect, engine::Vector4 margins);

private:
    // `edge` must be from 0 to 3.
    static void Set(engine::UiRect& rect, int edge, float value);
};
