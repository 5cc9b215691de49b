#pragma once

#include "ecu/extension/pin_model.h"

namespace quorcom {

/// The table of analogue inputs. Its rows are the channels "Analog 00", "Analog 01" and so on, until a number
/// is missing.
class A2DPinModel final : public PinModel {
  public:
    explicit A2DPinModel(ICalibration& calibration);

    bool canInvert(int) const override { return false; }

  private:
    std::vector<Row> makeRows(const Qin& definition) override;
    void fillRow(Row& row, const EcuDefExtension& extension) const override;
};

} // namespace quorcom
