#pragma once

#include "gauges/gauge.h"

/// Represents an item of a type that this program doesn't know, so that the user sees where it is. The user
/// can move, resize, rename and delete it.
class UnknownGauge final : public Gauge {
  public:
    using Gauge::Gauge;

    bool isUserNamed() const override { return true; }
    void draw(GaugeRenderer& renderer) override;

  private:
    /// Throws std::domain_error.
    void add(const wxRect& rect) override;
    void load() override { loadCommon(); }
};
