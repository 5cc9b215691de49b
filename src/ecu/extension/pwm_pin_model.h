#pragma once

#include "ecu/extension/pin_model.h"

namespace quorcom {

/// The PWM outputs, behind the row for none: as long as there is an option "PWM1" or "Out PWM1", and so on.
/// One without a pin of its own shows that of the output which it is given.
class PwmPinModel final : public PinModel {
  public:
    explicit PwmPinModel(ICalibration& calibration);

  private:
    std::vector<Row> makeRows(const Qin& definition) override;
    void fillRow(Row& row, const EcuDefExtension& extension) const override;
};

} // namespace quorcom
