#pragma once

#include "maths/math_operator_list.h"
#include "setup/store/setup_item_adaptor.h"

// A maths sensor holds its script, and the formula that the display computes.

/// The script, also where an older program left it. One without a script has its formula printed.
quor::String getMathScript(const SetupItemAdaptor& sensor);
/// The same with the names of a channel's inputs in it. The channel's references are numbered as the formula
/// comes to its inputs, not as the script calls them: in "$2 - $1" the first one is "$2".
quor::String getMathScriptWithInputNames(const SetupItemAdaptor& sensor, const SetupItemAdaptor& channel);
/// Stores the script and its formula. One that a display can't compute changes nothing and gives false.
bool setMathScript(SetupItemAdaptor sensor, const quor::String& script);

/// Lets all scripts of a setup call a channel by its new name.
void renameChannelInScripts(const SetupItemAdaptor& infoItem, const quor::String& oldName,
                            const quor::String& newName);

/// The formula and its range. Each place where it takes an input has an input of its own, in their order.
qtr::MathOperatorList loadMathFormula(const SetupItemAdaptor& sensor);
/// The formula of a channel's sensor, with the names of the channel and of its inputs.
qtr::MathOperatorList loadMathChannel(const SetupItemAdaptor& channel);
