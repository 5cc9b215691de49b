/*
 * Finds a function's handler by searching the tables of all families in turn, and limits the
 * window that a call may ask for.
 */
#include "logdata/evaluation/math_operations.h"

#include "logdata/evaluation/math_call.h"
#include "maths/math_errors.h"

namespace qtr {

MathHandler handlerOf(const MathFunction& function) {
    // The first matching row wins, so an operation listed in two families gets the handler of the
    // earlier one.
    for (const auto family : {numericOperations, bitOperations, timeOperations, historyOperations,
                              declickOperations, filterOperations, geometryOperations})
        for (const MathOperationRow& row : family())
            if (row.operation == function.operation) return row.handler;
    throw MathVMException("Unresolved function call");
}

void requireCallWindow(const MathCall& call, int64_t width, size_t lane) {
    // A width of exactly 1048576 still passes, as do 0 and negative widths. The lane only serves
    // to name the sample in the message.
    if (width <= widestCallWindow) return;
    throw MathVMException(quor::translate("Maximum window size of %0 exceeded in %2() at sample %1")
                              .arg(widestCallWindow)
                              .arg(call.sampleOf(lane))
                              .arg(call.function().name));
}

} // namespace qtr
