/*
 * Writes vectors as text with one decimal and reads bools and vectors back. Both vector sizes go
 * through ReadVector, which leaves each number to StringParams::TryParse.
 */
#include "module/app/state/StringParams.h"

#include "engine/base/Format.h"

using engine::Text;

namespace VezeZurozu::Net {

namespace {

/// "(1.0, -2.5)", as many numbers as `value` has.
template <typename Vector>
bool ReadVector(std::string_view text, Vector& value) {
    // Zeroed first, so a text that is refused doesn't leave the old value.
    value = {};
    std::string trimmed = Text::Trim(text);
    if (!trimmed.starts_with('(') || !trimmed.ends_with(')')) return false;
    // Both brackets are there, so the text has at least two characters and the length can't fall
    // below zero.
    auto parts = Text::Split(trimmed.substr(1, trimmed.size() - 2), ',');
    if (parts.size() != size_t(Vector::length())) return false;
    // Read aside, so "(1, x)" gives zeros and not half a vector.
    Vector read{};
    for (int i = 0; i < Vector::length(); ++i) {
        if (!StringParams::TryParse(parts[size_t(i)], read[i])) return false;
    }
    value = read;
    return true;
}

}  // namespace

std::string StringParams::Write(engine::Vector2 value) {
    return engine::Format("({0:F1}, {1:F1})", value.x, value.y);
}
std::string StringParams::Write(engine::Vector3 value) {
    return engine::Format("({0:F1}, {1:F1}, {2:F1})", value.x, value.y, value.z);
}

bool StringParams::TryParse(std::string_view text, bool& value) {
    std::string word = Text::Lower(Text::Trim(text));
    value = word == "true";
    return value || word == "false";
}
bool StringParams::TryParse(std::string_view text, engine::Vector2& value) {
    return ReadVector(text, value);
}
bool StringParams::TryParse(std::string_view text, engine::Vector3& value) {
    return ReadVector(text, value);
}

}  // namespace VezeZurozu::Net
