#include "module/QUVELO.GUI/screen/QuveloText.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "module/QUVELO.Common/text/Localization.h"

ENGINE_COMPONENT(QuveloText, "QuveloText", useLocalization, localizationKey, horizontalFit,
                 verticalFit, padding)
ENGINE_COMPONENT(QuveloCustomFontText, "QuveloCustomFontText")
ENGINE_COMPONENT(LocalizationTextHelper, "LocalizationTextHelper", key)
ENGINE_COMPONENT(FitRectByTextSize, "FitRectByTextSize", padding, rect, label)
ENGINE_COMPONENT(FitWidthByTextSize, "FitWidthByTextSize", margin, rect, label)
ENGINE_COMPONENT(UIAlignRight, "UIAlignRight", parentText)
ENGINE_COMPONENT(UIFitWidth, "UIFitWidth", parentText)

using engine::Vector2;

namespace {

struct Preference {
    std::string_view language;
    std::vector<std::string_view> fonts;
};
const Preference preferences[] = {
    {"Korean",
     {"Apple SD Gothic Neo", "Noto Sans CJK", "Hiragino Sans", "Hiragino Kaku Gothic", "Heiti SC",
      "PingFang SC"}},
    {"Japanese",
     {"Hiragino Sans", "Hiragino Kaku Gothic", "Apple SD Gothic Neo", "Noto Sans CJK",
      "SF Pro text", "SF pro", "Heiti SC", "PingFang SC"}},
    {"Chinese",
     {"Heiti SC", "Noto Sans CJK", "PingFang SC", "Apple SD Gothic Neo", "Hiragino Sans",
      "Hiragino Kaku Gothic"}},
    {"English",
     {"SF Pro text", "SF pro", "Apple SD Gothic Neo", "Noto sans", "Hiragino Sans",
      "Hiragino Kaku Gothic", "Heiti SC", "Noto Sans CJK", "PingFang SC"}},
};

engine::Global<std::optional<std::string>> systemFont;

}  // namespace

std::string QuveloText::ChooseFont(std::string_view language,
                                   const std::set<std::string, std::less<>>& installed) {
    if (language.starts_with("Chinese")) language = "Chinese";
    const auto* row = std::ranges::find(preferences, language, &Preference::language);
    if (row == std::end(preferences)) --row;
    auto found = std::ranges::find_if(
        row->fonts, [&installed](std::string_view name) { return installed.contains(name); });
    return found == row->fonts.end() ? std::string() : std::string(*found);
}

const std::string& QuveloText::SystemFont() {
    if (!*systemFont) {
        *systemFont = ChooseFont(engine::Device::Now().language, engine::InstalledFonts());
    }
    return **systemFont;
}
void QuveloText::SetSystemFont(std::string font) { *systemFont = std::move(font); }

void QuveloText::OnCreate() {
    font = GetDefaultFont();
    if (useLocalization && !localizationKey.empty()) text = Localization::Get(localizationKey);
}

void QuveloText::OnLateFrame() {
    float width = horizontalFit ? WidthWish().preferred : Rect().Width();
    if (width != Rect().Width()) Rect().SetWidth(width);
    float height = verticalFit ? HeightWish().preferred : Rect().Height();
    if (height != Rect().Height()) Rect().SetHeight(height);
}

void LocalizationTextHelper::OnCreate() {
    auto* label = Object().Get<engine::Label>();
    if (label && !engine::Text::Trim(key).empty()) label->text = Localization::Get(key);
}

void FitRectByTextSize::OnStart() {
    engine::RectForm form = rect->Form();
    form.size = Vector2(label->WidthWish().preferred, label->HeightWish().preferred) + padding;
    rect->SetForm(form);
}

void FitWidthByTextSize::OnStart() {
    engine::RectForm form = rect->Form();
    form.size.x = label->WidthWish().preferred + margin;
    rect->SetForm(form);
}

namespace {

/// A share of the text's width, by its length in 16-bit units.
float ShareOf(const engine::Label& text, const float (&shares)[9]) {
    return text.WidthWish().preferred * shares[std::min<size_t>(engine::Text::Units(text.text), 8)];
}

}  // namespace

void UIAlignRight::OnEnable() {
    constexpr float shares[] = {0, 0.27F, 0.3F, 0.33F, 0.36F, 0.39F, 0.41F, 0.44F, 0.47F};
    if (!parentText) return;
    engine::UiRect& rect = engine::UiRect::Of(Object());
    rect.SetPosition({ShareOf(*parentText, shares), rect.Position().y});
}

void UIFitWidth::OnEnable() {
    constexpr float shares[] = {0, 0.36F, 0.44F, 0.52F, 0.6F, 0.68F, 0.76F, 0.84F, 0.92F};
    if (parentText) engine::UiRect::Of(Object()).SetWidth(ShareOf(*parentText, shares));
}
