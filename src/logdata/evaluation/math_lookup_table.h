#pragma once

#include <span>
#include <vector>

namespace qtr {

struct MathLookupAxis {
    enum class Order { Ascending, Descending, Neither };

    std::vector<double> breakpoints;
    Order order = Order::Ascending; ///< with `Neither`, only the first breakpoint is used
};

/// The table that is attached to a function with `MathOperation::LookupTable`.
struct MathLookupTable {
    std::vector<MathLookupAxis> axes;
    std::vector<double> values; ///< the first axis varies fastest; missing values are 0

    /// Interpolates along each axis. Beyond the end of an axis, the value at that end is used. An axis
    /// without an input is at its first breakpoint.
    double lookup(std::span<const double> inputs) const;
};

} // namespace qtr
