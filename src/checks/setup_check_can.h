#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Repairs links of signals to their multiplexor, and reports signals, messages and port settings that don't
/// work.
class SetupCheckCan final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
