#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Removes signals that are received on the first two CAN ports, but have no channel.
class SetupCheckOrphaned final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
