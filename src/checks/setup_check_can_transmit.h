#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Adds missing values to old signals of sent messages, and reports signals that can't be sent.
class SetupCheckCanTransmit final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    std::vector<Item> dueMessages();
};
