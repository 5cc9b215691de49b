#pragma once

#include "setup/model/setup_check_algorithm.h"

/// Mends what the page button does, and removes events that nothing can raise any more. Tells of those that
/// wait for a channel, of events, menus and page selection that open a screen on which nothing is to be seen,
/// and of menus, timers and the like that nothing triggers.
class SetupCheckEvents final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    void repair();
    void checkEffects();
    void warnOfScreen(const quor::String& text, const quor::String& problem, const Item& place);
    void checkMenus();
    void checkPageSelect();
    void warnOfMissingTriggers(const Item& page, const Item& menu);
    void checkTriggeredChannels();

    uint32_t gaugeCount = 0; ///< of PAGE_ALL_SCREENS, at the last look
};
