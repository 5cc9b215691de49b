#pragma once

#include <string>
#include <vector>

#include "maths/math_ast.h"

namespace qtr {

/// Returns a channel's name as it is written in scripts: between apostrophes.
quor::String quoteChannelName(const quor::String& name);
/// Returns the UTF-8 text for an input: its name or, without a name, "$1" and so on.
std::string scriptOfInput(size_t index, const quor::StringList& channelNames);
/// Returns the shortest text that gives the same number when it is read.
std::string scriptOfNumber(double number);

struct SetupScript {
    /// The first error of the script, or of its formula for a display.
    MathParseResult result;
    MathAst formula; ///< has no expression if the script has a syntax error
    std::vector<MathTokenRecord> names;
};

enum class ChannelNames { Refused, Allowed };

/// Reads a script for a display.
SetupScript parseSetupScript(const quor::String& script, ChannelNames channelNames = ChannelNames::Refused);

/// Returns a warning if a valid script has ignored text, divides by 0, or compares as in "2 < $1 < 5".
quor::String warningOfScript(const quor::String& script);

/// Returns the script with names instead of input variables. The first name replaces "$1" and "x". Inputs
/// without a name stay as they are.
quor::String nameScriptInputs(const quor::String& script, const quor::StringList& channelNames);

/// Returns the script with a channel renamed. The script may contain errors.
quor::String renameScriptChannel(const quor::String& script, const quor::String& oldName,
                                 const quor::String& newName);

} // namespace qtr
