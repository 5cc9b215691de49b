#pragma once

#include "features/panels/brightness_channel_panel.h"

/// The page "Night Mode": the channel that switches the night mode in place of the display's pin.
class NightModeSetupPanel final : public BrightnessChannelPanel {
  public:
    explicit NightModeSetupPanel(wxWindow* parent);
};
