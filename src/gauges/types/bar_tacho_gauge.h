#pragma once

#include <chrono>

#include "gauges/types/bar_base_gauge.h"
#include "graphics/fonts/gauge_font.h"
#include "setup/channels/gauge_format_text.h"

class BarTachoLayout;

/// A tacho of bars that stand side by side, one for each segment. The bars below a lower limit and above an
/// upper limit may have colours of their own, and flash.
class BarTachoGauge final : public BarBaseGauge {
  public:
    using Clock = std::chrono::steady_clock;

    BarTachoGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);

    /// Sets the value from which all bars flash. It can't be below the start of the upper limit.
    void setFlashAllStart(double value);
    /// Throws quor::PropertyError if the value isn't from 100 to 500.
    void setFlashRate(double milliseconds);

    /// Returns the value to draw. In the dark phase of a flash, this value leaves the flashing bars empty.
    double shownValue(Clock::time_point now);

    void draw(GaugeRenderer& renderer) override;
    bool isAnimated() const override { return isFlashing() || BarBaseGauge::isAnimated(); }
    void validate(SetupCheckModel& checks) override;

  private:
    void add(const wxRect& rect) override;
    void load() override;
    void defineProperties(GaugeProperties& rows) override;
    void defineLimitProperties(GaugeProperties& rows);
    wxSize defaultSize() const override { return {100, 80}; }

    bool flashesAllAt(double value) const { return flashesAll.value() && value >= flashAllStart.value(); }
    bool flashesLowerLimit() const { return flashesBelowLower.value() && preview <= lowerLimitEnd.value(); }
    bool isFlashing() const;

    void paintAreas(GaugeRenderer& renderer, const BarTachoLayout& layout);
    void paintBars(GaugeRenderer& renderer, const BarTachoLayout& layout,
                   const ColourGradient* gradient) const;
    void drawRectangularOutline(GaugeRenderer& renderer, const BarTachoLayout& layout) const;
    void drawArcOutline(GaugeRenderer& renderer, const BarTachoLayout& layout) const;
    void drawTicksAndLabels(GaugeRenderer& renderer, const BarTachoLayout& layout) const;

    VidProperty<VID_TEXT_RGB, quor::ColourRgba> labelColour;
    GaugeFont labelFont;
    GaugeFormatText labelFormat;
    /// Every n-th segment has a tick and a label; 0 for none.
    VidProperty<VID_GRTCL_LABEL_FREQ, uint16_t> labelFrequency{0};
    /// Labels show the value divided by this; 0 for no labels.
    VidProperty<VID_DIVISOR, uint32_t> labelDivisor{1};

    VidProperty<VID_LOWER_LIMIT_ACTIVE, bool> hasLowerLimit{false};
    VidProperty<VID_LOWER_LIMIT_END, double> lowerLimitEnd{0};
    VidProperty<VID_SCREEN_RGB, quor::ColourRgba> lowerLimitColour{{0, 128, 0}};
    VidProperty<VID_FLASH_BELOW_LOWER, bool> flashesBelowLower{false};
    VidProperty<VID_BOOL, bool> hasUpperLimit{false};
    VidProperty<VID_LIMITER_START, double> upperLimitStart{1000};
    VidProperty<VID_WARNING_RGB, quor::ColourRgba> upperLimitColour{{255, 0, 0}};
    VidProperty<VID_FLASH_ABOVE_UPPER, bool> flashesAboveUpper{false};
    VidProperty<VID_FLASH_ALL, bool> flashesAll{false};
    VidProperty<VID_FLASH_ALL_START, double> flashAllStart{1000};
    VidProperty<VID_DURATION, double> flashRate{500}; ///< the length of each phase in milliseconds
    VidProperty<VID_SMOOTH, bool> hasSmoothEdges{false};

    Clock::time_point litSince;
};
