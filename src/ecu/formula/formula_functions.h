#pragma once

#include <span>
#include <string_view>

#include "ecu/formula/formula_program.h"

namespace quorcom {

class FormulaA2LVM;

/// A function that formulas can call by its name.
struct FormulaFunction {
    using Arguments = std::span<const FormulaA2LValue>;

    std::string_view name;
    FormulaA2LValue (*apply)(const FormulaA2LVM& machine, Arguments arguments);
    size_t arity = 1;
    bool takesMore = false;
};

/// Returns null for an unknown name. Case matters.
const FormulaFunction* findFormulaFunction(std::string_view name);

} // namespace quorcom
