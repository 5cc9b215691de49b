#pragma once

#include "widgets/inputs/knob_edit.h"
#include "widgets/properties/real_property_policy.h"

namespace quor {

/// A real-valued property as a knob turns it: rounded as its policy says, and held in the knob's travel. What
/// the user types may go beyond that. Once the property is gone, nothing has an effect.
class RealPropertyEditorTarget final : public qwx::EditValue {
  public:
    RealPropertyEditorTarget(TypedProperty<double>& property, const RealPropertyPolicy& policy);

    void setText(const String& text) override;
    void setPosition(double position) override;
    void setValue(double value) override;
    String text() const override;
    double position() const override;
    double value() const override;
    /// A step is 1 when the travel is 10 or more, and a tenth for each power of ten below.
    void step(int count) override;
    qwx::BuddyTraits buddyTraits() const override;

  private:
    bool isLive() const { return property && !property->isExpired(); }
    double reachable(double value) const;

    const GuardedPtr<TypedProperty<double>> property;
    const double minimum;
    const double span;
    const int decimals;
    /// Where the knob stands, while that means the property's value: a rounded value has many positions.
    double turned = 0;
};

} // namespace quor
