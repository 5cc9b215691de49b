#pragma once

#include <cfloat>
#include <functional>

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

} // namespace qwx
