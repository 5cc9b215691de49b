#pragma once

#include <cstdint>
#include <functional>
#include <span>

namespace quorcom {

class ICalibration;
class MetaObject;

constexpr size_t mostInterpolatedAxes = 5;

/// Returns the position of a value among the breakpoints. The first breakpoint has the position 0, and 1.5 is
/// in the middle between the second and the third. A value beyond all breakpoints gets the position of the
/// nearer end.
double axisPosition(uint32_t pointCount, const std::function<double(uint32_t)>& breakpoint, double value);

struct AxisPlace {
    double position;
    uint32_t pointCount;
};
/// Interpolates linearly between the cells around a position. Cells that don't affect the result aren't read.
/// Throws std::domain_error unless there are one to five axes.
double interpolateAt(std::span<const AxisPlace> places,
                     const std::function<double(std::span<const uint32_t>)>& cell);

enum class CellValues { Physical, Raw };
/// Interpolates in an object. The coordinates are physical values on its first axes. On all other axes, the
/// first point is used.
double interpolateAt(const MetaObject& object, std::span<const double> coordinates, CellValues values,
                     const ICalibration*);
/// Returns the present value of an object. If it has axes, it is interpolated at the values of their input
/// channels. On an axis without an input, the first point is used.
double currentValueOf(const MetaObject& object, CellValues values, const ICalibration*);

} // namespace quorcom
