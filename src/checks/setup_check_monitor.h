#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Gives a monitor gauge to each channel that the display must compute whether it is shown or not, and
/// removes the monitor gauges of channels that are gone, and event gauges that nothing waits for. The others
/// keep the names of their channels.
class SetupCheckMonitor final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
