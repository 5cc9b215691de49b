#pragma once

#include "checks/channel_as_read.h"
#include "setup/model/setup_check_algorithm.h"

/// Tells of logic channels and notifications that can't work and of new tables that cut values off, and keeps
/// each condition on the value and in the units in which the user sees its input.
class SetupCheckLogic final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    ChannelsAsRead known;
};
