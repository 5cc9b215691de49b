#pragma once

#include "maths/math_ast.h"

namespace qtr {

/// Converts a display's formula to a MathAst. The operators have no precedence, and are evaluated from left
/// to right. Entries after a complete formula are ignored. If the first entry can't begin a formula, returns
/// an empty one. Throws MathVMException if the formula is incomplete or too long.
MathAst parseOperatorList(const MathOperatorList& list);

} // namespace qtr
