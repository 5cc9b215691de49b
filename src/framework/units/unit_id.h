#pragma once

#include "framework/base/string.h"

namespace quor::units {

/// Names a unit, as channels, CAN signals, scripts and preferences store it: "pressure:kPa". The empty id is
/// the unitless unit.
struct UnitID {
    String unit;
    /// Empty when any quantity may have the unit.
    String quantity{};
    /// Carried along; it takes no part in searches.
    String qualifier{};

    /// Text without a colon is the unit alone. Only the first two colons separate; further ones belong to the
    /// qualifier.
    static UnitID fromText(const String& text);
    String toText() const;

    /// Whether neither a unit nor a quantity is named.
    bool isEmpty() const { return unit.empty() && quantity.empty(); }
    bool operator==(const UnitID&) const = default;
};

} // namespace quor::units
