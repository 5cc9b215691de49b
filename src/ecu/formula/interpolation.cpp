/*
 * Finds values between the cells of an object by linear interpolation on up to five axes.
 * currentValueOf() reads the present input of each axis and hands these values on as coordinates.
 * axisPosition() turns each coordinate into a fractional position among the breakpoints, and the
 * cells around that position are summed by weight. Coordinates and breakpoints are physical values
 * even if raw cells are asked for.
 */
#include "ecu/formula/interpolation.h"

#include <array>
#include <stdexcept>
#include <vector>

#include "ecu/model/meta_object.h"

namespace quorcom {

namespace {

double cellValue(const MetaObject& object, const Dimensions& position, CellValues values,
                 const ICalibration* calibration) {
    return (values == CellValues::Raw ? object.readRaw(position, calibration)
                                      : object.readPhysical(position, calibration))
        .value.toDouble();
}

AxisPlace placeOnAxis(const MetaObject* axis, double value, const ICalibration* calibration) {
    // A missing axis acts as one with a single point, so its coordinate has no effect.
    if (!axis) return {0, 1};
    const uint32_t count = axis->elementCount(calibration);
    const auto breakpoint = [&](uint32_t index) {
        return cellValue(*axis, {index}, CellValues::Physical, calibration);
    };
    return {axisPosition(count, breakpoint, value), count};
}

} // namespace

double axisPosition(uint32_t pointCount, const std::function<double(uint32_t)>& breakpoint, double value) {
    if (pointCount < 2) return 0;
    const double first = breakpoint(0);
    double before = first;
    int64_t ascents = 0;
    for (uint32_t index = 1; index < pointCount; ++index) {
        const double point = breakpoint(index);
        if (value == before) return index - 1;
        if (value == point) return index;
        // With the breakpoints 10, 20 and 40, the value 25 is a quarter of the way from the second
        // to the third and gives 1.25. Descending breakpoints work the same way.
        if ((before < value && value < point) || (point < value && value < before)) {
            // The fraction is NaN between infinite points.
            const double fraction = (value - before) / (point - before);
            return index - 1 + (fraction > 0 ? fraction : 0);
        }
        // Steps up count 1, steps down -1 and equal points 0. The sum tells the direction of the
        // axis.
        ascents += (point > before) - (point < before);
        before = point;
    }
    // For 10, 20, 40 the value 5 gives 0 and 50 gives 2. For 40, 20, 10 it is the other way round.
    // NaN ends at the last point.
    return (ascents < 0 ? value > first : value < first) ? 0 : pointCount - 1;
}

double interpolateAt(std::span<const AxisPlace> places,
                     const std::function<double(std::span<const uint32_t>)>& cell) {
    if (places.empty()) throw std::domain_error("Too few arguments for interp");
    if (places.size() > mostInterpolatedAxes) throw std::domain_error("Too many arguments for interp");
    double sum = 0;
    // Each bit of the corner selects the lower or the upper cell on one axis, so two axes have
    // four corners.
    for (unsigned corner = 0; corner < 1U << places.size(); ++corner) {
        std::array<uint32_t, mostInterpolatedAxes> indexes{};
        double weight = 1;
        for (size_t axis = 0; axis < places.size(); ++axis) {
            const bool isBeyond = (corner >> axis & 1) != 0;
            const auto base = uint32_t(places[axis].position);
            const double fraction = places[axis].position - base;
            indexes[axis] = base + isBeyond;
            // At position 1.25, index 1 weighs 0.75 and index 2 weighs 0.25. An index behind the
            // last point weighs nothing and is never read.
            weight *= indexes[axis] >= places[axis].pointCount ? 0 : isBeyond ? fraction : 1 - fraction;
        }
        // Besides saving a read, this keeps an infinite or NaN cell without weight from turning
        // the sum into NaN.
        if (weight != 0) sum += weight * cell(std::span(indexes).first(places.size()));
    }
    return sum;
}

double interpolateAt(const MetaObject& object, std::span<const double> coordinates, CellValues values,
                     const ICalibration* calibration) {
    const uint32_t dimensionCount = object.dimensionCount(calibration);
    std::vector<AxisPlace> places;
    for (uint32_t index = 0; index < coordinates.size(); ++index)
        places.push_back(placeOnAxis(index < dimensionCount ? object.dimension(index, calibration) : nullptr,
                                     coordinates[index], calibration));
    return interpolateAt(places, [&](std::span<const uint32_t> indexes) {
        Dimensions position;
        for (uint32_t index = 0; index < dimensionCount; ++index)
            position.append(index < indexes.size() ? indexes[index] : 0);
        return cellValue(object, position, values, calibration);
    });
}

double currentValueOf(const MetaObject& object, CellValues values, const ICalibration* calibration) {
    std::vector<double> coordinates;
    for (uint32_t index = 0; index < object.dimensionCount(calibration); ++index) {
        const MetaObject* input = object.dimensionInput(index, calibration);
        // Without an input, the axis supplies its own first breakpoint, which leads to position 0.
        if (!input) input = object.dimension(index, calibration);
        coordinates.push_back(input ? cellValue(*input, defaultPosition, CellValues::Physical, calibration)
                                    : 0);
    }
    // An object without axes is read directly, as interpolateAt() throws if there are no
    // coordinates.
    return coordinates.empty() ? cellValue(object, defaultPosition, values, calibration)
                               : interpolateAt(object, coordinates, values, calibration);
}

} // namespace quorcom
