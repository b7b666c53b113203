#pragma once

#include "engine/base/Event.h"
#include "engine/base/Hsv.h"
#include "engine/ui/Label.h"
#include "engine/ui/Pointer.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"

/// A strip of all hues with a handle.
class ColorPickerHue : public engine::Graphic, public engine::PointerListener {
public:
    engine::Ref<RoundedRectangle> picker;
    engine::Event<engine::Vector2> valueChanged;

    /// 0 to 1 each way.
    engine::Vector2 Value() const { return value_; }
    void SetValue(engine::Vector2 value);

    void OnFill(engine::UiMesh& mesh) override;

    int PointerKinds() const override { return Presses | Clicks | Drags; }
    void OnPress(const engine::PointerEvent& event) override { UpdatePosition(event); }
    void OnClick(const engine::PointerEvent& event) override { UpdatePosition(event); }
    void OnDragBegin(const engine::PointerEvent& event) override { UpdatePosition(event); }
    void OnDrag(const engine::PointerEvent& event) override { UpdatePosition(event); }

protected:
    bool HasChanged(float scale) override;
    virtual const char* MaterialName() const { return "Hidden/ColorPicker/Hue"; }
    /// What a point stands for, once it is within the bounds.
    virtual engine::Vector2 Allowed(engine::Vector2 value) const;

private:
    void UpdatePosition(const engine::PointerEvent& event);
    void PlaceHandle();

    engine::Vector2 value_{0, 0};
};

/// A square of one hue: saturation to the right, brightness up.
class ColorPickerSaturationBrightness : public ColorPickerHue {
protected:
    const char* MaterialName() const override {
        return "Hidden/ColorPicker/SaturationAndBrightness";
    }
    engine::Vector2 Allowed(engine::Vector2 value) const override { return value; }
};

/// Picks a colour by its hue, saturation and brightness.
class ColorPicker : public engine::Component {
public:
    engine::Ref<ColorPickerHue> HPicker;
    engine::Ref<ColorPickerSaturationBrightness> SBPicker;
    engine::Ref<engine::Graphic> previewColor;
    engine::Ref<engine::Graphic> SBPreviewColor;
    /// Takes it as RRGGBB.
    engine::Ref<engine::Label> colorText;
    engine::Event<engine::Color> selectedColorChanged;

    const engine::Color& Color() const { return color; }
    void SetColor(engine::Color value);
    /// Listed for templates; code uses `SetColor`.
    engine::Color color{1, 1, 1, 1};

    void OnStart() override;
    void OnFrame() override;

private:
    void UpdateSelectedColor();
    void UpdateHSV(bool updatePicker);

    engine::Hsv hsv_;
    engine::Color oldColor_;
};

/// Keeps another graphic as dark as this one is bright, in its own hue.
class MatchComplementaryColor : public engine::Component {
public:
    engine::Ref<engine::Graphic> follower;

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override { watch_.End(); }

private:
    engine::Hsv own_;
    engine::Connection watch_;
};
