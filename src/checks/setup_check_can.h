#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Mends the links of multiplexed signals, and tells of identifiers and port settings that the display can't
/// have.
class SetupCheckCan final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
