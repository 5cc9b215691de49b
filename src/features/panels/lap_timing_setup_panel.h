/*
 * Declares a page that shows and stores its settings together, with showValues() filling the
 * controls and apply() reading them.
 */
#pragma once

#include <array>

#include "features/panels/device_setup_panel.h"

namespace qwx {
class RadioButton;
class SpinBox;
class SpinBoxDouble;
} // namespace qwx

/// The page "Lap Timing / GPS".
class LapTimingSetupPanel final : public DeviceSetupPanel {
  public:
    explicit LapTimingSetupPanel(wxWindow* parent);

    bool showNode(const quor::RCPtr<SetupNode>& node) override;

  private:
    void layOut();
    void offer(const DisplayTypeInfo& display) override;
    void showValues(Setup& setup) override;
    void apply();

    // The mode buttons form one group and the beacon types another. The beacon types are enabled
    // only while byGps is off.
    qwx::RadioButton* const byBeacon;
    qwx::RadioButton* const byGps;
    qwx::LabelDivider* const beaconHeading;
    qwx::RadioButton* const standardBeacon;
    qwx::RadioButton* const aimBeacon;
    // offer() shows or hides the label together with its field.
    qwx::Label* const timeoutLabel;
    qwx::SpinBoxDouble* const timeout;
    const std::array<ChannelPicker*, 4> inputs; // in the order of LapTimingSetup::Input
    qwx::SpinBox* const trackWidth;
};
