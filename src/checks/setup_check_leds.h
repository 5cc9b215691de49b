#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Tells of LEDs that stay dark because their channel is gone, or as their rule is incomplete. It changes
/// nothing.
class SetupCheckLeds final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    void checkRules(SetupItem& owner);
    void checkHidden(const std::vector<Item>& rules, const Item& gauge);
    void checkMissingRules(SetupItem& info);
    void checkSingleLeds();
};
