#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <vector>

#include "ecu/formula/formula_symbol.h"

namespace quorcom {

class EcuObject;
struct FormulaFunction;

/// A value in a formula. Its kind determines which member is valid. `Undefined` has none, and counts as 0.
struct FormulaA2LValue {
    FormulaSymbol kind = FormulaSymbol::Undefined;
    union {
        double number = 0;
        size_t input;
        const EcuObject* object;
    };
    /// Copies of a value share the text.
    std::shared_ptr<std::string> text{};

    static FormulaA2LValue of(double number) { return {.kind = FormulaSymbol::Number, .number = number}; }
    static FormulaA2LValue of(const EcuObject* object) {
        return {.kind = FormulaSymbol::ObjectReference, .object = object};
    }
    static FormulaA2LValue of(std::string text) {
        return {.kind = FormulaSymbol::StringLiteral, .text = std::make_shared<std::string>(std::move(text))};
    }
};

struct FormulaA2LInstruction {
    FormulaSymbol code;
    FormulaA2LValue pushed{};
    size_t operand = 0; ///< the target of a jump, or the number of arguments of a call
    const FormulaFunction* function = nullptr;
};

/// A compiled formula.
struct FormulaProgram {
    std::vector<FormulaA2LInstruction> instructions;
    /// The inputs that are objects, and the objects in the formula. There are no duplicates.
    std::vector<const EcuObject*> referencedObjects;

    void refer(const EcuObject* object);
};

} // namespace quorcom
