#pragma once

#include <set>
#include <string>
#include <string_view>

#include "engine/ui/Label.h"

/// The screens' label: it may take its text from the table and its rectangle's size from the text.
class QuveloText : public engine::Label {
public:
    bool useLocalization = false;
    std::string localizationKey;
    bool horizontalFit = false;
    bool verticalFit = false;
    /// Kept free on each side.
    engine::Vector2 padding{0, 0};

    /// For the device's language; empty for the project's own.
    static const std::string& SystemFont();
    static void SetSystemFont(std::string font);
    /// The first one that the language prefers of those installed.
    static std::string ChooseFont(std::string_view language,
                                  const std::set<std::string, std::less<>>& installed);

    void OnCreate() override;
    void OnLateFrame() override;

protected:
    virtual std::string GetDefaultFont() const { return SystemFont(); }
    engine::Vector2 Inset() const override { return padding; }
};

/// Keeps the font that its screen gives it.
class QuveloCustomFontText : public QuveloText {
protected:
    std::string GetDefaultFont() const override { return font; }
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

/// Stands beside a text, or is as wide as a part of it; the share grows with the text's length. Done each time
/// that it appears.
class UIAlignRight : public engine::Component {
public:
    engine::Ref<engine::Label> parentText;
    void OnEnable() override;
};
class UIFitWidth : public engine::Component {
public:
    engine::Ref<engine::Label> parentText;
    void OnEnable() override;
};
