#pragma once

#include <array>

#include "framework/units/number_kind.h"
#include "setup/channels/channel_scaling.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class DoubleEdit;
class Label;
} // namespace qwx

struct ScalingPoint {
    double input;
    double output;
};

/// Returns the scaling through both points, reciprocal if `form` is. The multiplier is 0 if none exists.
ChannelScaling scalingThrough(ChannelScaling form, ScalingPoint first, ScalingPoint second);

/// Calculates the multiplier and offset of a scaling from two points that the user types.
class CalculateScalarDialog final : public qwx::Dialog {
  public:
    CalculateScalarDialog(wxWindow* parent, const ChannelScaling& present,
                          const quor::units::NumberKind& inputKind = {},
                          const quor::units::NumberKind& outputKind = {});

    const ChannelScaling& scaling() const { return result; }
    void accept() override;

  private:
    struct PointEdits {
        qwx::DoubleEdit* input;
        qwx::DoubleEdit* output;
    };

    quor::String settingKey(size_t point) const;
    void calculate();
    void showFormula();

    ChannelScaling result;
    std::array<PointEdits, 2> points{};
    qwx::Label* formula = nullptr;
    qwx::Button* okButton = nullptr;
};
