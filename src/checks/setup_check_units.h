#pragma once

#include "setup/model/setup_check_algorithm.h"

class UnifiedChannel;
class UnifiedChannelModel;

/// Reports channels whose display units don't fit to their quantity, integrals over hours, formulas with
/// mixed units, and inputs that should be speeds, distances or fuel. Doesn't change anything.
class SetupCheckUnits final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    std::vector<UnifiedChannel*> dueChannels(const UnifiedChannelModel& all);
};
