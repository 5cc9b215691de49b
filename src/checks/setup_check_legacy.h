#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Converts channels of older setups to the form that displays and log viewers need: each received value has
/// exactly one channel, and each formula has its script.
class SetupCheckLegacy final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
