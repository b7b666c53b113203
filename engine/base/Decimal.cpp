/*
 * Keeps a number as a string of digits with the place of its point, so rounding is done on decimal
 * digits and not in binary. Constructors go through text, and Tidy strips the zeros at both ends
 * after parsing and rounding, which the other methods rely on.
 */
#include "engine/base/Decimal.h"

#include <algorithm>
#include <charconv>

namespace engine {

namespace {

/// One digit, a point and the others, "e" and the exponent.
template <typename Number>
std::string Scientific(Number number, int digits) {
    char text[64];
    auto end =
        std::to_chars(text, text + sizeof(text), number, std::chars_format::scientific, digits - 1);
    return {text, end.ptr};
}

}  // namespace

Decimal::Decimal(float number) : Decimal(Scientific(number, 7)) {}
Decimal::Decimal(double number) : Decimal(Scientific(number, 15)) {}

Decimal::Decimal(std::string text) : negative_(text.starts_with('-')) {
    int exponent = 0;
    if (size_t at = text.find('e'); at != std::string::npos) {
        exponent = std::stoi(text.substr(at + 1));
        text.resize(at);
    }
    size_t point = std::min(text.find('.'), text.size());
    // For "-2.675" the point is at 2, less 1 for the sign: 0.2675 * 10^1.
    point_ = int(point) - int(negative_) + exponent;
    // The sign and the point both sort before '0'.
    std::ranges::copy_if(text, std::back_inserter(digits_), [](char c) { return c >= '0'; });
    Tidy();
}

void Decimal::Tidy() {
    digits_.erase(digits_.find_last_not_of('0') + 1);
    size_t leading = std::min(digits_.find_first_not_of('0'), digits_.size());
    digits_.erase(0, leading);
    // A zero has no digits, point 0 and no sign.
    point_ = IsZero() ? 0 : point_ - int(leading);
    negative_ = negative_ && !IsZero();
}

void Decimal::Round(int places) {
    int kept = point_ + places;
    if (kept >= int(digits_.size())) return;
    // With `kept` below 0 even the first digit is too small to round up.
    bool up = kept >= 0 && digits_[size_t(kept)] >= '5';
    digits_.resize(size_t(std::max(kept, 0)));
    if (up) {
        digits_.insert(digits_.begin(), '0');  // room for 99 to become 100
        ++point_;
        size_t at = digits_.size() - 1;
        // Carries over nines: 9.99 to one place keeps "99", which becomes "099", then "100", with
        // the point one further: 10.
        for (; digits_[at] == '9'; --at) digits_[at] = '0';
        ++digits_[at];
    }
    Tidy();
}

std::string Decimal::Whole() const {
    if (point_ <= 0) return "";
    std::string whole = digits_.substr(0, size_t(point_));
    // Puts back stripped zeros: "12" with point 4 is "1200".
    whole.resize(size_t(point_), '0');
    return whole;
}

std::string Decimal::Fraction() const {
    if (point_ >= int(digits_.size())) return "";
    return point_ >= 0 ? digits_.substr(size_t(point_))
                       : std::string(size_t(-point_), '0') + digits_;
}

}  // namespace engine
