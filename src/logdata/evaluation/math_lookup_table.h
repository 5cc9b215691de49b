#pragma once

#include <span>
#include <vector>

namespace qtr {

struct MathLookupAxis {
    enum class Order { Ascending, Descending, Neither };

    std::vector<double> breakpoints;
    Order order = Order::Ascending; ///< without one, only its first breakpoint counts
};

/// What a function with `MathOperation::LookupTable` has attached.
struct MathLookupTable {
    std::vector<MathLookupAxis> axes;
    std::vector<double> values; ///< the first axis varies fastest; those that are missing are 0

    /// Interpolates along each axis, and holds at their ends. Axes without an input stand at their start.
    double lookup(std::span<const double> inputs) const;
};

} // namespace qtr
