#pragma once

#include "ecu/extension/pin_model.h"

namespace quorcom {

/// The table of switches. The first two rows stand for always off and always on. The states of the others are
/// the bits of the channels "Switches#1", "Switches#2" and so on, or "Switches group 1" and so on. A switch
/// gets its name from another object that contains its bit.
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
