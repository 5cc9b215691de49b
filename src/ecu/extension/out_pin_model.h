#pragma once

#include "ecu/extension/pin_model.h"

namespace quorcom {

/// The table of the outputs 1 to 126. Its first row stands for no output.
class OutPinModel final : public PinModel {
  public:
    explicit OutPinModel(ICalibration& calibration);

  private:
    std::vector<Row> makeRows(const Qin& definition) override;
    void fillRow(Row& row, const EcuDefExtension& extension) const override;
};

} // namespace quorcom
