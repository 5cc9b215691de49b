#pragma once

#include <vector>

#include "maths/math_ast.h"

namespace qtr {

/// A channel's name as scripts have it: between apostrophes.
quor::String quoteChannelName(const quor::String& name);

struct SetupScript {
    /// The first thing that is wrong with the script, or with it as a formula for a display.
    MathParseResult result;
    MathAst formula;
    std::vector<MathTokenRecord> names;
};

enum class ChannelNames { Refused, Allowed };

/// Reads a script that a display is to compute.
SetupScript parseSetupScript(const quor::String& script, ChannelNames channelNames = ChannelNames::Refused);

/// The script with names in place of its inputs, the first one for "$1" and "x". Those without a name stay,
/// and so does a script that can't be read.
quor::String nameScriptInputs(const quor::String& script, const quor::StringList& channelNames);

} // namespace qtr
