/*
 * Manages the keys that tie events on pages to the gauges on PAGE_ALL_SCREENS through which
 * channels raise them. A new key is found by scanning the gauges of that page and the events of
 * all pages; nothing is cached, so each call sees the current setup. A key has no meaning outside
 * its setup, so copying a page takes two steps. `nameEventChannels` first writes the channel names
 * into the copied events while the origin can still resolve the keys. `adoptEventKeys` then uses
 * up these names and gives each event a key of the receiving setup.
 */
#include "setup/model/event_keys.h"

#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/store/setup_item_adaptor.h"

using quor::RCPtr;
using quor::String;

namespace {

// An item without VID_KEY_ID reads as this value. It is never handed out, so the highest key for a
// channel is 254.
constexpr uint8_t noKey = 255;

uint8_t keyOfItem(const ValueInterface& item) {
    return item.getValueOr<uint8_t>(VID_KEY_ID, noKey);
}

/// Returns an item's children without creating the group, unlike `getGroup`.
std::vector<RCPtr<SetupItem>> childItems(const SetupItem& parent, uint16_t tid) {
    const RCPtr<SetupGroup> group = parent.findGroup(tid);
    return group ? group->items() : std::vector<RCPtr<SetupItem>>();
}

/// Returns the first event gauge that is accepted, or null.
template <class Accepts>
RCPtr<SetupItem> findEventGauge(const Setup& setup, Accepts accepts) {
    const RCPtr<SetupItem> page = getPageItem(setup, PAGE_ALL_SCREENS);
    if (!page) return nullptr;
    for (RCPtr<SetupItem>& gauge : childItems(*page, TID_GAUGE))
        if (gauge->getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_EVENT && accepts(*gauge)) return gauge;
    return nullptr;
}

/// Returns the name by which users know a channel: that of its companion in other units, if it has one.
String nameForUsers(const Setup& setup, const String& channel) {
    // Falls back to the given name if the channel is missing or has no companion, so the result
    // can be compared across setups in either case.
    const RCPtr<SetupItem> item = setup.findChannelItem(channel);
    const RCPtr<SetupItem> shown = item ? getXref(*item, RID_UNITS_COMPANION) : nullptr;
    return shown ? shown->getString(VID_NAME) : channel;
}

/// Returns the name of the channel that the gauge refers to, even if that channel is missing.
String raisingChannel(const SetupItem& gauge) {
    const RCPtr<SetupItem> reference = gauge.findReferenceItem(RID_INPUT);
    return reference ? reference->getString(VID_NAME) : String();
}

} // namespace

// Keys 100 and 101 belong to channels only on displays with per-screen timer triggers. The same
// key can therefore be a channel's in one setup and reserved in another, so the limit must be
// asked of the setup that the key comes from.
uint8_t firstUserEventKey(const DisplayTypeInfo& display) {
    return display.hasPerScreenTimerTriggers ? 100 : 102;
}

uint8_t firstUserEventKey(const Setup& setup) {
    return firstUserEventKey(setup.getDisplayType());
}

EventKeys usedEventKeys(const Setup& setup) {
    EventKeys keys;
    // An event without a key sets bit 255. This does no harm, as no caller looks up that bit.
    for (const RCPtr<SetupItem>& page : childItems(*setup.getInfoItem(), TID_SCREEN_PAGES))
        for (const RCPtr<SetupItem>& event : childItems(*page, TID_KEYPAD_EVENT)) keys.set(keyOfItem(*event));
    return keys;
}

uint8_t allocateEventKey(const Setup& setup) {
    const RCPtr<SetupItem> page = getPageItem(setup, PAGE_ALL_SCREENS);
    if (!page) throw quor::Exception(quor::translate("Invalid screen ID"));
    // Keys of events without a gauge count as taken. Otherwise another channel would raise these events.
    EventKeys taken = usedEventKeys(setup);
    // Looks at gauges of any type, not just event gauges, so that a key is never shared with
    // another gauge.
    for (const RCPtr<SetupItem>& gauge : childItems(*page, TID_GAUGE)) taken.set(keyOfItem(*gauge));
    // If keys start at 102, and 102 and 103 are taken, this returns 104. The loop ends before 255,
    // so the 8-bit counter can't wrap around.
    for (uint8_t key = firstUserEventKey(setup); key != noKey; ++key)
        if (!taken.test(key)) return key;
    throw quor::Exception(quor::translate("No more event slots available"));
}

std::set<uint8_t> triggerKindsOf(const DisplayTypeInfo& display) {
    std::set<uint8_t> kinds = display.triggerKinds;
    // The kinds form a set, so one that is in both lists appears once.
    if (display.hasConfigurableEvents) kinds.insert(display.actionKinds.begin(), display.actionKinds.end());
    return kinds;
}

