#pragma once

namespace quor::units {

/// Converts values from one unit to another: m * value + c.
struct UnitScaling {
    double m = 1;
    double c = 0;

    bool isIdentity() const { return m == 1 && c == 0; }
    /// False if the factor is 0, which means that it isn't known yet.
    bool isKnown() const { return m != 0; }

    double apply(double value) const { return m * value + c; }
    UnitScaling inverse() const;
    /// Returns this conversion followed by another one.
    UnitScaling then(const UnitScaling& next) const;

    bool operator==(const UnitScaling&) const = default;
};

} // namespace quor::units
