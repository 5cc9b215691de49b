#pragma once

#include "setup/model/setup_check_algorithm.h"

class UnifiedChannel;
class UnifiedChannelModel;

/// Reports channels whose input or value can't be converted to the chosen units, integrators and
/// differentiators whose units don't fit to seconds, and inputs that should be speeds or degrees. Doesn't
/// change anything.
class SetupCheckUnits final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    std::vector<UnifiedChannel*> dueChannels(const UnifiedChannelModel& all);
};
