#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Creates the speed input, the odometer and the trip if the display has them. Takes over the channels that
/// older programs created for these values. Also renames the logger's old channels, and removes text messages
/// if the display doesn't support them.
class SetupCheckPredefined final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
