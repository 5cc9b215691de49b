/*
 * Interpolates in a table with any number of axes by recursion from the last axis to the first.
 * Each level finds its place on one axis, folds it into the offset, and blends the results of at
 * most two neighbouring places.
 */
#include "logdata/evaluation/math_lookup_table.h"

#include <algorithm>
#include <cmath>

namespace qtr {

namespace {

struct AxisPosition {
    size_t index = 0;
    double fraction = 0; ///< the position between this breakpoint and the next, from 0 to 1
};

AxisPosition positionOnAxis(const MathLookupAxis& axis, double input) {
    const std::vector<double>& points = axis.breakpoints;
    if (points.size() < 2 || axis.order == MathLookupAxis::Order::Neither) return {};
    // The NaN is passed on as the fraction, so that it reaches the result instead of picking a
    // breakpoint.
    if (std::isnan(input)) return {0, input};
    const bool ascends = axis.order == MathLookupAxis::Order::Ascending;
    // Finds the first breakpoint beyond the input. For 0, 10, 20 and input 15 that is 20, which
    // gives index 1 and fraction 0.5. Equal breakpoints are passed together, so the division below
    // has no zero divisor.
    const auto next = std::ranges::partition_point(
        points, [&](double point) { return ascends ? point <= input : point >= input; });
    if (next == points.begin()) return {};
    const auto index = size_t(next - points.begin()) - 1;
    if (next == points.end()) return {index};
    return {index, (input - points[index]) / (*next - points[index])};
}

/// Interpolates along the first `axisCount` axes. `offset` holds the places on the other axes.
double interpolateTable(const MathLookupTable& table, std::span<const double> inputs, size_t axisCount,
                        size_t offset) {
    if (axisCount == 0) return offset < table.values.size() ? table.values[offset] : 0;
    const size_t last = axisCount - 1;
    const MathLookupAxis& axis = table.axes[last];
    const auto [index, fraction] = last < inputs.size() ? positionOnAxis(axis, inputs[last]) : AxisPosition();
    // With axes of 3 and 2 breakpoints, index 1 on both gives 0 * 2 + 1 = 1, then 1 * 3 + 1 = 4.
    const size_t place = offset * axis.breakpoints.size() + index;
    const double lower = interpolateTable(table, inputs, last, place);
    // At the end of an axis the fraction is 0, and `place + 1` would belong to the next row.
    return fraction == 0 ? lower
                         : (interpolateTable(table, inputs, last, place + 1) - lower) * fraction + lower;
}

} // namespace

double MathLookupTable::lookup(std::span<const double> inputs) const {
    return interpolateTable(*this, inputs, axes.size(), 0);
}

} // namespace qtr
