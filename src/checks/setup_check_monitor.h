#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Adds a monitor gauge for each channel that the display must compute even if it isn't shown. Removes the
/// gauges of missing channels, unless an event uses them.
class SetupCheckMonitor final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
