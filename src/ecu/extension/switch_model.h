#pragma once

#include "ecu/extension/pin_model.h"

namespace quorcom {

/// The switches 1 to 127, behind two that never change. The bits of the channels "Switches#1" and so on, or
/// "Switches group 1" and so on, are switches in turn, and are named by the other objects in these bytes.
class SwitchModel final : public PinModel {
  public:
    static constexpr int alwaysOff = 0, alwaysOn = -128;

    explicit SwitchModel(ICalibration& calibration);

    bool canInvert(int value) const override { return value != alwaysOff && value != alwaysOn; }

  private:
    std::vector<Row> makeRows(const Qin& definition) override;
    void fillRow(Row& row, const EcuDefExtension& extension) const override;
};

} // namespace quorcom
