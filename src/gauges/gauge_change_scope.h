#pragma once

#include <optional>

#include "setup/model/setup_undo_scope.h"

class Gauge;

/// Holds back the events of a setup, and with them all reloading and redrawing of gauges, until the scope
/// ends. Then each gauge is drawn once, however often it was invalidated.
class GaugeUpdateScope {
  public:
    explicit GaugeUpdateScope(Setup& setup);
    GaugeUpdateScope(const GaugeUpdateScope&) = delete;
    GaugeUpdateScope& operator=(const GaugeUpdateScope&) = delete;
    /// If a listener throws, the error is logged.
    ~GaugeUpdateScope();

  private:
    Setup& setup;
};

/// Create one around every change of a gauge. It makes one undo step, "Gauge Property Change", and one
/// redraw.
class GaugeChangeScope {
  public:
    explicit GaugeChangeScope(Gauge& gauge);

  private:
    std::optional<SetupUndoScope> step; // empty if nothing may be written
    std::optional<GaugeUpdateScope> update;
};
