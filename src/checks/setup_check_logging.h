#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Switches logging off for channels that can't be logged, and has the sources of all others logged as often
/// as these need after each edit. Tells when nothing starts the logger, and what it can't take.
class SetupCheckLogging final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    void followChannels();
    void checkTriggers();
    void endImpossibleLogging(const Item& item);
};
