/*
 * Finds events, menus and timers in the setup that can't do their work. `run` first repairs events
 * if the model permits it, so that the reports that follow describe the repaired setup. Menus and
 * timers are only looked at while they are due, whereas the effects of events are gone through on
 * every run. Screens opened by events and by menu rows pass the same test: `findScreenProblem`
 * returns a reason or an empty text, and `warnOfScreen` turns a reason into a warning.
 */
#include "checks/setup_check_events.h"

#include <map>
#include <utility>

#include "checks/channel_graph.h"
#include "features/events/event_effect_model.h"
#include "features/events/keypad_events.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_links.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"

using quor::translate;

namespace {

/// Returns why a screen never opens; empty if it can open.
quor::String findScreenProblem(const Setup& setup, uint16_t screen) {
    const quor::RCPtr<SetupItem> page = getPageItem(setup, screen);
    // PAGE_ALL_SCREENS can have a page item although it is no screen to open, so it needs its own
    // test. The last test covers pages that are stored but exceed the display's number: with
    // `nScreens` of 8, screen 9 is refused.
    if (!page || screen == PAGE_ALL_SCREENS || screen > setup.getDisplayType().nScreens)
        return translate("there is no such screen");
    return page->getBool(VID_ENABLED, true) ? quor::String() : translate("this screen is disabled");
}

/// True if an event starts the timer.
bool isStarted(const SetupItem& timer) {
    // Looks from the timer back to the items that refer to it. The parent of such a reference is
    // the item that holds it, and only keypad events with Start or Toggle count. An event with
    // another effect doesn't make the timer run.
    return timer.hasReferrer([](SetupItem& reference) {
        const quor::RCPtr<SetupItem> event = reference.getParent();
        if (event->getTid() != TID_KEYPAD_EVENT) return false;
        const EventEffectCode effect = effectOf(*event);
        return effect == EventEffectCode::Start || effect == EventEffectCode::Toggle;
    });
}

} // namespace

void SetupCheckEvents::run() {
    if (model.mayRepair()) repair();
    checkEffects();
    checkMenus();
    checkTimers();
}

