#pragma once

#include "ecu/extension/pin_model.h"

namespace quorcom {

/// The table of the PWM outputs. Its first row stands for no output. There are as many PWMs as the definition
/// has options called "PWM1" or "Out PWM1" and so on. If a PWM has no pin of its own, its row shows the pin
/// of the output that is selected for it.
class PwmPinModel final : public PinModel {
  public:
    explicit PwmPinModel(ICalibration& calibration);

  private:
    std::vector<Row> makeRows(const Qin& definition) override;
    void fillRow(Row& row, const EcuDefExtension& extension) const override;
};

} // namespace quorcom
