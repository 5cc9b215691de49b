#pragma once

#include <wx/image.h>

#include "gauges/types/bar_base_gauge.h"
#include "gauges/types/round_tacho_dial.h"
#include "setup/channels/gauge_format_text.h"

class FontMetrics;

/// A round dial with a scale, and a needle that shows the value of the input. The gauge is as wide as high.
class RoundTachoGauge : public BarBaseGauge {
  public:
    RoundTachoGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);

    /// Returns the dial in the setup, with what its display supports.
    RoundTachoDial storedDial() const;

    void draw(GaugeRenderer& renderer) override;
    bool hasColourController() const override;
    void validate(SetupCheckModel& checks) override;

  private:
    /// A picture of the rotated face, and everything from which it was made.
    struct TurnedFace {
        RoundTachoDial dial;
        std::shared_ptr<FontMetrics> font;
        wxImage picture;
    };

    void add(const wxRect& rect) override;
    void load() override;
    void recalculate() override;
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override { return {200, 200}; }
    SizeValues sizeValues() const override { return SizeValues::Height; }
    wxSize shapedSize(wxSize wanted, wxOrientation leading) const override;
    void takePageDefaults() override;

    /// Returns the dial with the gradients and colours that are previewed at present.
    RoundTachoDial shownDial();
    const wxImage& turnedFace(const RoundTachoDial& dial, FontManager& fonts);

    VidProperty<VID_TEXT_RGB, quor::ColourRgba> labelColour;
    VidProperty<VID_GRTCL_LABEL_FREQ, uint16_t> labelFrequency{1};
    VidProperty<VID_DIVISOR, uint32_t> labelDivisor{1};
    VidProperty<VID_ANGLE_DEGREES, double> angleDegrees;
    VidProperty<VID_RT_START_ANGLE, uint16_t> startAngle;
    VidProperty<VID_RT_END_ANGLE, uint16_t> endAngle;
    GaugeFont labelFont;
    GaugeFormatText labelFormat;
    std::optional<TurnedFace> dialCache;
};
