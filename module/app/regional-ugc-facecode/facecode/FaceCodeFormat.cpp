/*
 * Turns an avatar's face into text and back, and shortens counts for display. GetFaceJson writes
 * three lists, for things, colours and shapes, and Parse reads them against the same table of
 * properties, so position alone links a value to its property. Parse checks things and colours
 * before it touches a copy of the avatar, and shapes after that. GetFaceItemJson lists just the
 * ids from a smaller table, without their positions.
 */
#include "module/app/regional-ugc-facecode/facecode/FaceCodeFormat.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <vector>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace QuveloHesparo {

namespace {

using engine::Text;
using Quvelo::QuveloMetadata;
using enum QuveloPropertyFlag;

// A value's place is its name: stored faces rely on this order.
constexpr QuveloPropertyFlag facePropertyKeys[] = {Hair,
                                                   AccessoryHeadwear,
                                                   Face,
                                                   Point,
                                                   Freckles,
                                                   WrinkleEye,
                                                   Blusher,
                                                   FacePainting,
                                                   Eyebrow,
                                                   Eye,
                                                   WrinkleMongo,
                                                   EyeLens,
                                                   EyeLiner,
                                                   EyeShadow,
                                                   EyeLash,
                                                   Nose,
                                                   Mouth,
                                                   Lips,
                                                   FaceHair,
                                                   ClothesGlasses,
                                                   Skin,
                                                   WrinkleForehead,
                                                   WrinkleMouth,
                                                   DoubleEyelid,
                                                   DoubleEyelidBottom,
                                                   AccessoryMask,
                                                   AccessoryEarring};
constexpr QuveloPropertyFlag purchaseKeys[] = {
    Hair,           AccessoryHeadwear, FacePainting,    EyeLens,
    ClothesGlasses, AccessoryMask,     AccessoryEarring};

// Takes an unsigned char because std::isalnum is undefined for negative values, which a plain char
// can have for bytes beyond ASCII.
bool IsNameLetter(unsigned char letter) {
    return std::isalnum(letter) != 0 || letter == '_' || letter == '-';
}
/// Nothing, "@" and an id, or a name of the figure's own things; no file and no address.
bool IsThing(std::string_view value) {
    // Only one leading "@" is allowed: "@12" and "hair_01" pass, "@@12", "a/b" and "a.png" don't.
    // Empty text passes too, since all_of holds for nothing, and stands for a property without a
    // thing.
    if (value.starts_with('@')) value.remove_prefix(1);
    return std::ranges::all_of(value, IsNameLetter);
}
bool IsColor(std::string_view value) {
    constexpr size_t digits = 8;
    return value.size() == digits &&
           std::ranges::all_of(value, [](unsigned char letter) { return std::isxdigit(letter); });
}

/// None unless all of them are numbers.
std::optional<std::vector<float>> ReadNumbers(const std::vector<std::string>& texts) {
    std::vector<float> numbers;
    for (const std::string& text : texts) {
        auto number = Text::Read<float>(text);
        // NaN has to be stopped here, as std::clamp in Parse would let it through.
        if (!number || !std::isfinite(*number)) return std::nullopt;
        numbers.push_back(*number);
    }
    return numbers;
}

}  // namespace

std::string FaceCodeFormat::GetFaceJson(const QuveloMetadata& avatar) {
    std::vector<std::string> values;
    std::vector<std::string> colors;
    std::vector<std::string> shapes;
    for (QuveloPropertyFlag key : facePropertyKeys) {
        // Empty values are written as well, for leaving one out would move all later ones to the
        // wrong property.
        values.push_back(avatar.Get(key));
        colors.push_back(avatar.GetColor(key).Hex());
    }
    for (const auto& shape : avatar.BlendShapes)
        shapes.push_back(engine::Format("{0:#0.00000}", {shape.value}));
    return Text::Join(values, ",") + "&" + Text::Join(colors, ",") + "&" + Text::Join(shapes, ",");
}

std::string FaceCodeFormat::GetFaceItemJson(const QuveloMetadata& avatar) {
    std::vector<std::string> ids;
    for (QuveloPropertyFlag key : purchaseKeys) {
        // Here empty values are left out and "@" is removed, so "@12" becomes "12". The result is
        // a plain list of ids that can't be matched to properties any more.
        if (!avatar.Get(key).empty()) ids.push_back(Text::Replace(avatar.Get(key), "@", ""));
    }
    return Text::Join(ids, ",");
}

std::optional<QuveloMetadata> FaceCodeFormat::Parse(const QuveloMetadata& avatar,
                                                    std::string_view face) {
    // Quotes are dropped before the split, so a text that still has them around it reads the same
    // as one without.
    std::vector<std::string> parts = Text::Split(Text::Replace(face, "\"", ""), '&');
    constexpr size_t partCount = 3;
    if (parts.size() != partCount) return std::nullopt;
    std::vector<std::string> values = Text::Split(parts[0], ',');
    std::vector<std::string> colors = Text::Split(parts[1], ',');
    if (!std::ranges::all_of(values, IsThing) || !std::ranges::all_of(colors, IsColor))
        return std::nullopt;
    // A text with fewer values than the table is accepted: with 20 values the first 20 properties
    // are set and the rest keep what the avatar has. Values beyond the table are ignored, though
    // they had to pass the check above.
    size_t count = std::min(values.size(), std::size(facePropertyKeys));
    // Each value that is used needs its colour, as the loop reads both lists at the same index.
    // Surplus colours do no harm.
    if (colors.size() < count) return std::nullopt;

    // The work is done on a copy, so the given avatar stays as it was even if the shapes turn out
    // to be unreadable.
    QuveloMetadata made = avatar.Clone();
    for (size_t i = 0; i < count; ++i) {
        made.Set(facePropertyKeys[i], values[i]);
        made.SetColor(facePropertyKeys[i], colors[i]);
    }
    std::vector<std::string> shapes = Text::Split(parts[2], ',');
    if (shapes.size() != made.BlendShapes.size()) {
        // Of another version of the figure: the things still fit.
        engine::Log::Error("Parse FaceCodeMetadata issue!");
        return made;
    }
    auto numbers = ReadNumbers(shapes);
    // A shape that is no number rejects the whole face, unlike a differing number of shapes, which
    // costs only the shapes.
    if (!numbers) return std::nullopt;
    // Somebody else has made it: no editor goes beyond these.
    for (size_t i = 0; i < numbers->size(); ++i)
        made.BlendShapes[i].value = std::clamp((*numbers)[i], 0.0F, 1.0F);
    return made;
}

std::string FaceCodeFormat::ConvertNum(int64_t count) {
    constexpr const char* suffixes[] = {"", "k", "m", "g"};
    constexpr int64_t step = 1000;
    size_t suffix = 0;
    // Counts in tenths to keep one decimal without floating point. 1250 gives 12500 tenths, one
    // division by 1000 leaves 12, and that reads "1.2k". 999 stays below the limit of 10000 tenths
    // and is written as it is.
    int64_t tenths = count * 10;
    // Stops at the last suffix, so 5000000000000 becomes "5000g". Whole-number division cuts off
    // the rest at each step: 1999999 ends as 19 tenths, "1.9m".
    while (tenths >= 10 * step && suffix + 1 < std::size(suffixes)) {
        tenths /= step;
        ++suffix;
    }
    std::string text = std::to_string(tenths / 10);
    // A zero decimal is left out: 1000 becomes "1k" and not "1.0k".
    if (tenths % 10 != 0) text += "." + std::to_string(tenths % 10);
    return text + suffixes[suffix];
}

}  // namespace QuveloHesparo
