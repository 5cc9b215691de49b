#pragma once

#include "features/panels/device_setup_panel.h"

class KeptUnitsLabel;

/// The base of the pages that choose the channel which dims the screen. Depending on the display, its value
/// is the brightness, or switches the night mode.
class BrightnessChannelPanel : public DeviceSetupPanel {
  public:
    bool showNode(const quor::RCPtr<SetupNode>& node) override;

  protected:
    BrightnessChannelPanel(wxWindow* parent, std::string helpGroup, const char* pickerKey,
                           const char* stepName);

    ChannelPicker* const input;
    KeptUnitsLabel* const units; ///< the units of the channel, beside the picker

  private:
    void showValues(Setup& setup) override;
};