// The key is stored unchecked. Pass one from `allocateEventKey` to keep it unique.
RCPtr<SetupItem> addEventGauge(SetupItem& page, uint8_t key, const std::optional<String>& name) {
    RCPtr<SetupItem> gauge = page.appendItem(TID_GAUGE);
    if (name) gauge->setString(VID_NAME, *name);
    gauge->insertValueT<uint16_t>(VID_GAUGE, GAUGE_EVENT);
    gauge->insertValueT<uint8_t>(VID_REL_RATE, 1);
    gauge->insertValueT<uint8_t>(VID_KEY_ID, key);
    return gauge;
}

void purgeEventGauges(const Setup& setup) {
    // Computed once, because removing gauges doesn't change the events. The search below starts
    // again after each removal and ends when no unused gauge is left.
    const EventKeys used = usedEventKeys(setup);
    const auto isUnused = [&](const SetupItem& gauge) {
        const uint8_t key = keyOfItem(gauge);
        // Gauges with reserved keys or without a key are kept even if no event uses them. With
        // gauges for 102 and 103 and a single event with key 103, only the gauge for 102 goes.
        return key >= firstUserEventKey(setup) && key != noKey && !used.test(key);
    };
    while (const RCPtr<SetupItem> gauge = findEventGauge(setup, isUnused)) gauge->remove();
}

String channelOfEventKey(const Setup& setup, uint8_t key) {
    // Reserved keys give an empty name even if a gauge has them, so `nameEventChannels` adds no
    // channel name for them.
    if (key < firstUserEventKey(setup) || key == noKey) return {};
    const RCPtr<SetupItem> gauge =
        findEventGauge(setup, [key](const SetupItem& each) { return keyOfItem(each) == key; });
    return gauge ? raisingChannel(*gauge) : String();
}

uint8_t adoptEventKey(Setup& setup, const Setup& origin, uint8_t key, const String& channel) {
    // A reserved key is kept as it is. The origin decides this, because the key was assigned
    // there.
    if (key < firstUserEventKey(origin) || key == noKey) return key;
    // Both names are converted to the companion's before they are compared. A channel and its
    // companion in other units thus count as the same, and the existing gauge is reused instead of
    // adding a second one.
    const auto raises = [&, shown = nameForUsers(setup, channel)](const SetupItem& gauge) {
        return keyOfItem(gauge) >= firstUserEventKey(setup) &&
               nameForUsers(setup, raisingChannel(gauge)) == shown;
    };
    if (const RCPtr<SetupItem> known = channel.empty() ? nullptr : findEventGauge(setup, raises))
        return keyOfItem(*known);
    const uint8_t free = allocateEventKey(setup);
    // The event still needs a new key, since its old one may belong to some channel here. The free
    // key has no gauge, so nothing in this setup raises the event yet.
    if (channel.empty()) return free; // no channel raises the event
    // The page exists, or `allocateEventKey` would have thrown. The reference is made by name
    // because the channel may be missing in this setup.
    setReferenceByName(*addEventGauge(*getPageItem(setup, PAGE_ALL_SCREENS), free, "Event: " + channel),
                       RID_INPUT, TID_OUTPUT, channel);
    return free;
}

void nameEventChannels(const Setup& origin, const SetupItemAdaptor& copiedPage) {
    for (SetupItemAdaptor event : copiedPage.childRange(TID_KEYPAD_EVENT)) {
        const String channel = channelOfEventKey(origin, keyOfItem(event));
        if (!channel.empty() && !event.hasValue(VID_STR_REF)) // a screen package has the names already
            event.setString(VID_STR_REF, nameForUsers(origin, channel));
        // This is the channel on which the event acts, not the one that raises it. It gets its
        // companion's name too, if it has one.
        if (SetupItemAdaptor reference = event.findReferenceItem(RID_CHANNEL))
            reference.changeString(VID_NAME, nameForUsers(origin, reference.getString(VID_NAME)));
    }
}

void adoptEventKeys(SetupItem& page, const Setup& origin) {
    for (const RCPtr<SetupItem>& event : childItems(page, TID_KEYPAD_EVENT)) {
        const String channel = event->getString(VID_STR_REF);
        // The name was needed only for the transfer, so it is removed once it has been read.
        event->deleteValue(VID_STR_REF);
        event->changeValueT<uint8_t>(VID_KEY_ID,
                                     adoptEventKey(page.getSetup(), origin, keyOfItem(*event), channel));
    }
}
