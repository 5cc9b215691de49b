#pragma once

#include "framework/base/string.h"

namespace quor::units {

/// Identifies a unit, in the form in which channels, CAN signals, scripts and preferences store it:
/// "pressure:kPa". The empty id is the unitless unit.
struct UnitID {
    String unit;
    /// Empty if any quantity may have the unit.
    String quantity{};
    /// Additional information, which searches ignore.
    String qualifier{};

    /// Reads a stored id. A text without a colon is the unit alone.
    static UnitID fromText(const String& text);
    String toText() const;

    bool isEmpty() const { return unit.empty() && quantity.empty(); }
    bool operator==(const UnitID&) const = default;
};

} // namespace quor::units