void SetupCheckEvents::repair() {
    // This stands before the early return because it depends on due channels, which the gauge
    // tests below don't cover.
    returnEvents();
    Setup& setup = model.getSetup();
    // The gauges on PAGE_ALL_SCREENS raise events. Their number tells whether one was removed.
    const quor::RCPtr<SetupItem> raising = getPageItem(setup, PAGE_ALL_SCREENS);
    const uint32_t count = raising ? raising->itemCount(TID_GAUGE) : 0;
    // A removed gauge can't be among the due items, so the changed number has to reveal it. As the
    // new number is stored at once, going from 3 gauges to 2 triggers the repair in one run only.
    const bool hasOtherCount = std::exchange(gaugeCount, count) != count;
    // `!raising` must come before the search for due gauges, which would otherwise use a null
    // page.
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

/// Makes events use the channel that counts, freezes, switches or raises them. References by name lead to its
/// companion, which has the value in other units: there, "off" may be 32 °F.
void SetupCheckEvents::returnEvents() {
    Setup& setup = model.getSetup();
    bool hasReturned = false;
    // A channel that is no companion is its own owner here and is skipped. `|=` calls
    // `redirectEvents` for each companion, while a short-circuiting `||` would stop redirecting
    // after the first success.
    for (const Item& channel : dueItems(setup.getInfoItem()->findGroup(TID_OUTPUT)))
        if (const Item owner = ownerOfCompanion(channel); owner != channel)
            hasReturned |= redirectEvents(*channel, *owner);
    // Once the setup is initialized, redirected events are no longer reported here.
    if (hasReturned && !setup.isInitialized()) setup.reportAutomaticFix();
}

void SetupCheckEvents::checkEffects() {
    Setup& setup = model.getSetup();
    const bool isConfigurable = setup.getDisplayType().hasConfigurableEvents;
    const KeypadEvents events(setup);
    std::map<uint8_t, LostChannel> lostTriggers;
    // This loop must finish before the next one, which looks up lost triggers by the key of each
    // event. If two gauges share a key, `emplace` keeps the loss that was found first.
    for (const Item& gauge : events.eventGauges()) {
        if (std::optional<LostChannel> lost = findLostChannel(*gauge, RID_INPUT))
            lostTriggers.emplace(keyOf(*gauge), *std::move(lost));
        const Item trigger = gauge->getReference(RID_INPUT);
        if (trigger && getReferenceTid(*trigger, RID_SENSOR) == TID_ON_CHANGE &&
            getReferenceNumbers(*trigger).empty())
            model.addWarning(
                translate("On Change Channel \"%1\" has no inputs.").arg(itemDisplayName(*trigger)), trigger,
                false);
    }
    for (const uint16_t screen : events.screens()) {
        const Item page = getPageItem(setup, screen);
        for (const Item& event : events.keypadEvents(screen)) {
            const std::optional<EventEffectEntry> effect = EventEffectEntry::ofEvent(event);
            if (!effect) continue;
            // Where events can't be configured, the message leads to the page instead of the
            // event.
            const Item& place = isConfigurable ? event : page;
            const quor::String text =
                translate("%0: Event: %1").arg(pageName(setup, screen)).arg(effect->displayText(setup));
            // The branches are ordered by severity, and an event gets one message at most. A lost
            // trigger is an error and hides a lost target, as the event can't even be raised. The
            // screen is only tested if both are present.
            if (const auto lost = lostTriggers.find(keyOf(*event)); lost != lostTriggers.end())
                model.addError(text + " (" + lostChannelText(lost->second) + ")", place, false);
            else if (effect->lostTarget)
                model.addWarning(text, place, false);
            else if (isConfigurable && effect->code == EventEffectCode::OpenScreen)
                warnOfScreen(text, findScreenProblem(setup, effect->screen), place);
        }
    }
}

void SetupCheckEvents::warnOfScreen(const quor::String& text, const quor::String& problem,
                                    const Item& place) {
    if (!problem.empty()) model.addWarning(text + " (" + problem + ")", place, false);
}

/// Reports a menu if no event triggers Select, or neither Up nor Down.
void SetupCheckEvents::warnOfMissingTriggers(const Item& page, const Item& menu) {
    Setup& setup = model.getSetup();
    const Item channel = setup.getMenuChannelItem();
    if (!channel || !setup.getDisplayType().hasConfigurableEvents) return;
    const KeypadEvents events(setup);
    // An event counts if it is on the menu's own page or on PAGE_ALL_SCREENS, as both can be
    // raised while the menu is visible.
    const auto isTriggered = [&](EventEffectCode effect) {
        return !events.keypadEvents(page->getValueOr<uint16_t>(VID_IDNUM, 0), effect, channel).empty() ||
               !events.keypadEvents(PAGE_ALL_SCREENS, effect, channel).empty();
    };
    // A menu with a single row needs no movement, so Select is enough there. With more rows, one
    // direction suffices: Up alone or Down alone makes the menu count as usable.
    const bool canMove = menu->itemCount(TID_GROUP) == 1 || isTriggered(EventEffectCode::MenuUp) ||
                         isTriggered(EventEffectCode::MenuDown);
    const bool canSelect = isTriggered(EventEffectCode::MenuSelect);
    if (canMove && canSelect) return;
    // At least one of the two is false here, so `canMove` leaves only Select as missing. If just
    // Select is triggered, the text becomes "Up and Down".
    const char* const missing = canMove ? "Select" : canSelect ? "Up and Down" : "Up, Down and Select";
    model.addWarning(translate("%0: %1: The driver can't use it, as nothing triggers %2")
                         .arg(pageDisplayName(*page))
                         .arg(menu->getString(VID_NAME))
                         .arg(translate(missing)),
                     menu, false);
}

void SetupCheckEvents::checkMenus() {
    const Setup& setup = model.getSetup();
    const DisplayTypeInfo& display = setup.getDisplayType();
    for (const Item& page : setup.getInfoItem()->getGroup(TID_SCREEN_PAGES)->items())
        for (const Item& gauge : dueItems(page->findGroup(TID_GAUGE))) {
            if (gauge->getValueOr<uint16_t>(VID_GAUGE, 0) != GAUGE_MENU || !display.supportsGauge(GAUGE_MENU))
                continue;
            keepDue(gauge); // the screens that it opens may be disabled later
            warnOfMissingTriggers(page, gauge);
            for (uint32_t row = 0; row < gauge->itemCount(TID_GROUP); ++row) {
                const Item entry = gauge->itemAt(TID_GROUP, row);
                // A row without a stored number is treated as opening screen 1, and is tested like
                // the others.
                const auto screen = entry->getValueOr<uint16_t>(VID_IDNUM, 1);
                const quor::String text = translate("%0: %1: \"%2\" opens screen %3")
                                              .arg(pageDisplayName(*page))
                                              .arg(gauge->getString(VID_NAME))
                                              .arg(entry->getString(VID_VARSTR))
                                              .arg(screen);
                warnOfScreen(text, findScreenProblem(setup, screen), gauge);
            }
        }
}

void SetupCheckEvents::checkTimers() {
    for (const Item& timer : dueItems(model.getSetup().getInfoItem()->findGroup(TID_OUTPUT))) {
        const uint16_t sensor = getReferenceTid(*timer, RID_SENSOR);
        // Other sensors don't depend on a starting event, and predefined timers are left out as
        // well.
        if ((sensor != TID_STOPWATCH && sensor != TID_JW_TIMER_SSR) || timer->isPredefined()) continue;
        inspect(timer, [&] {
            // An unused timer isn't reported even if nothing starts it, as no other part of the
            // setup waits for its value.
            if (isUsed(*timer) && !isStarted(*timer))
                model.addWarning(translate("Timer \"%0\" never runs, as nothing starts it.")
                                     .arg(timer->getString(VID_NAME)),
                                 timer, false);
        });
    }
}
