#pragma once

#include "features/panels/device_setup_panel.h"

class KeptUnitsLabel;

/// The base of the pages that choose the channel which dims the screen. Displays take it either as a level or
/// as the switch of their night mode.
class BrightnessChannelPanel : public DeviceSetupPanel {
  public:
    bool showsNode(const quor::RCPtr<SetupNode>& node) override;

  protected:
    BrightnessChannelPanel(wxWindow* parent, std::string helpGroup, const char* pickerKey,
                           const char* stepName);

    ChannelPicker* const input;
    KeptUnitsLabel* const units; ///< stands beside it

  private:
    void showValues(Setup& setup) override;
};
