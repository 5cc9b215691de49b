#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Follows what channels refer to. It cuts loops, tells of references that lead nowhere, mends the inputs of
/// each kind of channel, and removes the stages and sensors that the program has made and nobody uses.
///
/// It also runs before the events of a removal are told, so it reads items and never their channels.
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
    /// Those that the program has made for channels that are gone.
    void removeUnusedAutoSensors();
};
