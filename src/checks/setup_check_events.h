#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Mends what the page button does, removes events that nothing can raise any more, and tells of those that
/// wait for a channel, and of those that open a screen which is disabled.
class SetupCheckEvents final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    void repair();
    void checkEffects();

    uint32_t gaugeCount = 0; ///< of PAGE_ALL_SCREENS, at the last look
};
