#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Gives a setup the speed input, the odometer and the trip where its display has them, out of the channels
/// that older programs made for these. It renames the logger's old channels, and removes text messages from
/// displays without them.
class SetupCheckPredefined final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;
};
