#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Repairs the events of the page button and those of channels' companions, and removes events that nothing
/// can raise. Reports events, menus and timers that can't work.
class SetupCheckEvents final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    void repair();
    void returnEvents();
    void checkEffects();
    void warnOfScreen(const quor::String& text, const quor::String& problem, const Item& place);
    void checkMenus();
    void warnOfMissingTriggers(const Item& page, const Item& menu);
    void checkTimers();

    uint32_t gaugeCount = 0; ///< the number of gauges on PAGE_ALL_SCREENS in the last run
};
