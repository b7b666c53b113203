#pragma once

#include <string>

#include "engine/ui/Label.h"

/// The screens' label: it may take its text from the table and its rectangle's size from the text.
class QuveloText : public engine::Label {
public:
    bool useLocalization = false;
    std::string localizationKey;
    bool horizontalFit = false;
    bool verticalFit = false;
    /// Kept free on each side when it fits.
    engine::Vector2 padding{0, 0};

    void OnCreate() override;
    void OnLateFrame() override;
};

/// Writes a text from the table into the label beside it, once.
class LocalizationTextHelper : public engine::Component {
public:
    std::string key;
    void OnCreate() override;
};

/// Gives a rectangle the size of a label and a padding, once.
class FitRectByTextSize : public engine::Component {
public:
    engine::Vector2 padding{0, 0};
    engine::Ref<engine::UiRect> rect;
    engine::Ref<engine::Label> label;
    void OnStart() override;
};
class FitWidthByTextSize : public engine::Component {
public:
    float margin = 71;
    engine::Ref<engine::UiRect> rect;
    engine::Ref<engine::Label> label;
    void OnStart() override;
};
