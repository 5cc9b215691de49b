#pragma once

#include <optional>
#include <string_view>

#include "framework/base/string_list.h"
#include "maths/math_info.h"

namespace qtr {

/// The kinds of words that can be suggested while a script is written.
enum class ScriptWord { None, ChannelName, Units, Identifier };

struct ScriptSuggestions {
    ScriptWord kind = ScriptWord::None;
    int start = 0; ///< the offset of the word that the texts replace, in bytes
    quor::StringList texts;
};

/// Returns what can be written at the end of a script. Units are only suggested if they fit their value.
ScriptSuggestions suggestionsAtEnd(std::string_view script, const MathInfo* info);

/// A function whose arguments are being written.
struct OpenCall {
    quor::String name;
    int start; ///< the offset of the name, in bytes
};

/// Returns the call whose arguments are written at the end of a script.
std::optional<OpenCall> openCallAtEnd(std::string_view script);

} // namespace qtr
