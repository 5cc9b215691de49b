/*
 * Reads and changes the keypad events and event gauges in the tree of a setup. Both are children
 * of a page and are linked only by their key: a gauge refers to a channel and carries a key, and
 * keypad events with the same key say what happens. Queries copy the children of a page and then
 * filter the copy, so callers can remove items while they go through a result. The methods that
 * create something first use the finders, and create only if these return null. Nothing is cached,
 * so each call sees the current state of the setup.
 */
#include "features/events/keypad_events.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "setup/model/event_keys.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"

using quor::RCPtr;
using quor::translate;

namespace {

/// Returns the children of a type. Unlike `getGroup`, doesn't create a missing group.
KeypadEvents::Items childItems(const SetupItem& parent, uint16_t tid) {
    const RCPtr<SetupGroup> group = parent.findGroup(tid);
    return group ? group->items() : KeypadEvents::Items();
}

// The type alone isn't enough, because gauges of other kinds are stored under TID_GAUGE too.
bool isEventGaugeItem(const SetupItem& item) {
    return item.getTid() == TID_GAUGE && item.getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_EVENT;
}

/// True if the event has this target. Null means no target, not a removed one.
bool hasTarget(const SetupItem& event, const RCPtr<SetupItem>& target) {
    // For a null target it asks whether a reference exists at all. Comparing with the result of
    // `getReference` would also accept events whose channel is gone.
    return target ? event.getReference(RID_CHANNEL) == target : !event.hasReference(RID_CHANNEL);
}

/// The effect that the page button of the KLX JW7 must have on a page.
struct PageButtonEvent {
    uint16_t page;
    EventKind kind;
    EventEffectCode effect;
    // Used only with `OpenScreen`; the rows with other effects leave it at 0, and it isn't written
    // to the event.
    uint16_t openedScreen = 0;
};

// Clicks lead round the pages 1, 2, 3, 4 and back to 1. On the alarm and on-change pages a click
// goes back, and a hold opens page 1. A page may have several rows, one for each kind of press.
constexpr PageButtonEvent pageButtonEvents[] = {
    {1, EventKind::Click, EventEffectCode::OpenScreen, 2},
    {2, EventKind::Click, EventEffectCode::OpenScreen, 3},
    {3, EventKind::Click, EventEffectCode::OpenScreen, 4},
    {4, EventKind::Click, EventEffectCode::OpenScreen, 1},
    {PAGE_ALARM_SCREEN, EventKind::Click, EventEffectCode::RevertToPreviousScreen},
    {PAGE_ALARM_SCREEN, EventKind::Hold, EventEffectCode::OpenScreen, 1},
    {PAGE_ON_CHANGE_SCREEN, EventKind::Click, EventEffectCode::RevertToPreviousScreen},
    {PAGE_ON_CHANGE_SCREEN, EventKind::Hold, EventEffectCode::OpenScreen, 1},
};

/// Returns the page's event for this press, preferably with the right effect; null if there is none.
RCPtr<SetupItem> findPageButtonEvent(const SetupItem& page, const PageButtonEvent& wanted) {
    // The fallback if no event has the right effect: the first screen effect of this press, which
    // the caller then rewrites. With a click for `BrightnessIncrease` followed by one for
    // `OpenScreen`, a search for `OpenScreen` returns the second; without the second it returns
    // the first. Events that act on channels are passed over, so a repair doesn't overwrite them.
    RCPtr<SetupItem> first;
    for (const RCPtr<SetupItem>& event : childItems(page, TID_KEYPAD_EVENT)) {
        if (keyOf(*event) != EventKey::Up || kindOf(*event) != wanted.kind) continue;
        if (effectOf(*event) == wanted.effect) return event;
        if (!first && isScreenEffect(effectOf(*event))) first = event;
    }
    return first;
}

bool repairPageButtonEvent(SetupItem& page, const PageButtonEvent& wanted) {
    RCPtr<SetupItem> event = findPageButtonEvent(page, wanted);
    // A new event counts as a change by itself, as the calls below may find its values already
    // right.
    bool hasChanged = !event;
    if (!event) event = KeypadEvents::appendKeypadEvent(page, wanted.effect, EventKey::Up, wanted.kind, {});
    // `|=` evaluates its right side every time, so all values are repaired even after a change was
    // found. A short-circuiting `||` would stop at the first one.
    hasChanged |= event->changeValueT<EventEffectCode>(VID_EVENT_TYPE, wanted.effect);
    // Also replaces the priority that `appendKeypadEvent` has given to a new event.
    hasChanged |= event->changeValueT<uint16_t>(VID_PRIORITY, 0);
    // VID_COUNT holds the number of the screen to open. If page 2 has a click that opens screen 1,
    // this changes it to 3 and reports a change.
    if (wanted.effect == EventEffectCode::OpenScreen)
        hasChanged |= event->changeValueT<uint16_t>(VID_COUNT, wanted.openedScreen);
    return hasChanged;
}

} // namespace

