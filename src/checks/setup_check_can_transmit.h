#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Fills in what old signals of sent messages lack, and tells of those that can't be sent.
class SetupCheckCanTransmit final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    std::vector<Item> dueMessages();
};
