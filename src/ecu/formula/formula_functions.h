#pragma once

#include <span>
#include <string_view>

#include "ecu/formula/formula_program.h"

namespace quorcom {

class FormulaA2LVM;

/// What formulas can call by a name.
struct FormulaFunction {
    using Arguments = std::span<const FormulaA2LValue>;

    std::string_view name;
    FormulaA2LValue (*apply)(const FormulaA2LVM& machine, Arguments arguments);
    size_t arity = 1;
    bool takesMore = false;
};

/// Null for an unknown name. Case matters.
const FormulaFunction* findFormulaFunction(std::string_view name);

} // namespace quorcom
