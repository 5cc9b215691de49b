#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Repairs the links of multiplexed signals, and reports identifiers and port settings that the display
/// doesn't support.
class SetupCheckCan final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
