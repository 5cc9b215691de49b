#pragma once

#include <vector>

#include "framework/base/string.h"
#include "framework/base/tagged_number.h"

class SetupItemAdaptor;

namespace quor {
class Archive;
}

/// Converts raw numbers to real ones through a list of points.
struct FunctionTable {
    struct Point {
        quor::TaggedNumber raw;
        quor::TaggedNumber real;
    };

    std::vector<Point> points; ///< ascending by their raw numbers, as long as nobody changed them
    /// What the points span. None without points.
    quor::TaggedNumber realMinimum, realMaximum, rawMinimum, rawMaximum;
    bool interpolate = true; ///< between points; otherwise the nearer one counts
    bool isSigned = false;   ///< whether the raw numbers are
    /// What is shown for numbers outside of the points; empty when they have a value.
    quor::String errorText;
    /// The value of numbers outside of the points; none when it is that of the nearer end.
    quor::TaggedNumber defaultReal;

    void sortPoints();
    void updateRanges();

    /// Reads the table of a sensor. An item without points leaves those of the table.
    void load(const SetupItemAdaptor& item);
    /// Throws quor::narrow_cast_error for more than 65535 points, and leaves the item alone then.
    void save(SetupItemAdaptor item) const;
    /// Moves the table in the current element.
    void serialize(quor::Archive& archive);
};
