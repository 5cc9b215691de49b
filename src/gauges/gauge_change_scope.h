#pragma once

#include <optional>

#include "setup/model/setup_undo_scope.h"

class Gauge;

/// Holds back the events of a setup while it lives, and with them all reloading and redrawing of gauges: each
/// is drawn once afterwards, however often it was invalidated.
class GaugeUpdateScope {
  public:
    explicit GaugeUpdateScope(Setup& setup);
    GaugeUpdateScope(const GaugeUpdateScope&) = delete;
    GaugeUpdateScope& operator=(const GaugeUpdateScope&) = delete;
    /// A listener that fails is logged.
    ~GaugeUpdateScope();

  private:
    Setup& setup;
};

/// Stands around all that changes a gauge: one undo step, "Gauge Property Change", and one redraw.
class GaugeChangeScope {
  public:
    explicit GaugeChangeScope(Gauge& gauge);

  private:
    std::optional<SetupUndoScope> step; // unless nothing may be written
    std::optional<GaugeUpdateScope> update;
};
