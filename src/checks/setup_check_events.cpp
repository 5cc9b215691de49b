#include "checks/setup_check_events.h"

#include <algorithm>
#include <array>
#include <map>
#include <utility>

#include "checks/channel_graph.h"
#include "features/events/event_effect_model.h"
#include "features/events/keypad_events.h"
#include "features/events/timer_settings.h"
#include "features/panels/page_select_channel.h"
#include "framework/base/translate.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"

using quor::translate;

namespace {

/// Why the driver won't see a screen that is opened; empty where he will.
quor::String findScreenProblem(const Setup& setup, uint16_t screen) {
    const quor::RCPtr<SetupItem> page = getPageItem(setup, screen);
    if (!page) return {};
    if (!page->getBool(VID_ENABLED, true)) return translate("this screen is disabled");
    // Who gives a dark one a name wants it.
    if (page->itemCount(TID_GAUGE) > 1 || !page->getString(VID_NAME).empty()) return {};
    const std::shared_ptr<Screen> screens = setup.findPart<Screen>();
    const ScreenPage* const shown = screens ? screens->page(screen) : nullptr;
    return shown && shown->isBlank() ? translate("this screen is empty") : quor::String();
}

/// The effect that a reference to a timer belongs to; `None` for one that only reads it.
EventEffectCode effectOfReference(SetupItem& reference) {
    const quor::RCPtr<SetupItem> holder = reference.getParent();
    return holder->getTid() == TID_KEYPAD_EVENT ? effectOf(*holder) : EventEffectCode::None;
}

/// What only the driver changes, by one of these.
struct TriggeredKind {
    uint16_t sensor;
    std::array<EventEffectCode, 2> effects;
    const char* warning;
};
constexpr const char* timerNeverRuns = "Timer \"%0\" never runs, as nothing starts it.";
constexpr TriggeredKind triggeredKinds[] = {
    {TID_STOPWATCH, {EventEffectCode::Start, EventEffectCode::Toggle}, timerNeverRuns},
    {TID_JW_TIMER_SSR, {EventEffectCode::Start, EventEffectCode::Toggle}, timerNeverRuns},
    {TID_TOGGLE_SSR,
     {EventEffectCode::Start, EventEffectCode::Toggle},
     "Toggle channel \"%0\" stays as it is, as nothing toggles it."},
    {TID_USER_MODIFIER,
     {EventEffectCode::Increase, EventEffectCode::Decrease},
     "Calibration Factor \"%0\" stays as it is, as nothing increases or decreases it."},
    {TID_FREEZE,
     {EventEffectCode::Start, EventEffectCode::Stop},
     "Freeze channel \"%0\" does nothing, as nothing starts or stops it."},
};

bool isTriggered(const SetupItem& channel, const TriggeredKind& kind) {
    return channel.hasReferrer([&](SetupItem& reference) {
        return std::ranges::count(kind.effects, effectOfReference(reference)) != 0;
    });
}

/// Whether it has no time to start from, and the driver can't add any.
bool countsDownFromNothing(const SetupItem& timer) {
    constexpr uint16_t startTime[] = {VID_HOURS, VID_MINUTES, VID_SECONDS, VID_MILLISECS};
    constexpr TriggeredKind increased{
        TID_JW_TIMER_SSR, {EventEffectCode::Increase, EventEffectCode::Increase}, nullptr};
    return getReferenceTid(timer, RID_SENSOR) == TID_JW_TIMER_SSR &&
           std::ranges::all_of(startTime, [&](uint16_t vid) { return timer.getInteger(vid) == 0; }) &&
           !isTriggered(timer, increased);
}

/// Whether a performance timer meets the condition to stop when it starts, as a new one does, and one that
/// was set up for braking.
bool stopsAtOnce(const quor::RCPtr<SetupItem>& timer) {
    using enum Comparator;
    const Channel* const channel = channelOfItem(timer);
    if (!channel || !timer->hasReference(RID_INPUT)) return false;
    const TimerSettings settings = TimerSettings::read(*channel);
    const Comparator start = settings.startComparator, stop = settings.stopComparator;
    if (settings.operation != TimerOperation::InputValue)
        return stop != Equal && compareByOperator(0, stop, settings.stopLimit);
    const auto isRising = [](Comparator each) { return each == Greater || each == GreaterEqual; };
    const auto isFalling = [](Comparator each) { return each == Less || each == LessEqual; };
    if (!(isRising(start) && isRising(stop)) && !(isFalling(start) && isFalling(stop))) return false;
    return compareByOperator(settings.startLimit, stop, settings.stopLimit) ||
           (start == stop && settings.startLimit == settings.stopLimit);
}

} // namespace

