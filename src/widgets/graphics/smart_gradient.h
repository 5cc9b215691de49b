#pragma once

#include "framework/base/signal.h"
#include "widgets/graphics/gradient.h"

namespace qwx {

/// A gradient that may follow another gradient, as a SmartColour follows a colour. The followed gradient may
/// be destroyed earlier. Only for the UI thread.
class SmartGradient final : public quor::GuardedObject {
  public:
    /// Makes an unset gradient: black without a name.
    SmartGradient();
    explicit SmartGradient(const Gradient& fixed) : value(fixed) {}
    /// Makes a gradient that others find by its reference. Name and reference never change.
    SmartGradient(quor::String name, quor::String reference);
    /// Copies have the same source and gradient, but not the name and the reference.
    SmartGradient(const SmartGradient& other);
    SmartGradient& operator=(const SmartGradient& other);
    ~SmartGradient() override;

    /// Emitted when the gradient has changed to another value.
    const quor::Signal<> changed;

    /// Follows a source. Null keeps the present gradient as a fixed one. Throws a CircularReferenceError, and
    /// changes nothing, if the source follows this gradient.
    void setSource(const SmartGradient* source);
    void setFixedValue(const Gradient& gradient);
    void setSolidColour(const SmartColour& colour) { setFixedValue(Gradient(colour, colour)); }

    const Gradient& gradient() const { return value; }
    bool isUnset() const;
    /// The name is for the user. `resolveGradientReference` finds a gradient by its reference.
    quor::String name() const;
    quor::String reference() const;
    /// True if `other` is this gradient, or a gradient from which this one gets its colours.
    bool dependsOn(const SmartGradient* other) const;

  private:
    void setValue(const Gradient& gradient);

    Gradient value;
    const SmartGradient* followed = nullptr;
    quor::SignalConnection sourceChange;
    quor::SignalConnection sourceEnd;
    const quor::Signal<> ending;
    const quor::String ownName;
    const quor::String ownReference;
};

} // namespace qwx
