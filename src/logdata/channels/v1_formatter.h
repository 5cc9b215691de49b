#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "logdata/channels/formatter.h"

namespace qtr {

/// Formats values by a picture such as "##9.##":
///
///     #  a digit              9  one that is always shown      0 5  rounds to tens, to fives
///     .  the decimal point    -  in front: always a sign       X B  in front: hexadecimal, binary
///     H h M S F  hours (of 24, of 12), minutes, seconds and their decimals, of a packed clock value
///     Y Z        its date, with the month's number or name
///     V and a letter: a status text of the display
///
/// If the picture is invalid, values are shown with seven significant digits.
class V1Formatter final : public Formatter {
  public:
    explicit V1Formatter(const quor::String& picture);

    bool isValid() const { return problem.empty(); }
    /// Returns what is wrong with the picture, and where; empty if the picture is valid.
    const quor::String& error() const { return problem; }

    quor::String format(const quor::TaggedNumber& value) const override;

  private:
    enum class Kind { Number, Hexadecimal, Binary, Clock, Label };
    struct ClockParts {
        bool hours24 = false, hours12 = false, minutes = false, seconds = false;
        int decimals = 0;
        bool numericDate = false, namedDate = false;
    };

    /// These two return an error message if the character isn't allowed there, and null otherwise.
    const char* read(wchar_t character, bool isFirst);
    const char* readDigit(wchar_t digit);
    bool readClockLetter(wchar_t letter);

    std::string wholeText(const quor::TaggedNumber& value) const;
    std::string fractionText(double value) const;
    std::string clockText(uint64_t packed) const;
    const char* signOf(bool isNegative) const { return isNegative ? "-" : showsPlus ? "+" : ""; }

    Kind kind = Kind::Number;
    bool showsPlus = false, hasPoint = false, isRounded = false, mayBeLabel = false;
    int width = 0, decimals = 0;
    bool endsInHalves = false;
    double wholeStep = 1; ///< whole numbers are rounded to multiples of this
    ClockParts clock;
    const char* label = nullptr;
    quor::String problem;
};

} // namespace qtr
