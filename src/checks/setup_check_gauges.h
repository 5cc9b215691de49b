#pragma once

#include "setup/checks/setup_check_algorithm.h"

/// Tells of gauges that the display lacks and of texts that need two encodings, and lets all other gauges
/// check themselves.
class SetupCheckGauges final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
