#pragma once

#include "gauges/gauge.h"

/// A row of equal lights, each as large as the gauge is high. In a limiter (GAUGE_LIMITER), one light after
/// the other comes on as the input rises. On-screen LEDs (GAUGE_ONSCREEN_LED) follow rules instead.
class LimiterGauge : public Gauge {
  public:
    static constexpr int mostLeds = 32;

    /// Throws a quor::Exception if the type is neither GAUGE_LIMITER nor GAUGE_ONSCREEN_LED.
    LimiterGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);

    bool isLed() const { return typeCode == GAUGE_ONSCREEN_LED; }
    /// Changes between the two types. Deletes what only the former type has, such as its input or its rules.
    void setGaugeType(uint16_t code);

    /// Returns the number of lights, at least 1.
    uint8_t count() const;
    /// Sets the number of lights, limited by the display's width. The end value stays.
    void setLightCount(uint8_t wanted);

    /// Returns the value from which a light is on.
    double lightValue(int light) const { return startValue.value() + light * increment.value(); }
    double endValue() const { return lightValue(count() - 1); }
    /// Changes the increment. Does nothing if there is only one light.
    void setEndValue(double value);

    void draw(GaugeRenderer& renderer) override;
    bool hasColourController() const override { return !isLed() && Gauge::hasColourController(); }
    void validate(SetupCheckModel& checks) override;

  private:
    static constexpr int gap = 3; // the distance between two lights

    void add(const wxRect& rect) override;
    void load() override;
    void recalculate() override;
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override { return {162, 30}; }
    SizeValues sizeValues() const override { return SizeValues::Height; }
    wxSize shapedSize(wxSize wanted, wxOrientation leading) const override;
    quor::String inputText() const override;
    void takePageDefaults() override;

    void defineInputProperties(GaugeProperties& rows);
    void defineThresholdProperties(GaugeProperties& rows);
    void defineRuleProperties(GaugeProperties& rows);
    void writeValuesOfType();
    void becomeLed();
    void becomeLimiter();
    quor::RCPtr<SetupItem> ruleGroup() const { return item()->itemAt(TID_LED_GROUP, 0); }
    void ensureRules();

    wxSize sizeForLights(int side) const { return {(side + gap) * count() - gap, side}; }
    /// Returns NaN if the threshold isn't set.
    double hideThreshold(uint16_t vid) const;
    void setHideThreshold(uint16_t vid, double value);
    quor::ColourRgba lightColour(int light);
    quor::String breakpointText() const;

    VidProperty<VID_LINE_RGB, quor::ColourRgba> lineColour;
    VidProperty<VID_BK_RGB, quor::ColourRgba> backgroundColour;
    VidProperty<VID_FILL_RGB, quor::ColourRgba> fillColour;
    VidProperty<VID_BOOL, bool> circularLights;
    VidProperty<VID_COUNT, uint8_t, uint16_t> limiterCount{5};
    VidProperty<VID_SEGMENT, uint8_t> ledCount{10};
    VidProperty<VID_LIMITER_START, double> startValue;
    VidProperty<VID_LIMITER_OFFSET, double> increment{5};
    VidProperty<VID_MIRROR_HW_LEDS, bool> mirrorsLeds;
    VidProperty<VID_MILLISECS, uint16_t> cycleTime{5000};
    double preview = 0;
    bool listsRules = false; // true if the properties contain the rules
};
