#pragma once

#include <cstdint>

#include "framework/base/string.h"
#include "framework/base/tagged_number.h"

namespace quorcom {

/// Writes numbers in the format of a definition's format text: "#.##" with two decimals, "9##" with at least
/// three digits, "##0" rounded to tens, "#.5" rounded to halves, "-#" always with a sign, "X" hexadecimal and
/// "B" binary. In a format with a point, 0 means the same as 9.
class ValueFormatter {
  public:
    enum class Kind { Decimal, Hexadecimal, Binary };

    /// Reads the format text up to the first error.
    explicit ValueFormatter(const quor::String& format);
    /// True if the format text has no errors.
    static bool isValidFormat(const quor::String& format) { return ValueFormatter(format).isWhole; }

    /// Halves are rounded away from zero.
    quor::String format(const quor::TaggedNumber& value) const;

    Kind formatKind() const { return kind; }
    unsigned decimals() const { return fractionDigits; }

  private:
    bool takeIntegerDigit(wchar_t digit);
    bool takeFractionDigit(wchar_t digit);
    std::string digitsOf(const quor::TaggedNumber& value) const;

    Kind kind = Kind::Decimal;
    double step = 1; ///< numbers are rounded to multiples of it, in units of the last digit
    unsigned minIntegerDigits = 0;
    unsigned fractionDigits = 0;
    bool hasPoint = false;
    bool hasFive = false;
    bool alwaysSign = false;
    bool isWhole = true;
};

} // namespace quorcom
