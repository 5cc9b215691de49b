#pragma once

#include "gauges/types/text_base_gauge.h"

/// A text that the user types. Its `x` is the left edge.
class TextGauge : public TextBaseGauge {
  public:
    TextGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber);

    void setText(const quor::String& caption);

  private:
    void add(const wxRect& rect) override;
    void load() override;
    void defineProperties(GaugeProperties& rows) override;
    quor::String inputText() const override { return text; }
};
