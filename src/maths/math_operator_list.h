#pragma once

#include <vector>

#include "framework/base/string_list.h"
#include "maths/display_operators.h"

namespace qtr {

/// An entry in a display's formula. The entries have the order in which a formula is written.
struct MathOperatorEntry {
    DisplayOperator code;
    double constant = 0; ///< for `Number`

    static MathOperatorEntry input(unsigned index) { return {DisplayOperator(-int(index))}; }
    bool isInput() const { return int(code) <= 0; }
    unsigned inputIndex() const { return unsigned(-int(code)); }

    bool operator==(const MathOperatorEntry&) const = default;
};

/// A formula in the form in which setups and old logs store it.
struct MathOperatorList {
    std::vector<MathOperatorEntry> entries;
    quor::StringList channelNames = {}; ///< the names of the inputs, if they are known
    quor::String name = {};             ///< the name of the channel
    bool autoRange = true;              ///< whether the range follows the data
    double low = 0;                     ///< the stored number, which can be above `high`
    double high = 65535;

    /// Returns the text of all entries, even if they aren't a valid formula. A script with this text can
    /// compute something else, as displays have no precedence.
    quor::String scriptText() const;
    /// Returns a script that computes the same. Throws like `parseOperatorList`.
    quor::String scriptTextFromTree() const;
};

} // namespace qtr
