#pragma once

#include <functional>
#include <vector>

#include <wx/gdicmn.h>

#include "framework/base/string.h"

namespace qwx {

/// The range of values that an axis shows.
struct AxisRange {
    double minimum = 0;
    double maximum = 0;
    bool isLogarithmic = false;

    /// False if the axis can't show the range. A logarithmic axis needs positive values.
    bool isValid() const;
    /// Returns the place of a value on the axis: 0 at the minimum, 1 at the maximum.
    double share(double value) const;
    /// Returns the value at a place on the axis.
    double valueAt(double share) const;
};

/// The style of the labels at an axis.
struct AxisLabelStyle {
    /// True if the values are seconds, which are written as 1h02:05.5.
    bool areTimes = false;
    /// True if each label takes up its height along the axis, and not its width.
    bool areStacked = false;
};

/// Computes the ticks of an axis and their labels. Major ticks stand at round values; on a logarithmic axis,
/// at the minimum times 1, 10, 100 and so on. Labels are left out where there is no room.
class AxisTickGen {
  public:
    struct Tick {
        double value = 0;
        int position = 0; ///< in pixels from the minimum
        bool isMajor = false;
        bool isLabelled = false;
    };
    using TextExtent = std::function<wxSize(const quor::String&)>;

    AxisTickGen() = default;
    AxisTickGen(const AxisRange& range, int length, AxisLabelStyle style, const TextExtent& textExtent);

    const std::vector<Tick>& ticks() const { return allTicks; }
    /// Returns the label of a tick. Empty if it would need more decimals than the other labels have.
    quor::String label(const Tick& tick) const;
    quor::String longestLabel() const;

  private:
    void addLinearTicks(const AxisRange& range, int length, int leastSpacing);
    void addLogarithmicTicks(const AxisRange& range, int length);
    void chooseDecimals(double majorStep);
    void chooseLabelled(const TextExtent& textExtent);
    std::vector<Tick*> majorTicks();
    quor::String timeLabel(double seconds) const;

    AxisLabelStyle style;
    int decimals = -1; // of all labels; -1 if each one has as many as its value needs
    std::vector<Tick> allTicks;
};

/// A round distance between major ticks, and the number of parts into which minor ticks divide it.
struct AxisStep {
    double size;
    int parts;
};
/// Returns the smallest round step that isn't below `step`: 1, 2, 5 or 10 times a power of ten.
AxisStep niceNumber(double step);
/// Does the same for seconds, with 1.5, 3, 6, 9 and 10 times a power of ten.
AxisStep niceTimeNumber(double step);

} // namespace qwx
