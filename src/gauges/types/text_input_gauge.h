#pragma once

#include "gauges/types/channel_text_gauge.h"

/// The present text of a channel. The gauge may reach beyond the display, as most texts are shorter than its
/// sample.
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
