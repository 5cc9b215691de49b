#pragma once

#include "features/leds/led_table_controls.h"
#include "setup/panels/setup_panel.h"

/// The page "Shift Lights" of displays whose LEDs have only limits.
class ShiftLightSetupPanel final : public SetupPanel {
  public:
    explicit ShiftLightSetupPanel(wxWindow* parent);

    LEDTableControls table;

  private:
    quor::RCPtr<SetupNode> findNode(Setup& setup) override;
    void update() override;
};
