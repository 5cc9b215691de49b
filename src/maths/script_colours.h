#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace qtr {

/// The kinds of pieces in a script. Their numbers are those of the editor's styles.
enum class ScriptStyle : char {
    Other, ///< everything else, such as blanks, parentheses and commas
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
    /// Whether the piece is a channel's name or a unit whose closing sign is missing.
    bool isOpen = false;
};

/// Splits a script, or some of its lines, into pieces for colouring. `before` is the style of the preceding
/// text. Names of functions and constants are returned as `UnknownName`.
std::vector<ScriptPiece> splitIntoPieces(std::string_view script, ScriptStyle before = ScriptStyle::Other);

/// The words that have colours of their own.
struct ScriptWords {
    std::set<std::string, std::less<>> functions;
    std::set<std::string, std::less<>> constants;
};

/// Returns the style of each byte.
std::string scriptStyles(std::string_view script, ScriptStyle before, const ScriptWords& words);

} // namespace qtr
