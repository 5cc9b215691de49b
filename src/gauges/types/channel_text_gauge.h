#pragma once

#include "gauges/types/text_base_gauge.h"

/// The base of gauges that show the texts of a channel. The editor has no data, so it shows one sample text.
class ChannelTextGauge : public TextBaseGauge {
  public:
    using TextBaseGauge::TextBaseGauge;

    void setInputChannel(Channel* channel) override;
    void validate(SetupCheckModel& checks) override;

  protected:
    void add(const wxRect& rect) override;
    void load() override;
    /// Adds the names, the input, the position, the visibility and the text colour.
    void defineProperties(GaugeProperties& rows) override;
};
