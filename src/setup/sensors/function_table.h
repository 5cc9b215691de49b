#pragma once

#include <span>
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
    /// What the points span; files may tell more. None without points.
    quor::TaggedNumber realMinimum, realMaximum, rawMinimum, rawMaximum;
    bool interpolate = true; ///< between points; otherwise the nearer one counts
    bool isSigned = false;   ///< whether the raw numbers are
    /// What is shown for numbers outside of the points; empty when they have a value.
    quor::String errorText;
    /// The value of numbers outside of the points; none when it is that of the nearer end.
    quor::TaggedNumber defaultReal;

    /// Each array has the minimum and the maximum in front of the points' numbers.
    static FunctionTable fromArrays(std::span<const int32_t> raws, std::span<const float> reals);

    void sortPoints();
    void updateRanges();
    /// The ends of all real numbers, the stored limits included.
    quor::TaggedNumber lowestReal() const;
    quor::TaggedNumber highestReal() const;

    /// The real number for a raw one; none when the error text has to be shown instead.
    quor::TaggedNumber lookup(const quor::TaggedNumber& raw) const;
    /// The raw number for a real one. Where several have it, it is the one of the earliest points; beyond the
    /// points, the nearer end.
    quor::TaggedNumber reverseLookup(const quor::TaggedNumber& real) const;

    /// Whether the table of a sensor changes no number.
    static bool isIdentity(const SetupItemAdaptor& item);

    /// A line for each point under a heading, as spreadsheets exchange them. What is no such table gives one
    /// without points.
    quor::String toText() const;
    static FunctionTable fromText(const quor::String& text);

    /// Reads the table of a sensor. An item without points leaves those of the table.
    void load(const SetupItemAdaptor& item);
    /// Throws quor::narrow_cast_error for more than 65535 points, and leaves the item alone then.
    void save(SetupItemAdaptor item) const;
    /// Moves the table in the current element.
    void serialize(quor::Archive& archive);
};
