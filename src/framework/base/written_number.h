#pragma once

#include <optional>

#include "framework/base/string.h"

namespace quor {

/// A number as people write it: "1,250.5", "0,125", "12 000", "150 kPa". Between thousands may stand spaces,
/// apostrophes, points or commas, and a single point is always that of a fraction.
struct WrittenNumber {
    String digits; ///< for `parseNumber`, with a point before the fraction
    /// One comma before three digits, as in "12,000", which may stand behind thousands or before a fraction.
    bool isDoubtful = false;
    String rest; ///< what stands behind the number, such as a unit

    /// Nothing for a text that doesn't begin with a number. The caller decides what a doubtful comma means.
    static std::optional<WrittenNumber> read(const String& text, bool isDoubtfulCommaDecimal = false);
};

/// Whether the user's numbers have them, so that a doubtful comma is one. Elsewhere it could mean either:
/// many people write them on an English desktop, too. The program's own locale is another one.
bool hasDecimalCommas();

} // namespace quor
