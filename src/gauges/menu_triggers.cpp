/*
 * Lets the events that operate a page's menu travel with copied gauges. `storeMenuTriggers` writes
 * them into a container, `restoreMenuTriggers` adds those that a page lacks, and
 * `removeMenuTriggers` deletes them. All three find the events through `menuTriggersOf`, which
 * goes by the effect. The target may be another setup with another display, so `keyHere` first
 * translates or rejects each key.
 */
#include "gauges/menu_triggers.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "setup/channels/unified_channel_model.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/event_keys.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"

namespace {

using Item = quor::RCPtr<SetupItem>;

// Returns a list of its own that shares the items, so callers can remove events from the page
// while they loop over it. A page without an event group gives an empty list.
std::vector<Item> menuTriggersOf(const SetupItem& page) {
    const quor::RCPtr<SetupGroup> group = page.findGroup(TID_KEYPAD_EVENT);
    std::vector<Item> events = group ? group->items() : std::vector<Item>();
    std::erase_if(events, [](const Item& event) {
        const auto effect = event->getValueOr<uint8_t>(VID_EVENT_TYPE, 0);
        return effect < MenuEffect::Up || effect > MenuEffect::Select;
    });
    return events;
}

/// The key of a copied trigger in this setup; nothing where its channel is missing, or the display doesn't
/// know such a press.
std::optional<uint8_t> keyHere(Setup& setup, const SetupItemAdaptor& copied) {
    const auto key = copied.getValueOr<uint8_t>(VID_KEY_ID, 0);
    // A stored channel name means that a channel raises the event, and the key is then derived
    // from the channel found here. Without a name the key is a button of the display.
    if (const quor::String channel = copied.getString(VID_STR_REF); !channel.empty()) {
        constexpr ChannelFilterWord raisingEvents = ChannelFlag::Alarm | ChannelFlag::OnChange;
        if (!setup.part<UnifiedChannelModel>().findChannel(channel, raisingEvents)) return std::nullopt;
        return adoptEventKey(setup, setup, key, channel);
    }
    const DisplayTypeInfo& display = setup.getDisplayType();
    const auto kind = copied.getValueOr<uint16_t>(VID_IDNUM, UINT16_MAX);
    // The range is checked before the cast, which would turn 257 into 1. A missing kind reads as
    // UINT16_MAX and fails here too.
    const bool isOffered = display.triggerButtons.contains(key) && kind <= UINT8_MAX &&
                           triggerKindsOf(display).contains(uint8_t(kind));
    return isOffered ? std::optional(key) : std::nullopt;
}

} // namespace

bool hasMenu(const SetupItemAdaptor& parent) {
    for (const SetupItemAdaptor gauge : parent.childRange(TID_GAUGE))
        if (gauge.getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_MENU) return true;
    return false;
}

void storeMenuTriggers(const SetupItem& page, SetupItemAdaptor copies) {
    for (const Item& event : menuTriggersOf(page)) event->copyInto(copies.storeItem());
    nameEventSources(page.getSetup(), copies);
}

void restoreMenuTriggers(SetupItem& page, const SetupItemAdaptor& copies) {
    Setup& setup = page.getSetup();
    const Item menu = setup.getMenuChannelItem();
    if (!menu || !setup.getDisplayType().hasPerScreenTimerTriggers) return;
    // Triggers on the page for all screens count as present too. The list isn't extended in the
    // loop, so two copied triggers with the same effect don't exclude each other.
    std::vector<Item> known = menuTriggersOf(page);
    for (Item& event : menuTriggersOf(*getPageItem(setup, PAGE_ALL_SCREENS)))
        known.push_back(std::move(event));
    for (const SetupItemAdaptor copied : copies.childRange(TID_KEYPAD_EVENT)) {
        const auto hasSame = [&](uint16_t vid) {
            // `vid` is captured by value because the returned function outlives this call.
            return [&copied, vid](const Item& event) { return event->getBytes(vid) == copied.getBytes(vid); };
        };
        // An existing trigger wins: if the page has Up, and Up and Select were copied, only Select
        // can be added.
        if (std::ranges::any_of(known, hasSame(VID_EVENT_TYPE))) continue;
        const std::optional<uint8_t> key = keyHere(setup, copied);
        const auto isSamePress = [&](const Item& event) {
            return event->getValueTP<uint8_t>(VID_KEY_ID) == key && hasSame(VID_IDNUM)(event);
        };
        // A press is taken if both key and kind match, whatever its effect.
        if (!key || std::ranges::any_of(known, isSamePress)) continue;
        const Item event = page.appendCopyOf(copied);
        // The copy is tied to this setup: the menu channel found above and the translated key
        // replace what was copied.
        event->deleteValue(VID_STR_REF);
        event->setReference(RID_CHANNEL, menu);
        event->changeValueT<uint8_t>(VID_KEY_ID, *key);
    }
}

void removeMenuTriggers(const SetupItem& page) {
    for (const Item& event : menuTriggersOf(page)) event->remove();
    purgeEventGauges(page.getSetup());
}
