#pragma once

#include "setup/model/setup_check_algorithm.h"

class UnifiedChannel;
class UnifiedChannelModel;

/// Reports channels whose units can't be converted to those of their input or display, integrals over hours,
/// and inputs that should be speeds or degrees. Doesn't change anything.
class SetupCheckUnits final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    std::vector<UnifiedChannel*> dueChannels(const UnifiedChannelModel& all);
};
