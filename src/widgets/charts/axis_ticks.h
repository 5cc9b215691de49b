#pragma once

#include <functional>
#include <vector>

#include <wx/gdicmn.h>

#include "framework/base/string.h"

namespace qwx {

/// The values that an axis shows.
struct AxisRange {
    double minimum = 0;
    double maximum = 0;
    bool isLogarithmic = false;

    /// False where nothing can be shown: a logarithmic axis has positive values only.
    bool isValid() const;
    /// How far along the axis a value lies: 0 at the minimum, 1 at the maximum.
    double share(double value) const;
    /// The value that lies there.
    double valueAt(double share) const;
};

/// The texts at an axis.
struct AxisLabelStyle {
    /// Values are seconds, written as 1h02:05.5.
    bool areTimes = false;
    /// Labels take their room along the axis by their height, not by their width.
    bool areStacked = false;
};

/// Where an axis has its ticks, and their labels. Major ticks stand at tidy values, and as many of them are
/// labelled as have room.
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
    /// Empty where the label would need more decimals than the others have.
    quor::String label(const Tick& tick) const;
    /// The label of a major tick that has the most characters.
    quor::String longestLabel() const;

  private:
    void addLinearTicks(const AxisRange& range, int length, int leastSpacing);
    void addLogarithmicTicks(const AxisRange& range, int length);
    void chooseDecimals(double majorStep);
    void chooseLabelled(const TextExtent& textExtent);
    std::vector<Tick*> majorTicks();
    quor::String timeLabel(double seconds) const;

    AxisLabelStyle style;
    int decimals = -1; // as many as each value has
    std::vector<Tick> allTicks;
};

/// A tidy step for an axis, and into how many parts minor ticks divide it.
struct AxisStep {
    double size;
    int parts;
};
/// The next of 1, 2, 5 and 10 times a power of ten.
AxisStep niceNumber(double step);
/// The same for seconds: 1.5, 3, 6, 9 and 10.
AxisStep niceTimeNumber(double step);

} // namespace qwx
