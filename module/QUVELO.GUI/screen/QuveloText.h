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
