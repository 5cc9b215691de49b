#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Reports if nothing starts the logger, or if channels are left out. When a setup is opened, the check also
/// turns off the logging of channels that can't be logged.
class SetupCheckLogging final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    void endImpossibleLogging();
    void checkTriggers();
};
