#pragma once

#include <span>
#include <vector>

#include "framework/base/string.h"
#include "framework/base/tagged_number.h"

class SetupItemAdaptor;

namespace quor {
class Archive;
}

/// Converts raw numbers to real ones by a list of points.
struct FunctionTable {
    struct Point {
        quor::TaggedNumber raw;
        quor::TaggedNumber real;
    };

    std::vector<Point> points; ///< `load` sorts them by their raw numbers
    /// The range of the points. A table from a file may state a wider range.
    quor::TaggedNumber realMinimum, realMaximum, rawMinimum, rawMaximum;
    bool interpolate = true; ///< interpolates between points; otherwise the nearest point counts
    bool isSigned = false;   ///< true if the raw numbers are signed
    /// The text for numbers outside of the points. If empty, `defaultReal` counts.
    quor::String errorText;
    /// The value for numbers outside of the points. None if the nearest end counts.
    quor::TaggedNumber defaultReal;

    /// Makes a table from two arrays. Each has the minimum, the maximum, and then the numbers of the points.
    static FunctionTable fromArrays(std::span<const int32_t> raws, std::span<const float> reals);

    void sortPoints();
    void updateRanges();
    /// Return the lowest and the highest real number, including `realMinimum` and `realMaximum`.
    quor::TaggedNumber lowestReal() const;
    quor::TaggedNumber highestReal() const;

    /// Converts a raw number. None if the error text must be shown instead.
    quor::TaggedNumber lookup(const quor::TaggedNumber& raw) const;
    /// Returns the raw number for a real one. Outside of the points, returns the nearest end.
    quor::TaggedNumber reverseLookup(const quor::TaggedNumber& real) const;

    /// True if the sensor's table doesn't change any number.
    static bool isIdentity(const SetupItemAdaptor& item);

    /// Convert the table to text for spreadsheets, and back. An invalid text gives an empty table.
    quor::String toText() const;
    static FunctionTable fromText(const quor::String& text);

    /// Reads the table of a sensor. Keeps the present points if the item has none.
    void load(const SetupItemAdaptor& item);
    /// Writes the table to a sensor.
    void save(SetupItemAdaptor item) const;
    /// Loads or saves the table in the archive's current element.
    void serialize(quor::Archive& archive);
};
