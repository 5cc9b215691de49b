#pragma once

#include <memory>

#include "maths/math_function_model.h"

namespace qtr {

/// All functions of scripts that run over logs, in the order in which users meet them.
const MathFunctionModel& builtInFunctions();

/// Those that a display knows or can do without, for the scripts of setups.
std::shared_ptr<const MathFunctionModel> deviceFunctions();

} // namespace qtr
