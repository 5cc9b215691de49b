#pragma once

#include "checks/channel_as_read.h"
#include "setup/model/setup_check_algorithm.h"

/// Reports logic channels and notifications that can't work. Makes each condition read the number that users
/// see, and converts its limit after a change of units.
class SetupCheckLogic final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    ChannelsAsRead known;
};
