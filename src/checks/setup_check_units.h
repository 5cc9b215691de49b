#pragma once

#include "setup/model/setup_check_algorithm.h"

class UnifiedChannel;
class UnifiedChannelModel;

/// Tells of channels that are shown in units of another quantity than they have, of integrals over hours, of
/// formulas that mix units, and of inputs that should be speeds, distances or fuel. It changes
/// nothing.
class SetupCheckUnits final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    std::vector<UnifiedChannel*> dueChannels(const UnifiedChannelModel& all);
};
