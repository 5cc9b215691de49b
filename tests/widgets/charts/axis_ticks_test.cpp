/*
 * Checks where axis ticks stand and how their labels read, without opening a window. The generator
 * gets a made-up text measure instead of a real font, so the results are the same on every
 * machine. The describe() function turns the ticks into one line of text, which lets a whole axis
 * be compared at once.
 */
#include "widgets/charts/axis_ticks.h"

#include <cmath>
#include <limits>

#include <gtest/gtest.h>

using qwx::AxisLabelStyle;
using qwx::AxisRange;
using qwx::AxisTickGen;

namespace {

/// Returns the size of a text whose characters have 7 x 10 pixels.
wxSize extent(const quor::String& text) {
    return {int(text.size()) * 7, 10};
}

AxisTickGen ticks(double minimum, double maximum, int length, AxisLabelStyle style = {}) {
    return {AxisRange{minimum, maximum}, length, style, extent};
}

/// Describes the ticks: "0 | | 2" stands for a labelled tick, two minor ones and another labelled one. "-" is
/// a major tick without a label.
std::string describe(const AxisTickGen& axis) {
    std::string result;
    for (const AxisTickGen::Tick& tick : axis.ticks()) {
        if (!result.empty()) result += ' ';
        if (!tick.isMajor)
            result += '|';
        else
            result += tick.isLabelled ? axis.label(tick).toUtf8() : "-";
    }
    return result;
}

} // namespace

TEST(AxisTicks, StandAtTidyValuesWithTheirLabels) {
    const AxisLabelStyle times{.areTimes = true};
    // From 0.3 to 1 the labels stand at multiples of 0.2, so the axis begins with a minor tick,
    // and 1 is written "1.0" to match the other labels. The times are in seconds: 25:00 is 1500.
    // Ranges that are empty, reversed or infinite, and an axis without length, give no ticks.
    const struct {
        double minimum, maximum;
        int length;
        AxisLabelStyle style;
        const char* expected;
    } rows[] = {
        {0, 10, 400, {}, "0 | 2 | 4 | 6 | 8 | 10"},
        {0.3, 1, 250, {}, "| 0.4 | 0.6 | 0.8 | 1.0"},
        {-1, 1, 200, {}, "-1.0 | | | | | | | | | 0.0 | | | | | | | | | 1.0"},
        {0, 3600, 300, times, "0:00 25:00 50:00"},
        {0, 0, 300, {}, ""},
        {5, 1, 300, {}, ""},
        {0, std::numeric_limits<double>::infinity(), 300, {}, ""},
        {0, 10, 0, {}, ""},
    };
    for (const auto& row : rows)
        EXPECT_EQ(describe(ticks(row.minimum, row.maximum, row.length, row.style)), row.expected)
            << row.minimum << " to " << row.maximum;
}

TEST(AxisTicks, LabelsNeverCollide) {
    for (const double scale : {1e-6, 0.01, 1.0, 7.3, 1e5, 1e12}) {
        for (int length = 1; length < 900; length += 13) {
            const AxisTickGen axis = ticks(-scale, scale * 2.1, length);
            // Holds where the last label ended. The lowest int lets the first label pass wherever
            // it stands.
            int end = std::numeric_limits<int>::min();
            for (const AxisTickGen::Tick& tick : axis.ticks()) {
                EXPECT_GE(tick.position, 0);
                EXPECT_LE(tick.position, length);
                if (!tick.isLabelled) continue;
                // Each label is taken to start at its tick. With "0.0" at 100, which is 21 pixels
                // wide, the next label may stand at 121 or later; touching is allowed.
                EXPECT_GE(tick.position, end) << scale << " on " << length;
                end = tick.position + extent(axis.label(tick)).x;
            }
        }
    }
}

TEST(AxisTicks, WriteTimesAsClocksDo) {
    // The axis's range decides the precision: 0 to 2 shows tenths, 0 to 100 whole seconds.
    // Rounding comes before the split into minutes and hours, so 59.96 becomes "1:00.0" and not
    // "0:60.0", and -0.1 loses its minus sign.
    const struct {
        double minimum, maximum, seconds;
        const char* expected;
    } rows[] = {
        {0, 2, 3725.5, "1h02:05.5"}, {0, 100, 125, "2:05"},       {0, 100, 3600, "60:00"},
        {0, 2, 59.96, "1:00.0"},     {-100, 100, -125, "-2:05"},  {0, 100, -0.1, "0:00"},
        {0, 100, 7199.7, "2h00:00"}, {0, 100, 36000, "10h00:00"},
    };
    for (const auto& row : rows) {
        const AxisTickGen axis = ticks(row.minimum, row.maximum, 400, {.areTimes = true});
        // The value need not be a tick or lie in the range, as 3725.5 on an axis from 0 to 2
        // shows.
        EXPECT_EQ(axis.label({.value = row.seconds}), row.expected) << row.seconds;
    }
}

TEST(AxisTicks, DivideDecadesOfALogarithmicAxis) {
    const AxisRange range{1, 1000, true};
    const AxisTickGen axis(range, 300, {}, extent);
    std::vector<int> major;
    for (const AxisTickGen::Tick& tick : axis.ticks())
        if (tick.isMajor) major.push_back(tick.position);
    // The values 1, 10, 100 and 1000 have the logarithms 0 to 3, so each decade takes 100 of the
    // 300 pixels.
    EXPECT_EQ(major, (std::vector{0, 100, 200, 300}));
    EXPECT_NEAR(range.valueAt(range.share(42)), 42, 1e-9);
    // Zero has no logarithm, so a logarithmic axis that starts there stays without ticks.
    EXPECT_TRUE(AxisTickGen(AxisRange{0, 10, true}, 300, {}, extent).ticks().empty());
}
