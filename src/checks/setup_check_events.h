#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Mends what the page button does, and removes events that nothing can raise any more. Tells of those that
/// wait for a channel, of events and menu entries whose screen is missing or disabled, and of menus and
/// timers that nothing triggers.
class SetupCheckEvents final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    void repair();
    void checkEffects();
    void warnOfScreen(const quor::String& text, const quor::String& problem, const Item& place);
    void checkMenus();
    void warnOfMissingTriggers(const Item& page, const Item& menu);
    void checkTimers();

    uint32_t gaugeCount = 0; ///< of PAGE_ALL_SCREENS, at the last look
};
