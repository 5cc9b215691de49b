#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "framework/base/string.h"
#include "framework/units/unit_id.h"

namespace quor::units {

class UnitSystem;

/// What the numbers of a field are.
struct NumberKind {
    UnitID unit{};                              ///< empty for none
    std::shared_ptr<const UnitSystem> system{}; ///< that knows the unit; null for the program's own units
    bool isDistance = false;                    ///< between two values, such as a tolerance
    bool isWhole = false;
    bool isMixed = false; ///< the field writes to several objects, whose units differ: it takes none

    /// What stands behind them.
    String abbreviation() const;
};

/// Asked anew for each number, as units may change while a field stands there.
using NumberKindGetter = std::function<NumberKind()>;
/// For a field that edits several objects at once.
NumberKindGetter commonKindOf(std::vector<NumberKindGetter> kinds);

/// A number that somebody has typed into a field, as `WrittenNumber` reads it. What stands behind it is a
/// unit, out of which it is converted.
struct TypedNumber {
    String digits; ///< for `parseNumber`, with a point before the fraction
    /// Its comma could mean something else. A whole number has none before a fraction; in others, the user's
    /// locale decides. Where that has no decimal commas, the comma stands behind thousands: then all digits
    /// remain to be seen.
    bool isDoubtful = false;

    /// Nothing for any other text, and for a unit that can't become that of the field.
    static std::optional<TypedNumber> read(const String& text, const NumberKind& kind = {});
};

/// The unit in the brackets of a label, as in "Rate [ms]".
UnitID unitOfLabel(const String& label);

} // namespace quor::units
