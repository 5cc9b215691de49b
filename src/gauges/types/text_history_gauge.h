/*
 * Stores a line count from which the height follows, so the user sets a number of lines rather
 * than a size.
 */
#pragma once

#include "gauges/types/channel_text_gauge.h"

/// The last texts of a channel, one in each line.
class TextHistoryGauge : public ChannelTextGauge {
  public:
    using ChannelTextGauge::ChannelTextGauge;

    void setLineCount(uint16_t count);
    void draw(GaugeRenderer& renderer) override;

  private:
    void add(const wxRect& rect) override;
    void load() override;
    void recalculate() override;
    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override { return {100, 50}; }

    // add() stores this start value, and load() replaces it.
    VidProperty<VID_COUNT, uint16_t> lineCount{2};
};
