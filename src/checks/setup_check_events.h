#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Mends what the page button does, and removes events that no channel raises any more.
class SetupCheckEvents final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    uint32_t gaugeCount = 0; ///< of PAGE_ALL_SCREENS, at the last look
};
