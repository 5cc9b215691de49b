#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Removes what the first two CAN ports receive for no channel.
class SetupCheckOrphaned final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
