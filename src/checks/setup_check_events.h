#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Mends what the page button does, removes events that no channel raises any more, and tells of those whose
/// effect is on a channel that is gone.
class SetupCheckEvents final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    void repair();
    void checkTargets();

    uint32_t gaugeCount = 0; ///< of PAGE_ALL_SCREENS, at the last look
};
