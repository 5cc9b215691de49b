#pragma once

#include <functional>
#include <memory>

#include "framework/units/unit_id.h"

namespace quor::units {

class UnitSystem;

/// The unit in which a field shows its numbers, and in which users type them.
struct NumberKind {
    UnitID unit{}; ///< empty for none
    /// The system with this unit; null for the program's own units.
    std::shared_ptr<const UnitSystem> system{};

    /// Returns the text that is shown behind the numbers.
    String abbreviation() const;
};

/// Called each time the unit is needed, since it may change while the field exists.
using NumberKindGetter = std::function<NumberKind()>;

} // namespace quor::units
