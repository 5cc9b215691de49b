#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Reports logic channels and notifications that can't work. Makes each condition read the number that users
/// see.
class SetupCheckLogic final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
