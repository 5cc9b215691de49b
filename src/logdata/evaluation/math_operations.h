#pragma once

#include <span>

#include "logdata/evaluation/math_instruction.h"
#include "maths/math_operation.h"

namespace qtr {

/// Returns the handler that computes a function. Throws MathVMException if there is none.
MathHandler handlerOf(const MathFunction& function);

struct MathOperationRow {
    MathOperation operation;
    MathHandler handler;
};

// The handlers by families. Each family has a source file of its own.

std::span<const MathOperationRow> numericOperations();
std::span<const MathOperationRow> bitOperations();
std::span<const MathOperationRow> timeOperations();
std::span<const MathOperationRow> historyOperations();
std::span<const MathOperationRow> declickOperations();
std::span<const MathOperationRow> filterOperations();
std::span<const MathOperationRow> geometryOperations();

/// The largest window, in samples, that scripts may pass to functions that remove clicks or filter.
constexpr int64_t widestCallWindow = 1 << 20;
/// Throws MathVMException if `width` is more than `widestCallWindow`.
void requireCallWindow(const MathCall& call, int64_t width, size_t lane);

} // namespace qtr
