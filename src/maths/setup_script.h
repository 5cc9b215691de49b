#pragma once

#include <string>
#include <vector>

#include "maths/math_ast.h"

namespace qtr {

/// A channel's name as scripts have it: between apostrophes.
quor::String quoteChannelName(const quor::String& name);
/// An input in UTF-8: by its name where it has one, or else as "$1" and so on.
std::string scriptOfInput(size_t index, const quor::StringList& channelNames);
/// As short as a number can be written so that it reads back the same.
std::string scriptOfNumber(double number);

struct SetupScript {
    /// The first thing that is wrong with the script, or with it as a formula for a display.
    MathParseResult result;
    MathAst formula; ///< has no expression when the script can't be read to its end
    std::vector<MathTokenRecord> names;
};

enum class ChannelNames { Refused, Allowed };

/// Reads a script that a display is to compute.
SetupScript parseSetupScript(const quor::String& script, ChannelNames channelNames = ChannelNames::Refused);

/// Tells the script's author what the display leaves out of it, or that it divides by 0; empty for neither,
/// and for one with errors.
quor::String warningOfScript(const quor::String& script);

/// The script with names in place of its inputs, the first one for "$1" and "x". Those without a name stay,
/// and so does a script that can't be read.
quor::String nameScriptInputs(const quor::String& script, const quor::StringList& channelNames);

/// The script with another name wherever it names a channel, whatever is wrong in it.
quor::String renameScriptChannel(const quor::String& script, const quor::String& oldName,
                                 const quor::String& newName);

} // namespace qtr
