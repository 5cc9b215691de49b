#pragma once

#include "features/panels/brightness_channel_panel.h"

/// The page "Night Mode": a channel that switches the night mode instead of the pin for it.
class NightModeSetupPanel final : public BrightnessChannelPanel {
  public:
    explicit NightModeSetupPanel(wxWindow* parent);
};
