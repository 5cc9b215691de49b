#pragma once

#include <optional>

#include "setup/model/setup_undo_scope.h"

class Gauge;

/// Holds back the events of a setup, so that gauges are reloaded and redrawn only once, when the scope ends.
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

/// Makes a change of a gauge one undo step and one redraw. Create a scope for every change.
class GaugeChangeScope {
  public:
    explicit GaugeChangeScope(Gauge& gauge);

  private:
    std::optional<SetupUndoScope> step; // empty if nothing may be written
    std::optional<GaugeUpdateScope> update;
};
