#pragma once

#include "setup/model/setup_check_algorithm.h"

class UnifiedChannel;
class UnifiedChannelModel;

/// Reports channels and inputs whose units don't fit their purpose.
class SetupCheckUnits final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    std::vector<UnifiedChannel*> dueChannels(const UnifiedChannelModel& all);
};
