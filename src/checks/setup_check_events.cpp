#include "checks/setup_check_events.h"

#include <map>
#include <utility>

#include "features/events/event_effect_model.h"
#include "features/events/keypad_events.h"
#include "framework/base/translate.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"

using quor::translate;

namespace {

/// Why the driver won't see what the effect opens; empty where he will.
quor::String findScreenProblem(const Setup& setup, const EventEffectEntry& effect) {
    if (effect.code != EventEffectCode::OpenScreen) return {};
    const quor::RCPtr<SetupItem> page = getPageItem(setup, effect.screen);
    if (!page) return {};
    if (!page->getBool(VID_ENABLED, true)) return translate("this screen is disabled");
    // Who gives a dark one a name wants it.
    if (page->itemCount(TID_GAUGE) > 1 || !page->getString(VID_NAME).empty()) return {};
    const std::shared_ptr<Screen> screens = setup.findPart<Screen>();
    const ScreenPage* const shown = screens ? screens->page(effect.screen) : nullptr;
    const bool isBlank = shown && (shown->isEmpty() || shown->isDefaultPage());
    const bool isColoured = shown && !(shown->defaults().screen == GaugeDefaults().screen);
    return isBlank && !isColoured ? translate("this screen is empty") : quor::String();
}

} // namespace

void SetupCheckEvents::run() {
    if (model.mayRepair()) repair();
    checkEffects();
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

void SetupCheckEvents::checkEffects() {
    Setup& setup = model.getSetup();
    const bool isConfigurable = setup.getDisplayType().hasConfigurableEvents;
    const KeypadEvents events(setup);
    std::map<uint8_t, LostChannel> lostTriggers;
    for (const Item& gauge : events.eventGauges())
        if (std::optional<LostChannel> lost = findLostChannel(*gauge, RID_INPUT))
            lostTriggers.emplace(keyOf(*gauge), *std::move(lost));
    for (const uint16_t screen : events.screens()) {
        const Item page = getPageItem(setup, screen);
        for (const Item& event : events.keypadEvents(screen)) {
            const std::optional<EventEffectEntry> effect = EventEffectEntry::ofEvent(event);
            if (!effect) continue;
            const Item& place = isConfigurable ? event : page;
            const quor::String text =
                translate("%0: Event: %1").arg(pageName(setup, screen)).arg(effect->displayText(setup));
            if (const auto lost = lostTriggers.find(keyOf(*event)); lost != lostTriggers.end())
                model.addError(text + " (" + lostChannelText(lost->second) + ")", place, false);
            else if (effect->lostTarget)
                model.addWarning(text, place, false);
            else if (const quor::String problem = findScreenProblem(setup, *effect);
                     isConfigurable && !problem.empty())
                model.addWarning(text + " (" + problem + ")", place, false);
        }
    }
}
