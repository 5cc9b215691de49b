#pragma once

#include "gauges/gauge.h"
#include "graphics/colours/gauge_colour_map.h"

/// A box that lights up while its input isn't zero. In the direct mode, the input's value determines the
/// colour.
class WarningGauge final : public Gauge {
  public:
    WarningGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);

    void setBorderless(bool isOn) { setValue(isBorderless, isOn); }
    /// Switching the direct mode off also clears the colour map.
    void setDirect(bool isOn);

    void draw(GaugeRenderer& renderer) override;
    void validate(SetupCheckModel& checks) override;

  private:
    void add(const wxRect& rect) override;
    void load() override;
    void defineProperties(GaugeProperties& rows) override;
    void takePageDefaults() override;

    VidProperty<VID_LINE_RGB, quor::ColourRgba> lineColour;
    VidProperty<VID_BK_RGB, quor::ColourRgba> backgroundColour;
    VidProperty<VID_FILL_RGB, quor::ColourRgba> fillColour;
    VidProperty<VID_BOOL, bool> isDirect{false};
    VidProperty<VID_BORDERLESS, bool> isBorderless{false};
    VidProperty<VID_RADIUS, uint16_t> cornerRadius{0};
    VidProperty<VID_FLASH_ALL, bool> flashes{false}; ///< the gauge doesn't flash in the editor
    GaugeColourMap colourMap;
    double preview = 0;
};
