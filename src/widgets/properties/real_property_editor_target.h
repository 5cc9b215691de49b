#pragma once

#include "widgets/inputs/knob_edit.h"
#include "widgets/properties/real_property_policy.h"

namespace quor {

/// Lets a knob edit show and change a property that is a number with a fraction. Values from the knob are
/// rounded as the policy says, and limited to the knob's range. Typed values may be outside of the range.
/// Once the property has been destroyed, all functions do nothing.
class RealPropertyEditorTarget final : public qwx::EditValue {
  public:
    RealPropertyEditorTarget(TypedProperty<double>& property, const RealPropertyPolicy& policy);

    void setText(const String& text) override;
    void setPosition(double position) override;
    void setValue(double value) override;
    String text() const override;
    double position() const override;
    double value() const override;
    /// Changes the value by a number of steps. A step is 1 if the knob's range is 10 or more. For smaller
    /// ranges it is a tenth, a hundredth and so on, so that there are at least 10 steps.
    void step(int count) override;
    qwx::BuddyTraits buddyTraits() const override;

  private:
    bool isLive() const { return property && !property->isExpired(); }
    double reachable(double value) const;

    const GuardedPtr<TypedProperty<double>> property;
    const double minimum;
    const double span;
    const int decimals;
    /// The last position of the knob. It is kept while it stands for the property's value, as many positions
    /// give the same rounded value.
    double turned = 0;
};

} // namespace quor
