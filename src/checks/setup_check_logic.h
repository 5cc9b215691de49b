#pragma once

#include "checks/channel_as_read.h"
#include "setup/model/setup_check_algorithm.h"

/// Reports logic channels and notifications that can't work, and new tables that cut off values. Also ensures
/// that each condition uses the value and the units in which the user sees its input.
class SetupCheckLogic final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    ChannelsAsRead known;
};
