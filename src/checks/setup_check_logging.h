#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Switches logging off for channels that can't be logged when a setup is opened. Tells when nothing starts
/// the logger, and what it can't take.
class SetupCheckLogging final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    void endImpossibleLogging();
    void checkTriggers();
};
