#pragma once

#include "gauges/gauge.h"

/// Stands for an item of a type that this program doesn't know, so that the user sees where it is. It can be
/// moved, named and deleted, and keeps all other values.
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
