#pragma once

#include "gauges/types/bar_base_gauge.h"

struct LinearBar;

/// A straight bar. Its four types are vertical or horizontal, and triangular or rectangular.
class LinearBarGauge final : public BarBaseGauge {
  public:
    using BarBaseGauge::BarBaseGauge;

    /// Returns the geometry for the present values.
    LinearBar geometry() const;
    void draw(GaugeRenderer& renderer) override;

  private:
    bool isVertical() const { return typeCode == GAUGE_VT_BAR || typeCode == GAUGE_VS_BAR; }
    bool isTriangular() const { return typeCode == GAUGE_VT_BAR || typeCode == GAUGE_HT_BAR; }

    void defineProperties(GaugeProperties& rows) override;
    wxSize defaultSize() const override { return isVertical() ? wxSize(40, 100) : wxSize(100, 40); }
};
