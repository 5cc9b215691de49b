#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Switches logging off for channels that can't be logged.
class SetupCheckLogging final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
