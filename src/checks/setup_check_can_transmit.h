#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Adds missing values to signals of sent messages, and reports faults of these messages.
class SetupCheckCanTransmit final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    std::vector<Item> dueMessages();
};
