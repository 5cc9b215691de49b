#pragma once

#include <cstdint>

#include "framework/base/string.h"
#include "framework/base/tagged_number.h"

namespace quorcom {

/// Writes numbers as a definition's format text asks: "#.##" with two decimals, "9##" with three digits at
/// least, "##0" in tens, "#.5" in halves, "-#" always with a sign, "X" hexadecimal and "B" binary. In a
/// format with a point, 0 is a digit like 9.
class ValueFormatter {
  public:
    enum class Kind { Decimal, Hexadecimal, Binary };

    /// Takes as much of the text as makes sense.
    explicit ValueFormatter(const quor::String& format);
    /// Whether that is all of it.
    static bool isValidFormat(const quor::String& format) { return ValueFormatter(format).isWhole; }

    /// Halves are rounded away from zero, and a negative number keeps its sign when it becomes 0. A format
    /// whose steps are beyond ten million gives "+inf".
    quor::String format(const quor::TaggedNumber& value) const;

    Kind formatKind() const { return kind; }
    unsigned decimals() const { return fractionDigits; }

  private:
    bool takeIntegerDigit(wchar_t digit);
    bool takeFractionDigit(wchar_t digit);
    std::string digitsOf(const quor::TaggedNumber& value) const;

    Kind kind = Kind::Decimal;
    double step = 1; ///< in units of the last digit
    unsigned minIntegerDigits = 0;
    unsigned fractionDigits = 0;
    bool hasPoint = false;
    bool hasFive = false;
    bool alwaysSign = false;
    bool isWhole = true;
};

} // namespace quorcom
