#pragma once

#include "features/panels/device_setup_panel.h"

class KeptUnitsLabel;

/// The base of the pages that choose the channel which dims the screen. Depending on the display, the
/// channel's value is the brightness, or switches the night mode.
class BrightnessChannelPanel : public DeviceSetupPanel {
  public:
    bool showNode(const quor::RCPtr<SetupNode>& node) override;

  protected:
    BrightnessChannelPanel(wxWindow* parent, std::string helpGroup, const char* pickerKey,
                           const char* stepName);

    ChannelPicker* const input;
    KeptUnitsLabel* const units; ///< the units in which the display reads the channel

  private:
    void showValues(Setup& setup) override;
};
