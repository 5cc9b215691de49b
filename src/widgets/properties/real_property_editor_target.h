#pragma once

#include "widgets/inputs/knob_edit.h"
#include "widgets/properties/real_property_policy.h"

namespace quor {

/// Lets a knob edit show and change a property that is a number with a fraction. Typed values may be outside
/// of the knob's range. Once the property has been destroyed, all functions do nothing.
class RealPropertyEditorTarget final : public qwx::EditValue {
  public:
    RealPropertyEditorTarget(TypedProperty<double>& property, const RealPropertyPolicy& policy);

    void setText(const String& text) override;
    void setPosition(double position) override;
    void setValue(double value) override;
    String text() const override;
    double position() const override;
    double value() const override;
    /// Changes the value by a number of steps. A step is 1, or less if the knob's range is smaller than 10.
    void step(int count) override;
    qwx::BuddyTraits buddyTraits() const override;

  private:
    bool isLive() const { return property && !property->isExpired(); }
    double reachable(double value) const;

    const GuardedPtr<TypedProperty<double>> property;
    const double minimum;
    const double span;
    const int decimals;
    /// The last position of the knob, which is more exact than the property's rounded value.
    double turned = 0;
};

} // namespace quor
