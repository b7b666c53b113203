#pragma once

#include "engine/ui/Layout.h"
#include "engine/ui/Pointer.h"

/// Children around a circle, from `startAngle` on: degrees, counter-clockwise from the right.
class RadialLayout : public engine::LayoutGroup {
public:
    float startAngle = 0;
    float radius = 200;
    /// Between neighbours.
    float step = 30;

    engine::LayoutSize WidthWish() const override { return {}; }
    engine::LayoutSize HeightWish() const override { return {}; }
    void PlaceWidths() override {}
    void PlaceHeights() override;
    void Sign(engine::Signature& signature) const override;
};

/// Turns a radial menu with the finger.
class RadialDrag : public engine::Component, public engine::PointerListener {
public:
    engine::Ref<RadialLayout> layout;
    /// How far it turns, in degrees.
    float startAngle = 0;
    float endAngle = 0;
    float scrollSensitivity = 0.125F;

    void OnCreate() override;
    int PointerKinds() const override { return Drags; }
    void OnDrag(const engine::PointerEvent& event) override;
};
