#pragma once

#include <vector>

#include "framework/base/string_list.h"
#include "maths/display_operators.h"

namespace qtr {

/// One step of what a display computes, in the order of a written formula.
struct MathOperatorEntry {
    DisplayOperator code;
    double constant = 0; ///< of a `Number`

    static MathOperatorEntry input(unsigned index) { return {DisplayOperator(-int(index))}; }
    bool isInput() const { return int(code) <= 0; }
    unsigned inputIndex() const { return unsigned(-int(code)); }

    bool operator==(const MathOperatorEntry&) const = default;
};

/// A formula as setups and old logs hold it: with numbered inputs instead of names.
struct MathOperatorList {
    std::vector<MathOperatorEntry> entries;
    quor::StringList channelNames = {}; ///< of the inputs, as far as they are known
    quor::String name = {};             ///< of the channel
    bool autoRange = true;              ///< the range follows the data
    double low = 0;                     ///< as it is stored, so it may lie above `high`
    double high = 65535;

    /// The list in its own notation, entry by entry, whatever they are. Its operators all bind alike, so as a
    /// script the text may mean something else.
    quor::String scriptText() const;
    /// A script that computes the same. Throws MathVMException when the entries are no formula.
    quor::String scriptTextFromTree() const;
};

} // namespace qtr
