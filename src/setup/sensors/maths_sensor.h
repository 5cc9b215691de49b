#pragma once

#include "maths/math_operator_list.h"
#include "setup/store/setup_item_adaptor.h"

// A maths sensor holds its script, and the formula that the display computes.

/// The script, also where an older program left it. One without a script has its formula printed.
quor::String getMathScript(const SetupItemAdaptor& sensor);
/// The same with the names of a channel's inputs in it.
quor::String getMathScriptWithInputNames(const SetupItemAdaptor& sensor, const SetupItemAdaptor& channel);
/// Stores the script and its formula. One that a display can't compute changes nothing and gives false.
bool setMathScript(SetupItemAdaptor sensor, const quor::String& script);

/// Each place where the formula takes an input has an input of its own, in their order.
qtr::MathOperatorList loadMathFormula(const SetupItemAdaptor& sensor);
