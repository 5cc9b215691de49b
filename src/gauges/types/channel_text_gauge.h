#pragma once

#include "gauges/types/text_base_gauge.h"

/// A gauge that shows what a channel of texts gives. In the editor, one text stands for them all.
class ChannelTextGauge : public TextBaseGauge {
  public:
    using TextBaseGauge::TextBaseGauge;

    void setInputChannel(Channel* channel) override;
    void validate(SetupCheckModel& checks) override;

  protected:
    void add(const wxRect& rect) override;
    void load() override;
    /// Names, input, place, visibility and the text colour.
    void defineProperties(GaugeProperties& rows) override;
};
