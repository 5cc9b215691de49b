#pragma once

#include "maths/math_operator_list.h"
#include "setup/store/setup_item_adaptor.h"

// A maths sensor stores a script, and the formula that is compiled from the script for the display.

/// Returns the script. If there is none, converts the formula to a script.
quor::String getMathScript(const SetupItemAdaptor& sensor);
/// Returns the script with the names of the channel's inputs.
quor::String getMathScriptWithInputNames(const SetupItemAdaptor& sensor, const SetupItemAdaptor& channel);
/// Stores a script and its formula, or returns false if a display can't compute it.
bool setMathScript(SetupItemAdaptor sensor, const quor::String& script);

/// Replaces the old name of a channel by the new one in all scripts of a setup.
void renameChannelInScripts(const SetupItemAdaptor& infoItem, const quor::String& oldName,
                            const quor::String& newName);

/// Returns the formula and its range. Each use counts as a new input.
qtr::MathOperatorList loadMathFormula(const SetupItemAdaptor& sensor);
/// Returns the formula of a channel's sensor, with the names of the channel and of its inputs.
qtr::MathOperatorList loadMathChannel(const SetupItemAdaptor& channel);
