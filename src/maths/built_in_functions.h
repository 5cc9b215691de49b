#pragma once

#include <memory>

#include "maths/math_function_model.h"

namespace qtr {

/// Returns all functions for scripts that run over logs.
const MathFunctionModel& builtInFunctions();

/// Returns the functions for scripts in setups. Displays have them, or compute them by arithmetic.
std::shared_ptr<const MathFunctionModel> deviceFunctions();

} // namespace qtr
