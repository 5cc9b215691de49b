#pragma once

#include "maths/math_ast.h"

namespace qtr {

/// Converts a display's formula to a MathAst. The operators have no precedence, and are evaluated from left
/// to right. Throws MathVMException if the entries aren't a valid formula, or if it is too long. Without
/// entries, the formula is empty.
MathAst parseOperatorList(const MathOperatorList& list);

} // namespace qtr
