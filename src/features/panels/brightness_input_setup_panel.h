#pragma once

#include "features/panels/brightness_channel_panel.h"

/// The page "Brightness" of displays whose brightness follows a channel.
class BrightnessInputSetupPanel final : public BrightnessChannelPanel {
  public:
    explicit BrightnessInputSetupPanel(wxWindow* parent);
};
