#pragma once

#include "setup/model/setup_check_algorithm.h"

/// When a setup is opened, turns logging off for channels that can't be logged. Reports if nothing starts the
/// logger, and which channels it can't record.
class SetupCheckLogging final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    void endImpossibleLogging();
    void checkTriggers();
};
