#pragma once

#include "gauges/types/channel_text_gauge.h"

/// The present text of a channel. It is often shorter than the editor's sample, so the gauge may reach
/// beyond the display.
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
