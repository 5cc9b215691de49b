#pragma once

#include <functional>
#include <memory>

#include "framework/units/unit_id.h"

namespace quor::units {

class UnitSystem;

/// What the numbers of a field are. The field shows their unit, and takes them as they are typed.
struct NumberKind {
    UnitID unit{};                              ///< empty for none
    std::shared_ptr<const UnitSystem> system{}; ///< that knows the unit; null for the program's own units

    /// What stands behind them.
    String abbreviation() const;
};

/// Asked again and again, as units may change while a field stands there.
using NumberKindGetter = std::function<NumberKind()>;

} // namespace quor::units
