#include "gauges/menu_triggers.h"

#include <algorithm>

#include "setup/displaytypes/display_type_info.h"
#include "setup/model/event_keys.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"

namespace {

using Item = quor::RCPtr<SetupItem>;

std::vector<Item> menuTriggersOf(const SetupItem& page) {
    const quor::RCPtr<SetupGroup> group = page.findGroup(TID_KEYPAD_EVENT);
    std::vector<Item> events = group ? group->items() : std::vector<Item>();
    std::erase_if(events, [](const Item& event) {
        const auto effect = event->getValueOr<uint8_t>(VID_EVENT_TYPE, 0);
        return effect < MenuEffect::Up || effect > MenuEffect::Select;
    });
    return events;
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
    const DisplayTypeInfo& display = setup.getDisplayType();
    const Item menu = setup.getMenuChannelItem();
    if (!menu || !display.hasPerScreenTimerTriggers) return;
    const std::vector<Item> known = menuTriggersOf(page);
    for (const SetupItemAdaptor copied : copies.childRange(TID_KEYPAD_EVENT)) {
        const auto key = copied.getValueOr<uint8_t>(VID_KEY_ID, 0);
        const quor::String channel = copied.getString(VID_STR_REF);
        const auto hasSameEffect = [&](const Item& event) {
            return event->getBytes(VID_EVENT_TYPE) == copied.getBytes(VID_EVENT_TYPE);
        };
        if (std::ranges::any_of(known, hasSameEffect) ||
            (channel.empty() && !display.triggerButtons.contains(key)))
            continue;
        const Item event = page.appendCopyOf(copied);
        event->deleteValue(VID_STR_REF);
        event->setReference(RID_CHANNEL, menu);
        if (!channel.empty())
            event->changeValueT<uint8_t>(VID_KEY_ID, adoptEventKey(setup, setup, key, channel));
    }
}

void removeMenuTriggers(const SetupItem& page) {
    for (const Item& event : menuTriggersOf(page)) event->remove();
}
