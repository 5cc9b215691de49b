#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <vector>

#include "ecu/formula/formula_symbol.h"

namespace quorcom {

class EcuObject;
struct FormulaFunction;

/// What a formula computes with. Its kind tells which member counts; `Undefined` has none, and is 0.
struct FormulaA2LValue {
    FormulaSymbol kind = FormulaSymbol::Undefined;
    union {
        double number = 0;
        size_t input;
        const EcuObject* object;
    };
    /// A text lives as long as a value has it.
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
    size_t operand = 0; ///< where a jump leads, or how many arguments a call has
    const FormulaFunction* function = nullptr;
};

/// A compiled formula.
struct FormulaProgram {
    std::vector<FormulaA2LInstruction> instructions;
    /// Each once, in the order of their first use.
    std::vector<const EcuObject*> referencedObjects;

    void refer(const EcuObject* object);
};

} // namespace quorcom
