#pragma once

#include <cstdint>
#include <functional>
#include <span>

namespace quorcom {

class ICalibration;
class MetaObject;

constexpr size_t mostInterpolatedAxes = 5;

/// Where a value lies among breakpoints, counted in points from the first. The first two that have it between
/// them decide. Beyond all it takes the nearer end; NaN takes the last point.
double axisPosition(uint32_t pointCount, const std::function<double(uint32_t)>& breakpoint, double value);

struct AxisPlace {
    double position;
    uint32_t pointCount;
};
/// The value between the cells around a place, linear along each axis. Cells without weight aren't read.
/// Throws std::domain_error for no axis, and for more than five.
double interpolateAt(std::span<const AxisPlace> places,
                     const std::function<double(std::span<const uint32_t>)>& cell);

enum class CellValues { Physical, Raw };
/// The same in an object, at physical values of its first axes. On its other axes it takes the first point.
double interpolateAt(const MetaObject& object, std::span<const double> coordinates, CellValues values,
                     const ICalibration*);
/// An object's value. One with axes is interpolated at the values of their input channels; an axis without
/// one counts with its first point.
double currentValueOf(const MetaObject& object, CellValues values, const ICalibration*);

} // namespace quorcom
