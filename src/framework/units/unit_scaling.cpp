/*
 * Inverts and chains linear conversions with the factor and offset alone: 2x + 1 followed by 3x +
 * 4 becomes 6x + 7.
 */
#include "framework/units/unit_scaling.h"

namespace quor::units {

UnitScaling UnitScaling::inverse() const {
    if (isIdentity()) return *this;
    const double divisor = isKnown() ? m : 1;
    return {1 / divisor, -c / divisor};
}

UnitScaling UnitScaling::then(const UnitScaling& next) const {
    // Avoids rounding.
    if (isIdentity()) return next;
    if (next.isIdentity()) return *this;
    return {m * next.m, c * next.m + next.c};
}

} // namespace quor::units
