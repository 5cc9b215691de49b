#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Converts outputs of older programs to the form that displays and readers of logs need: each received value
/// has exactly one channel, and each formula has its script.
class SetupCheckLegacy final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
