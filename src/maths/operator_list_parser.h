#pragma once

#include "maths/math_ast.h"

namespace qtr {

/// Reads a display's formula back. All its operators bind alike and group from the left. Throws
/// MathVMException where the entries make no formula, or too long a one; none at all give an empty one.
MathAst parseOperatorList(const MathOperatorList& list);

} // namespace qtr
