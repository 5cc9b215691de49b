#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Checks the references of channels. Breaks loops, reports references without a target, repairs the inputs
/// of each kind of channel, and removes unused filters, conversions and sensors that the program has created.
///
/// This check also runs after a removal, before the events about the removal are delivered. Channel objects
/// may be out of date then, unlike items.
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
