#pragma once

#include "maths/math_ast.h"

namespace qtr {

/// Converts a display's formula to a MathAst. The operators are evaluated from left to right, without
/// precedence. Entries after a complete formula are ignored. Throws MathVMException if the formula is
/// incomplete or too long.
MathAst parseOperatorList(const MathOperatorList& list);

} // namespace qtr
