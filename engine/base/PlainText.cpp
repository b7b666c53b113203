#include "engine/base/PlainText.h"

#include <unicode/uchar.h>

#include "engine/base/Text.h"

namespace engine {

namespace {

bool IsControl(char32_t letter) {
    return letter < ' ' || (letter >= 0x7F && letter < 0xA0) || letter == 0x2028 ||
           letter == 0x2029;
}
/// Turns the order of all that follows, or takes the place of a letter without being one.
bool IsUnseen(char32_t letter) {
    return (letter >= 0x202A && letter <= 0x202E) || (letter >= 0x2060 && letter <= 0x2069) ||
           letter == 0x200B || letter == 0x3164 || letter == 0xFEFF || letter == 0xFFFD ||
           letter == '\r';
}
/// Stands on the letter before it and takes no place of its own, as accents and the vowels of many scripts.
bool IsMark(char32_t letter) {
    return (U_GET_GC_MASK(UChar32(letter)) & (U_GC_MN_MASK | U_GC_ME_MASK)) != 0;
}
/// Marks stand on each other. Some scripts need more than accents do.
int MostMarks(char32_t letter) {
    const bool isAccent =
        (letter >= 0x300 && letter <= 0x36F) || (letter >= 0x1AB0 && letter <= 0x1AFF) ||
        (letter >= 0x1DC0 && letter <= 0x1DFF) || (letter >= 0x20D0 && letter <= 0x20FF);
    return isAccent ? 3 : 5;
}

}  // namespace

std::string PlainText(std::string_view text, bool severalLines) {
    int marks = 0;
    std::u32string plain;
    for (char32_t letter : Text::To32(text)) {
        marks = IsMark(letter) ? marks + 1 : 0;
        if (IsUnseen(letter) || marks > MostMarks(letter)) continue;
        plain += IsControl(letter) && !(severalLines && letter == '\n') ? ' ' : letter;
    }
    return Text::From32(plain);
}

}  // namespace engine
