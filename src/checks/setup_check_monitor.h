#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Adds a monitor gauge for each channel that the display must compute even if it isn't shown. Removes the
/// monitor gauges of missing channels. The event gauges of missing channels are only removed if no event uses
/// them. The remaining gauges get the present names of their channels.
class SetupCheckMonitor final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
