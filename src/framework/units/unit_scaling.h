#pragma once

namespace quor::units {

/// Converts values from one unit to another: m * value + c.
struct UnitScaling {
    double m = 1;
    double c = 0;

    bool isIdentity() const { return m == 1 && c == 0; }
    /// A factor of 0 stands for one that nobody has told yet.
    bool isKnown() const { return m != 0; }

    double apply(double value) const { return m * value + c; }
    /// The way back. An unknown factor counts as 1.
    UnitScaling inverse() const;
    /// This conversion followed by another.
    UnitScaling then(const UnitScaling& next) const;

    bool operator==(const UnitScaling&) const = default;
};

} // namespace quor::units
