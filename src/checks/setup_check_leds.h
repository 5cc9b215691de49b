#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Reports LEDs that stay dark, as their channel is missing or their rule is incomplete.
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
