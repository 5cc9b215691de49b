#include "checks/setup_check_events.h"

#include <utility>

#include "features/events/event_effect_model.h"
#include "features/events/keypad_events.h"
#include "framework/base/translate.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"

using quor::translate;

void SetupCheckEvents::run() {
    if (model.mayRepair()) repair();
    checkTargets();
}

void SetupCheckEvents::repair() {
    Setup& setup = model.getSetup();
    // What a page does on an event changes with the page. A gauge that raises one stands on this page; when
    // it is removed, only their number tells.
    const quor::RCPtr<SetupItem> raising = getPageItem(setup, PAGE_ALL_SCREENS);
    const uint32_t count = raising ? raising->itemCount(TID_GAUGE) : 0;
    const bool hasOtherCount = std::exchange(gaugeCount, count) != count;
    if (!areAllDue() && !hasOtherCount && (!raising || dueItems(raising->findGroup(TID_GAUGE)).empty()))
        return;
    KeypadEvents events(setup);
    for (const uint16_t screen : events.screens()) {
        if (events.repairButtonEvents(screen))
            model.addInfo(translate("Fixed button events on %0").arg(pageName(setup, screen)),
                          getPageItem(setup, screen));
        if (events.removeInvalidUserEvents(screen))
            model.addInfo(translate("Removed invalid event triggers on %0").arg(pageName(setup, screen)),
                          getPageItem(setup, screen));
    }
}

void SetupCheckEvents::checkTargets() {
    Setup& setup = model.getSetup();
    const KeypadEvents events(setup);
    for (const uint16_t screen : events.screens())
        for (const Item& event : events.keypadEvents(screen))
            if (const auto effect = EventEffectEntry::ofEvent(event); effect && effect->lostTarget)
                model.addWarning(
                    translate("%0: Event: %1").arg(pageName(setup, screen)).arg(effect->displayText(setup)),
                    getPageItem(setup, screen), false);
}