uint8_t keyOf(const SetupItem& event) {
    return event.getValueOr<uint8_t>(VID_KEY_ID, EventKey::None);
}

EventKind kindOf(const SetupItem& event) {
    // In a keypad event, VID_IDNUM holds the kind; in a page, the same id holds the number of the
    // page.
    return event.getValueOr<EventKind>(VID_IDNUM, EventKind::None);
}

EventEffectCode effectOf(const SetupItem& event) {
    return event.getValueOr<EventEffectCode>(VID_EVENT_TYPE, EventEffectCode::None);
}

std::vector<uint16_t> KeypadEvents::screens() const {
    std::vector<uint16_t> numbers;
    for (const Item& page : childItems(*setup.getInfoItem(), TID_SCREEN_PAGES)) {
        // A page without a number gets the number of the fonts page, so that the next line skips
        // both.
        const auto number = page->getValueOr<uint16_t>(VID_IDNUM, PAGE_FONTS);
        if (number != PAGE_FONTS) numbers.push_back(number);
    }
    // `std::unique` removes only neighbouring duplicates, so the numbers must be sorted first: 3,
    // 1, 3 becomes 1, 3, 3 and then 1, 3.
    std::ranges::sort(numbers);
    numbers.erase(std::unique(numbers.begin(), numbers.end()), numbers.end());
    return numbers;
}

KeypadEvents::Items KeypadEvents::childrenOf(uint16_t screen, uint16_t tid) const {
    // A missing page gives an empty list, so callers can't tell it from a page without such
    // children.
    const Item page = getPageItem(setup, screen);
    return page ? childItems(*page, tid) : Items();
}

// ---- Keys

uint8_t KeypadEvents::firstUserEventKey() const {
    // The `::` is needed because the method hides the free function of the same name.
    return ::firstUserEventKey(setup);
}

bool KeypadEvents::isKeyUsed(uint8_t key) const {
    return usedEventKeys(setup).test(key);
}

uint8_t KeypadEvents::allocateUserEvent() const {
    return allocateEventKey(setup);
}

uint8_t KeypadEvents::userEventForChannel(const Item& channel) {
    const Items gauges = eventGaugesForChannel(*channel);
    // The gauges come in the order of their group, so a channel with several keys yields the same
    // one at each call.
    if (!gauges.empty()) return keyOf(*gauges.front());
    // Throws before anything is created, so the setup is unchanged if no key is free.
    const uint8_t key = allocateUserEvent();
    createEventGauge(channel, PAGE_ALL_SCREENS, key);
    return key;
}

KeypadEvents::Item KeypadEvents::findChildByKey(const SetupItem& parent, uint16_t tid, uint8_t key) {
    return parent.findLocal<uint8_t>(tid, VID_KEY_ID, key);
}

// ---- Keypad events

KeypadEvents::Items KeypadEvents::keypadEvents(uint16_t screen) const {
    return childrenOf(screen, TID_KEYPAD_EVENT);
}

KeypadEvents::Items KeypadEvents::keypadEvents(uint16_t screen, EventEffectCode effect,
                                               const Item& target) const {
    Items events = keypadEvents(screen);
    std::erase_if(events, [&](const Item& event) {
        return event->getValueTP<EventEffectCode>(VID_EVENT_TYPE) != effect || !hasTarget(*event, target);
    });
    return events;
}

KeypadEvents::Items KeypadEvents::keypadEventsForKey(uint16_t screen, EventEffectCode effect,
                                                     const Item& target, uint8_t key) const {
    Items events = keypadEvents(screen, effect, target);
    std::erase_if(events, [key](const Item& event) { return keyOf(*event) != key; });
    return events;
}

KeypadEvents::Items KeypadEvents::userEventTriggers(uint16_t screen, EventEffectCode effect,
                                                    const Item& target) const {
    Items events = keypadEvents(screen, effect, target);
    // Keys from 100 up to `firstUserEventKey()` are neither user events nor buttons. Events with
    // such a key are left out both here and in `buttonEvents`.
    std::erase_if(events, [this](const Item& event) { return !isUserEvent(keyOf(*event)); });
    return events;
}

KeypadEvents::Items KeypadEvents::buttonEvents(EventEffectCode effect, const Item& target) const {
    Items events = keypadEvents(PAGE_ALL_SCREENS, effect, target);
    std::erase_if(events, [](const Item& event) { return !isButtonKey(keyOf(*event)); });
    return events;
}

