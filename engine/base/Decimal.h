#pragma once

#include <concepts>
#include <cstdint>
#include <string>

namespace engine {

/// The decimal digits of a finite number as its text shows them: 7 of a float, 15 of a double, all of a
/// whole number. Rounding works on these digits, so 2.675 becomes 2.68.
class Decimal {
public:
    explicit Decimal(float number);
    explicit Decimal(double number);
    explicit Decimal(std::integral auto number) : Decimal(std::to_string(number)) {}

    bool IsZero() const { return digits_.empty(); }
    /// Never for zero.
    bool IsNegative() const { return negative_; }
    /// Of the first digit: 2 for 123, -1 for 0.1.
    int Exponent() const { return point_ - 1; }
    /// Without zeros at either end.
    const std::string& Digits() const { return digits_; }

    /// Keeps so many digits behind the point; halves go away from zero.
    void Round(int places);
    void MovePoint(int places) { point_ += IsZero() ? 0 : places; }

    /// The digits before the point, "" for none.
    std::string Whole() const;
    /// The digits behind the point, without zeros at the end.
    std::string Fraction() const;

private:
    /// Digits, perhaps with a sign, a point and an exponent.
    explicit Decimal(std::string text);
    void Tidy();

    std::string digits_;
    int point_ = 0;  // the number is 0.digits * 10^point
    bool negative_ = false;
};

}  // namespace engine
