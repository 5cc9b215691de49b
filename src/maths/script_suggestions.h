#pragma once

#include <optional>
#include <string_view>

#include "framework/base/string_list.h"
#include "maths/math_info.h"

namespace qtr {

/// What can be suggested while a script is written.
enum class ScriptWord { None, ChannelName, Units, Identifier };

struct ScriptSuggestions {
    ScriptWord kind = ScriptWord::None;
    int start = 0; ///< of the word that they replace, in bytes
    quor::StringList texts;
};

/// What may stand at the end of a script that is being written: behind a value whose quantity is known, only
/// its units. Without information, there are no texts.
ScriptSuggestions suggestionsAtEnd(std::string_view script, const MathInfo* info);

/// A function whose arguments are being written.
struct OpenCall {
    quor::String name;
    int start; ///< of the name, in bytes
};

/// Nothing when the script ends in a unit, or in parentheses that belong to no function.
std::optional<OpenCall> openCallAtEnd(std::string_view script);

} // namespace qtr
