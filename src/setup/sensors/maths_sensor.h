#pragma once

#include "maths/math_operator_list.h"
#include "setup/store/setup_item_adaptor.h"

// A maths sensor stores a script, and the formula that the display computes. The formula is compiled from the
// script.

/// Returns the script, even if an older program stored it in another place. If there is none, converts the
/// formula to a script.
quor::String getMathScript(const SetupItemAdaptor& sensor);
/// Returns the script with the names of the channel's inputs. The channel's references are in the order in
/// which the formula uses the inputs: for "$2 - $1", the first reference belongs to "$2".
quor::String getMathScriptWithInputNames(const SetupItemAdaptor& sensor, const SetupItemAdaptor& channel);
/// Stores a script and its formula. False if a display can't compute it; then nothing changes.
bool setMathScript(SetupItemAdaptor sensor, const quor::String& script);

/// Replaces the old name of a channel by the new one in all scripts of a setup.
void renameChannelInScripts(const SetupItemAdaptor& infoItem, const quor::String& oldName,
                            const quor::String& newName);

/// Returns the formula and its range. Inputs are numbered in the order in which the formula reads them. An
/// input that is read twice has two numbers.
qtr::MathOperatorList loadMathFormula(const SetupItemAdaptor& sensor);
/// Returns the formula of a channel's sensor, with the names of the channel and of its inputs.
qtr::MathOperatorList loadMathChannel(const SetupItemAdaptor& channel);
