#pragma once

#include <cfloat>
#include <concepts>
#include <functional>
#include <limits>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"

namespace qwx {

/// The values that a buddy may give a control, and how far it moves them at a time.
struct BuddyTraits {
    double minimum = -DBL_MAX;
    double maximum = DBL_MAX;
    double step = 0.1; ///< for one pixel of a drag, or one click of a spin button

    bool operator==(const BuddyTraits&) const = default;
};

/// A control with a number that another one, its buddy, reads and drives: a label that is dragged, a spin
/// button, a knob. Buddies find it by a cast from its window.
class Buddyable {
  public:
    virtual double buddyValue() const = 0;
    /// As if the user had entered the value: the control emits its signals. Call it for a new value only.
    virtual void setBuddyValue(double value) = 0;
    /// The range and step that a buddy has to keep to.
    BuddyTraits buddyTraits() const { return traitsOverride ? traitsOverride() : ownBuddyTraits(); }

    /// When set, buddies work in these traits, not in the control's own.
    std::function<BuddyTraits()> traitsOverride;

  protected:
    ~Buddyable() = default;
    virtual BuddyTraits ownBuddyTraits() const = 0;
};

/// How most controls answer `setBuddyValue`: they take the nearest number that their type has, without its
/// fraction if it has none, and tell it by their signal.
template <class Control, class Number>
void takeBuddyValue(Control& control, double value, const quor::Signal<Number>& told) {
    const auto held = [value]() -> Number {
        if constexpr (std::integral<Number>) {
            using Limits = std::numeric_limits<Number>;
            if (!(value > static_cast<double>(Limits::min()))) return Limits::min();
            // The greatest number isn't a double: the next one is.
            if (value >= static_cast<double>(Limits::max())) return Limits::max();
        }
        return static_cast<Number>(value);
    };
    const quor::Guard self(&control);
    control.setValue(held());
    if (!self.isAlive()) return;
    control.Update(); // every step of a drag is seen
    told.emit(control.value());
}

} // namespace qwx
