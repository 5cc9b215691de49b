#pragma once

#include "gauges/gauge.h"

/// A chart of the last values of some channels. Each line is an item below the gauge's item. The editor draws
/// a sample curve for each line.
class GraphGauge : public Gauge {
  public:
    static constexpr int mostLines = 24;

    using Gauge::Gauge;

    uint16_t lineCount() const { return uint16_t(item()->itemCount(TID_GROUP)); }
    /// Adds or removes lines at the end.
    void setLineCount(uint16_t count);
    SetupChannel* lineInput(uint16_t line) const;
    void setLineInput(uint16_t line, Channel* channel);
    quor::ColourRgba lineColour(uint16_t line) const;
    void setLineColour(uint16_t line, quor::ColourRgba colour);

    void draw(GaugeRenderer& renderer) override;

  private:
    void add(const wxRect& rect) override;
    void load() override;
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override { return {200, 100}; }
    quor::String inputText() const override;
    void takePageDefaults() override;

    void defineLineProperties(GaugeProperties& rows, uint16_t line);

    VidProperty<VID_BK_RGB, quor::ColourRgba> backgroundColour;
    VidProperty<VID_SECONDS_TIME_BASE, uint16_t> timeBase{60};
    std::vector<quor::RCPtr<SetupItem>> listedLines; // the lines that the properties show
};
