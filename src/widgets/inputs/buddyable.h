#pragma once

#include <cfloat>
#include <concepts>
#include <functional>
#include <limits>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"

namespace qwx {

/// The range and the step of the values that a control can get from its buddy, the label beside it.
struct BuddyTraits {
    double minimum = -DBL_MAX;
    double maximum = DBL_MAX;
    double step = 0.1; ///< the change for one pixel of a drag

    bool operator==(const BuddyTraits&) const = default;
};

/// A control whose number the user changes by dragging its buddy, the label beside it. The buddy finds this
/// interface by a cast from the control's window.
class Buddyable {
  public:
    virtual double buddyValue() const = 0;
    /// Sets the value as if the user had entered it, so that the control emits its signals. Only call it with
    /// a new value.
    virtual void setBuddyValue(double value) = 0;
    /// Returns the range and the step that buddies have to observe.
    BuddyTraits buddyTraits() const { return traitsOverride ? traitsOverride() : ownBuddyTraits(); }

    /// If set, provides the traits in place of the control's own.
    std::function<BuddyTraits()> traitsOverride;

  protected:
    ~Buddyable() = default;
    virtual BuddyTraits ownBuddyTraits() const = 0;
};

/// Implements `setBuddyValue` for most controls.
template <class Control, class Number>
void takeBuddyValue(Control& control, double value, const quor::Signal<Number>& told) {
    const auto held = [value]() -> Number {
        if constexpr (std::integral<Number>) {
            using Limits = std::numeric_limits<Number>;
            if (!(value > static_cast<double>(Limits::min()))) return Limits::min();
            // As a double, the greatest number may be rounded up, so that the type can't hold it.
            if (value >= static_cast<double>(Limits::max())) return Limits::max();
        }
        return static_cast<Number>(value);
    };
    const quor::Guard self(&control);
    control.setValue(held());
    if (!self.isAlive()) return;
    control.Update(); // makes each step of a drag visible
    told.emit(control.value());
}

} // namespace qwx
