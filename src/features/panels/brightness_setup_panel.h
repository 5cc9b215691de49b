#pragma once

#include "features/panels/device_setup_panel.h"

namespace qwx {
class SpinBox;
}

/// The page "Brightness" of displays with four fixed levels: for the screen and the lights, by day and by
/// night.
class BrightnessSetupPanel final : public DeviceSetupPanel {
  public:
    explicit BrightnessSetupPanel(wxWindow* parent);

  private:
    qwx::SpinBox* createLevel(const char* key);
    void showValues(Setup& setup) override;
    void apply();

    qwx::SpinBox* const screenNormal;
    qwx::SpinBox* const screenNight;
    qwx::SpinBox* const lightsNormal;
    qwx::SpinBox* const lightsNight;
};
