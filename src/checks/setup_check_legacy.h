#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Brings outputs of older programs into the form that displays and readers of logs need: a value that is
/// received feeds exactly one channel, and a formula has its script.
class SetupCheckLegacy final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
