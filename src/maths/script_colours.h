#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace qtr {

/// What a piece of a script is, by the number of the editor's style for it.
enum class ScriptStyle : char {
    Other, ///< blanks, parentheses and commas
    ChannelName,
    Units,
    Number,
    UnknownName,
    Operator,
    Comment,
    Function,
    Constant,
    VariableSign, ///< the "$" before a variable
    Variable,
    InputNumber,
};

struct ScriptPiece {
    ScriptStyle style;
    std::string_view text;
    /// A channel's name or a unit that goes on behind the text.
    bool isOpen = false;
};

/// Takes a script apart as far as its colours need it: wherever it is wrong, and from the beginning of any
/// line. What came before the text matters only when it was an open name or unit. All words that aren't
/// marked as variables are unknown names.
std::vector<ScriptPiece> splitIntoPieces(std::string_view script, ScriptStyle before = ScriptStyle::Other);

/// The words that have colours of their own.
struct ScriptWords {
    std::set<std::string, std::less<>> functions;
    std::set<std::string, std::less<>> constants;
};

/// The style of each byte.
std::string scriptStyles(std::string_view script, ScriptStyle before, const ScriptWords& words);

} // namespace qtr
