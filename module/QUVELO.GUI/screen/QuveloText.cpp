/*
 * Gives a label its font and its text from the table when it is created, and fits its rectangle to
 * the text late in each frame. The font for the device's language is looked up once and shared by
 * all labels that don't override GetDefaultFont.
 */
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

using engine::Vector2;

namespace {

struct Preference {
    std::string_view language;
    std::vector<std::string_view> fonts;
};
// The fonts stand in the order of preference. English must stay last, as it serves the languages
// without a row.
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

// No value means not looked up yet. An empty name is a result too, and keeps the search from being
// repeated.
engine::Global<std::optional<std::string>> systemFont;

}  // namespace

std::string QuveloText::ChooseFont(std::string_view language,
                                   const std::set<std::string, std::less<>>& installed) {
    // "ChineseTraditional" and its like share one row.
    if (language.starts_with("Chinese")) language = "Chinese";
    const auto* row = std::ranges::find(preferences, language, &Preference::language);
    if (row == std::end(preferences)) --row;
    // Goes by the row's order, not by the set's, and names must match to the letter, case
    // included.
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
// Labels created earlier keep the font that they took in OnCreate.
void QuveloText::SetSystemFont(std::string font) { *systemFont = std::move(font); }

void QuveloText::OnCreate() {
    font = GetDefaultFont();
    if (useLocalization && !localizationKey.empty()) text = Localization::Get(localizationKey);
}

// The width is settled before the height is asked for, since it decides where lines break. Sizes
// that are right already aren't set again.
void QuveloText::OnLateFrame() {
    float width = horizontalFit ? WidthWish().preferred : Rect().Width();
    if (width != Rect().Width()) Rect().SetWidth(width);
    float height = verticalFit ? HeightWish().preferred : Rect().Height();
    if (height != Rect().Height()) Rect().SetHeight(height);
}
