#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Checks the references of channels. Breaks loops, reports references without a target, repairs the inputs
/// of each kind of channel, and removes unused filters, conversions and sensors that the program has created.
///
/// Don't use Channel objects here: after a removal, they may be out of date.
class SetupCheckReferences final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    std::vector<Item> dueChannels();
    void removeLoops();
    void removeUnusedStages();
    void checkChannels();
    void checkOutputDrivers();
    /// Removes sensors that the program has created for channels that were removed.
    void removeUnusedAutoSensors();
};
