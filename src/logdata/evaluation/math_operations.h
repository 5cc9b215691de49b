#pragma once

#include <span>

#include "logdata/evaluation/math_instruction.h"
#include "maths/math_operation.h"

namespace qtr {

/// What computes a function. Throws MathVMException when nothing does.
MathHandler handlerOf(const MathFunction& function);

struct MathOperationRow {
    MathOperation operation;
    MathHandler handler;
};

// The families, each in a source of its own.

std::span<const MathOperationRow> numericOperations();
std::span<const MathOperationRow> bitOperations();
std::span<const MathOperationRow> timeOperations();
std::span<const MathOperationRow> historyOperations();
std::span<const MathOperationRow> declickOperations();
std::span<const MathOperationRow> filterOperations();
std::span<const MathOperationRow> geometryOperations();

/// The most samples that a function may look at on either side.
constexpr int64_t widestCallWindow = 1 << 20;
/// Throws MathVMException for more.
void requireCallWindow(const MathCall& call, int64_t width, size_t lane);

} // namespace qtr