void SetupCheckEvents::run() {
    if (model.mayRepair()) repair();
    checkEffects();
    checkMenus();
    checkPageSelect();
    checkTriggeredChannels();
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
            else if (isConfigurable && effect->code == EventEffectCode::OpenScreen)
                warnOfScreen(text, findScreenProblem(setup, effect->screen), place);
        }
    }
}

void SetupCheckEvents::warnOfScreen(const quor::String& text, const quor::String& problem,
                                    const Item& place) {
    if (!problem.empty()) model.addWarning(text + " (" + problem + ")", place, false);
}

/// Up or Down is enough, and a single entry needs neither.
void SetupCheckEvents::warnOfMissingTriggers(const Item& page, const Item& menu) {
    Setup& setup = model.getSetup();
    const Item channel = setup.getMenuChannelItem();
    if (!channel || !setup.getDisplayType().hasConfigurableEvents) return;
    const KeypadEvents events(setup);
    const auto isTriggered = [&](EventEffectCode effect) {
        return !events.keypadEvents(page->getValueOr<uint16_t>(VID_IDNUM, 0), effect, channel).empty() ||
               !events.keypadEvents(PAGE_ALL_SCREENS, effect, channel).empty();
    };
    const bool canMove = menu->itemCount(TID_GROUP) == 1 || isTriggered(EventEffectCode::MenuUp) ||
                         isTriggered(EventEffectCode::MenuDown);
    const bool canSelect = isTriggered(EventEffectCode::MenuSelect);
    if (canMove && canSelect) return;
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
            keepDue(gauge); // what it opens may become empty
            warnOfMissingTriggers(page, gauge);
            for (uint32_t row = 0; row < gauge->itemCount(TID_GROUP); ++row) {
                const Item entry = gauge->itemAt(TID_GROUP, row);
                const auto screen = entry->getValueOr<uint16_t>(VID_IDNUM, 1);
                const bool exists = screen != PAGE_ALL_SCREENS && screen <= display.nScreens;
                const quor::String text = translate("%0: %1: \"%2\" opens screen %3")
                                              .arg(pageDisplayName(*page))
                                              .arg(gauge->getString(VID_NAME))
                                              .arg(entry->getString(VID_VARSTR))
                                              .arg(screen);
                warnOfScreen(text,
                             exists ? findScreenProblem(setup, screen) : translate("there is no such screen"),
                             gauge);
            }
        }
}

/// The values of a case channel are known.
void SetupCheckEvents::checkPageSelect() {
    const Setup& setup = model.getSetup();
    const DisplayTypeInfo& display = setup.getDisplayType();
    const Item manager = setup.getEventManagerItem(), channel = pageSelectChannel(manager);
    if (!channel || getReferenceTid(*channel, RID_SENSOR) != TID_CASE || isPageNumberingUncertain(display) ||
        !InputModifierChain(manager, pageSelectReference(display)).filters().empty())
        return;
    const double firstScreen = isPageSelectOneBased(manager) ? 0 : 1;
    for (const Item& entry : channel->getGroup(TID_GROUP)->items()) {
        const auto value = entry->getValueOr<double>(VID_DOUBLE, 0);
        const double screen = value + firstScreen;
        if (screen < 1) continue; // perhaps meant to open none
        const quor::String text = translate("Page Select: The value %0 of \"%1\" opens screen %2")
                                      .arg(value)
                                      .arg(itemDisplayName(*channel))
                                      .arg(screen);
        warnOfScreen(text,
                     screen <= display.nScreens ? findScreenProblem(setup, uint16_t(screen))
                                                : translate("there is no such screen"),
                     channel);
    }
}

void SetupCheckEvents::checkTriggeredChannels() {
    for (const Item& channel : dueItems(model.getSetup().getInfoItem()->findGroup(TID_OUTPUT))) {
        const uint16_t sensor = getReferenceTid(*channel, RID_SENSOR);
        if (sensor == TID_PERFORMANCE_TIMER && !channel->isPredefined())
            inspect(channel, [&] {
                if (stopsAtOnce(channel))
                    model.addWarning(translate("Timer \"%0\" stops as soon as it starts.")
                                         .arg(channel->getString(VID_NAME)),
                                     channel, false);
            });
        const TriggeredKind* const kind = std::ranges::find(triggeredKinds, sensor, &TriggeredKind::sensor);
        if (kind == std::end(triggeredKinds) || channel->isPredefined()) continue;
        inspect(channel, [&] {
            if (!isUsed(*channel)) return;
            const char* const warning = !isTriggered(*channel, *kind)     ? kind->warning
                                        : countsDownFromNothing(*channel) ? "Timer \"%0\" counts down from 0."
                                                                          : nullptr;
            if (warning)
                model.addWarning(translate(warning).arg(channel->getString(VID_NAME)), channel, false);
        });
    }
}
