/*
 * Draws a conversion as a line that is sampled from sampleStart to sampleEnd in steps of
 * sampleStep. The data set has two columns, the input and then the output, whose functions turn a
 * sample into a place on their axis. showScaling() samples over raw inputs, showTable() over
 * positions among the table's points, which FunctionTableCurve turns into inputs and outputs.
 */
#include "features/channels/editor/conversion_chart.h"

#include <algorithm>
#include <cmath>

namespace {

void setAxisRange(qwx::ChartAxis& axis, double first, double second) {
    // A falling conversion gives its higher output first: 5 and -3 become the range -3 to 5.
    axis.fixedRange = {std::min(first, second), std::max(first, second)};
}

/// Returns the range of outputs to draw. A reciprocal has no limit near 0, so its range is cut off there.
std::pair<double, double> outputRange(const ChannelScaling& scaling, EditorRange inputs) {
    const double first = scaling.rawToValue(inputs.low);
    const double last = scaling.rawToValue(inputs.high);
    if (!scaling.isReciprocal) return {first, last};
    if (inputs.low <= 0) return {scaling.rawToValue(1), scaling.rawToValue(-1)};
    // The offset belongs to the range even if both outputs lie on one side of it: offset 0 with
    // outputs 10 and 2 gives 0 to 10.
    return std::minmax({scaling.offset, first, last});
}

} // namespace

// ---- The curve of a table

FunctionTableCurve::FunctionTableCurve(FunctionTable shown) : table(std::move(shown)) {
    if (table.points.empty()) return;
    low = rawAt(0);
    high = rawAt(table.points.size() - 1);
    // Points from 0 to 50 get a margin of 5 on either side. With one point, or with equal inputs,
    // the margin stays 1, so positionOf() never divides by zero.
    if (high > low) margin = (high - low) / 10;
}

double FunctionTableCurve::inputAt(double position) const {
    const double last = std::max(0.0, double(table.points.size()) - 1);
    if (position < 0) return low + margin * position;
    // Written as a negation so that NaN ends here too and isn't cast to an index. Below this line,
    // index + 1 is a valid point.
    if (!(position < last)) return high + margin * (position - last);
    const auto index = size_t(position);
    return std::lerp(rawAt(index), rawAt(index + 1), position - double(index));
}

double FunctionTableCurve::positionOf(double input) const {
    const double last = std::max(0.0, double(table.points.size()) - 1);
    if (input < low) return (input - low) / margin;
    if (input > high) return last + (input - high) / margin;
    for (size_t index = 0; index + 1 < table.points.size(); ++index) {
        // With inputs 0, 10 and 30, an input of 20 gives position 1.5. An input of 10 has share 1
        // in the first segment, which is refused, and share 0 in the second, so it gives exactly
        // 1. Two points with equal inputs divide by zero, and the infinite or NaN share fails the
        // test.
        const double share = (input - rawAt(index)) / (rawAt(index + 1) - rawAt(index));
        if (share >= 0 && share < 1) return double(index) + share;
    }
    return last;
}

double FunctionTableCurve::outputAt(double position) const {
    if (table.points.empty() || std::isnan(position)) return 0;
    const double last = double(table.points.size() - 1);
    // Positions in the margins, and the last point itself, have no following point to interpolate
    // with, so the table's lookup decides.
    if (table.interpolate && !(position >= 0 && position < last))
        return table.lookup(inputAt(position)).toDouble();
    if (table.interpolate) { // avoids a search, which takes seconds for thousands of points
        const auto index = size_t(position);
        return std::lerp(table.points[index].real.toDouble(), table.points[index + 1].real.toDouble(),
                         position - double(index));
    }
    // Without interpolation the output jumps halfway between points: 1.4 takes point 1 and 1.5
    // takes point 2. Clamping extends the end points into the margins.
    const double nearest = std::clamp(std::floor(position + 0.5), 0.0, last);
    return table.points[size_t(nearest)].real.toDouble();
}

// ---- The chart

ConversionChart::ConversionChart(wxWindow* parent) : Chart2DView(parent) {
    for (const bool isInput : {true, false}) {
        const auto axis = std::make_shared<qwx::ChartAxis>();
        axis->isHorizontal = isInput;
        axis->turnsTitle = !isInput;
        axis->usesFixedRange = true;
        axis->fixedRange = {0, 5};
        data->columns.push_back({std::identity(), std::identity(), axis});
    }
    line->dataSet = data;
    addLayer(line);
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        fitStepToWidth();
    });
}

void ConversionChart::setTitles(const quor::String& input, const quor::String& output) {
    data->columns[0].axis->title = input;
    data->columns[1].axis->title = output;
}

void ConversionChart::showScaling(const ChannelScaling& scaling, EditorRange inputs) {
    qwx::ChartDataSet::Column& output = data->columns[1];
    // Captures a copy, because the chart calls the function after the caller's scaling may have
    // gone.
    output.function = [scaling](double raw) { return scaling.rawToValue(raw); };
    output.inverse = [scaling](double value) { return scaling.valueToRaw(value); };
    const auto [lowest, highest] = outputRange(scaling, inputs);
    setAxisRange(*output.axis, lowest, highest);
    setAxisRange(*data->columns[0].axis, inputs.low, inputs.high);
    data->sampleStart = inputs.low;
    data->sampleEnd = inputs.high;
    // Other scalings are sampled at whole raw values at the finest. For a reciprocal, the width
    // alone sets the step.
    leastStep = scaling.isReciprocal ? 0 : 1;
    fitStepToWidth();
    refresh();
}

void ConversionChart::fitStepToWidth() {
    if (!leastStep) return;
    // Inputs from 0 to 1000 on 500 pixels give a step of 2. From 0 to 100 it would be 0.2, which
    // is raised to 1 unless the scaling is a reciprocal.
    const double perPixel = (data->sampleEnd - data->sampleStart) / std::max(1, GetClientSize().x);
    const double step = std::max(*leastStep, perPixel);
    // An empty range can lead to step 0, with which sampling would not advance.
    data->sampleStep = step > 0 ? step : 1;
}

void ConversionChart::showTable(const FunctionTable& table) {
    // The functions below share this one copy and keep it alive.
    const auto curve = std::make_shared<const FunctionTableCurve>(table);
    qwx::ChartDataSet::Column& input = data->columns[0];
    qwx::ChartDataSet::Column& output = data->columns[1];
    input.function = [curve](double position) { return curve->inputAt(position); };
    input.inverse = [curve](double value) { return curve->positionOf(value); };
    output.function = [curve](double position) { return curve->outputAt(position); };
    // Several positions may have the same output, so no single way leads back.
    output.inverse = nullptr;
    // Goes one position beyond the points at both ends, which draws the margins: three points are
    // sampled from -1 to 3. Half steps meet each point and each middle between two.
    data->sampleStart = -1;
    data->sampleEnd = std::max(1.0, double(table.points.size()));
    data->sampleStep = 0.5;
    line->hasStraightLines = table.interpolate;
    setAxisRange(*input.axis, curve->inputAt(data->sampleStart), curve->inputAt(data->sampleEnd));
    setAxisRange(*output.axis, table.realMinimum.toDouble(), table.realMaximum.toDouble());
    refresh();
}