bool KeypadEvents::matches(const SetupItem& event, EventEffectCode effect, uint8_t key, EventKind kind,
                           const Item& target) {
    // The target is part of the identity: a button that resets two channels needs two events,
    // which differ in nothing else that is compared here.
    return keyOf(event) == key && effectOf(event) == effect && kindOf(event) == kind &&
           hasTarget(event, target);
}

KeypadEvents::Item KeypadEvents::findKeypadEvent(const SetupItem& screen, EventEffectCode effect, uint8_t key,
                                                 EventKind kind, const Item& target) {
    for (const Item& event : childItems(screen, TID_KEYPAD_EVENT))
        if (matches(*event, effect, key, kind, target)) return event;
    return nullptr;
}

KeypadEvents::Item KeypadEvents::findOrCreateKeypadEvent(uint16_t screen, EventEffectCode effect, uint8_t key,
                                                         EventKind kind, const Item& target) {
    const Item page = getPageItem(setup, screen);
    // Pages are never created here, so callers have to expect null.
    if (!page) return nullptr;
    const Item found = findKeypadEvent(*page, effect, key, kind, target);
    return found ? found : appendKeypadEvent(*page, effect, key, kind, target);
}

KeypadEvents::Item KeypadEvents::appendKeypadEvent(SetupItem& screen, EventEffectCode effect, uint8_t key,
                                                   EventKind kind, const Item& target) {
    uint16_t highest = 0;
    // The new event gets a priority above all others of the screen: after 0 and 4 it gets 5, and
    // on a screen without events 1. At the maximum of 65535 it stays there, as adding 1 would wrap
    // round to 0.
    for (const Item& other : childItems(screen, TID_KEYPAD_EVENT))
        highest = std::max(highest, other->getValueOr<uint16_t>(VID_PRIORITY, 0));
    Item event = screen.appendItem(TID_KEYPAD_EVENT);
    event->insertValueT<uint8_t>(VID_KEY_ID, key);
    event->insertValueT<EventEffectCode>(VID_EVENT_TYPE, effect);
    event->insertValueT<EventKind>(VID_IDNUM, kind);
    event->insertValueT<uint16_t>(VID_PRIORITY, highest == UINT16_MAX ? highest : highest + 1);
    // Without a target no reference is stored, which is what `hasTarget` looks for when it is
    // given null.
    if (target) event->setReference(RID_CHANNEL, target);
    return event;
}

void KeypadEvents::removeKeypadEventForKey(SetupItem& screen, uint8_t key) {
    if (const Item event = findChildByKey(screen, TID_KEYPAD_EVENT, key)) event->remove();
}

bool KeypadEvents::removeInvalidUserEvents(uint16_t screen) {
    Items invalid = keypadEvents(screen);
    std::erase_if(invalid, [this](const Item& event) {
        // Keeps what isn't a user event, such as buttons, and user events that have a gauge. What
        // remains can't be raised by any channel.
        return !isUserEvent(keyOf(*event)) || hasEventGauge(keyOf(*event));
    });
    // Returns before the undo scope is opened, so that a call that finds nothing doesn't start
    // one.
    if (invalid.empty()) return false;
    const SetupUndoScope scope(setup, translate("Remove invalid user events on screen %0").arg(screen));
    for (const Item& event : invalid) event->remove();
    return true;
}

// ---- Event gauges

KeypadEvents::Items KeypadEvents::eventGauges() const {
    Items gauges = childrenOf(PAGE_ALL_SCREENS, TID_GAUGE);
    std::erase_if(gauges, [this](const Item& gauge) {
        // Both tests are needed: event gauges can also carry fixed keys, which aren't user events.
        return !isEventGaugeItem(*gauge) || !isUserEvent(keyOf(*gauge));
    });
    return gauges;
}

KeypadEvents::Items KeypadEvents::eventGaugesForChannel(const SetupItem& channel) const {
    const Item page = getPageItem(setup, PAGE_ALL_SCREENS);
    Items gauges;
    // Goes from the channel to the items that refer to it, instead of searching all gauges. A
    // reference is an item of its own, and its parent is the item that holds it.
    for (const Item& reference : channel.getReferrers()) {
        const Item gauge = reference->getParent();
        // Channels are referred to in other ways too, such as by keypad events through
        // RID_CHANNEL. Only inputs of event gauges directly on PAGE_ALL_SCREENS that raise user
        // events count.
        if (reference->getValueOr<uint16_t>(VID_RID, 0) == RID_INPUT && isEventGaugeItem(*gauge) &&
            gauge->getParent() == page && isUserEvent(keyOf(*gauge)))
            gauges.push_back(gauge);
    }
    // Referrers needn't come in the order of the gauges. `userEventForChannel` takes the first
    // one, so the order must be well defined.
    std::ranges::sort(gauges, {}, [](const Item& gauge) { return gauge->indexInGroup(); });
    return gauges;
}

