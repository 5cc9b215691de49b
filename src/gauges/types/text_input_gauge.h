#pragma once

#include "gauges/types/channel_text_gauge.h"

/// The text that a channel has now. Since that may be short, the gauge may reach beyond the display's edges.
class TextInputGauge : public ChannelTextGauge {
  public:
    using ChannelTextGauge::ChannelTextGauge;

  private:
    void add(const wxRect& rect) override;
    void load() override;
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override { return {100, 20}; }
    wxPoint constrainToDisplay(wxPoint wanted, wxSize wantedSize) const override;
};
