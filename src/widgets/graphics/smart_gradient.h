#pragma once

#include "framework/base/signal.h"
#include "widgets/graphics/gradient.h"

namespace qwx {

/// A gradient that may follow another, such as one of a `GradientGroup`, as a SmartColour follows a colour.
/// When what it follows goes, it follows what that one followed. For the UI thread.
class SmartGradient final : public quor::GuardedObject {
  public:
    /// Unset: black, without name.
    SmartGradient();
    explicit SmartGradient(const Gradient& fixed) : value(fixed) {}
    /// One that others find under its reference. It keeps both texts whatever it follows.
    SmartGradient(quor::String name, quor::String reference);
    /// Copies take over source and gradient.
    SmartGradient(const SmartGradient& other);
    SmartGradient& operator=(const SmartGradient& other);
    ~SmartGradient() override;

    /// Not for an equal gradient.
    const quor::Signal<> changed;

    /// Null makes the present gradient a fixed one. Throws a CircularReferenceError, and changes nothing, for
    /// a source that follows this one.
    void setSource(const SmartGradient* source);
    void setFixedValue(const Gradient& gradient);
    void setSolidColour(const SmartColour& colour) { setFixedValue(Gradient(colour, colour)); }

    const Gradient& gradient() const { return value; }
    bool isUnset() const;
    /// What the user reads, and what is stored: `resolveGradientReference` reads that.
    quor::String name() const;
    quor::String reference() const;
    /// True for itself, and for all that it takes its gradient from.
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