KeypadEvents::Items KeypadEvents::channelsOfKey(uint8_t key) const {
    Items channels;
    // Takes gauges of all kinds and any key, unlike `eventGauges`.
    for (const Item& gauge : childrenOf(PAGE_ALL_SCREENS, TID_GAUGE)) {
        if (keyOf(*gauge) != key) continue;
        // A gauge whose channel is gone adds nothing, so the result can be empty although
        // `hasEventGauge` is true.
        if (const Item channel = gauge->getReference(RID_INPUT)) channels.push_back(channel);
    }
    return channels;
}

std::optional<LostChannel> KeypadEvents::lostChannelOfKey(uint8_t key) const {
    std::optional<LostChannel> lost;
    for (const Item& gauge : eventGauges()) {
        if (keyOf(*gauge) != key) continue;
        lost = findLostChannel(*gauge, RID_INPUT);
        // One gauge with an existing channel settles it: the loop ends with an empty result, even
        // if an earlier gauge had lost its channel. If all have lost theirs, the last one is
        // returned.
        if (!lost) break;
    }
    return lost;
}

bool KeypadEvents::hasEventGauge(uint8_t key) const {
    const Item page = getPageItem(setup, PAGE_ALL_SCREENS);
    return page && findChildByKey(*page, TID_GAUGE, key);
}

KeypadEvents::Item KeypadEvents::findOrCreateEventGauge(uint16_t screen, uint8_t key,
                                                        const std::optional<quor::String>& name) {
    const Item page = getPageItem(setup, screen);
    if (!page) return nullptr;
    // Only the key is compared. A gauge that is found is returned as it is, and `name` is ignored.
    if (Item found = findChildByKey(*page, TID_GAUGE, key)) return found;
    return addEventGauge(*page, key, name);
}

KeypadEvents::Item KeypadEvents::createEventGauge(const Item& channel, uint16_t screen, uint8_t key) {
    // The channel must not be null, as its name is read even if the gauge exists already.
    Item gauge = findOrCreateEventGauge(screen, key, "Event: " + channel->getString(VID_NAME));
    // Also applies to an existing gauge, which then raises the key for this channel instead of its
    // former one, but keeps its old name.
    if (gauge) gauge->setReference(RID_INPUT, channel);
    return gauge;
}

void KeypadEvents::purgeEventGauges() {
    ::purgeEventGauges(setup);
}

// ---- Events with a fixed key

void KeypadEvents::setOutputEvent(uint16_t screen, EventEffectCode effect, uint8_t key, uint16_t priority,
                                  uint16_t count) {
    // An event with the same key but another effect doesn't match, so it stays and a second one is
    // added.
    const Item event = findOrCreateKeypadEvent(screen, effect, key, EventKind::OutputEvent, nullptr);
    if (!event) return;
    // Replaces the priority that a newly appended event got from its neighbours, so new and
    // existing events end up the same.
    event->changeValueT<uint16_t>(VID_PRIORITY, priority);
    event->changeValueT<uint16_t>(VID_COUNT, count);
}

void KeypadEvents::createOutputEvent(const Item& channel, uint16_t screen, EventEffectCode effect,
                                     uint8_t key, uint16_t priority, uint16_t count) {
    createEventGauge(channel, screen, key);
    setOutputEvent(screen, effect, key, priority, count);
}

void KeypadEvents::removeUserEvent(uint16_t screen, uint8_t key) {
    const Item page = getPageItem(setup, screen);
    if (!page) return;
    // Touches this screen only. Keypad events on other screens keep the key, even if their gauge
    // is removed here.
    if (const Item gauge = findChildByKey(*page, TID_GAUGE, key)) gauge->remove();
    removeKeypadEventForKey(*page, key);
}

bool KeypadEvents::repairButtonEvents(uint16_t screen) {
    const Item page = getPageItem(setup, screen);
    // The table applies to one display type, so the pages of all others are left alone.
    if (!page || setup.getDisplayType().id != DISPLAY_KLX_JW7) return false;
    bool hasChanged = false;
    // Goes through the whole table, as the alarm page has rows for both click and hold. A page
    // without a row is unchanged and gives false.
    for (const PageButtonEvent& wanted : pageButtonEvents)
        if (wanted.page == screen) hasChanged |= repairPageButtonEvent(*page, wanted);
    return hasChanged;
}
