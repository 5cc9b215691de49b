/*
 * Moves the events of buttons and channels from the source's pages to the pages with the same
 * number in the target. First, usual events that the user had deleted are removed from the target;
 * then each source event is copied, found to be there already, or put on the list of lost events.
 * An event raised by a channel has only a key, and a gauge with the same key on the shared page
 * names the channel. Such keys may need new numbers in the target, so the map from old to new keys
 * lives as long as the conversion. What can't be converted is reported in one message at the end.
 */
#include "checks/conversion/event_conversion.h"

#include <map>

#include "checks/conversion/conversion_context.h"
#include "features/events/event_effects.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/event_keys.h"
#include "setup/store/ids.h"

using quor::String;
using quor::translate;
using Item = SetupItemAdaptor;

namespace {

uint8_t keyOf(const Item& item) {
    return item.getValueOr<uint8_t>(VID_KEY_ID, EventKey::None);
}

// The key for "none" has to be excluded, as it isn't an event of a channel even if it lies above
// the first one.
bool isRaisedByChannel(uint8_t key) {
    return key >= EventKey::FirstOfChannels && key != EventKey::None;
}

Item gaugeOfKey(const Item& page, uint8_t key) {
    return VM5_findShallow(page.storeItem(), TID_GAUGE, VID_KEY_ID, &key);
}

/// Returns the name of the channel to which an item refers, as users see it. Empty if there is none.
String channelNameOf(const Item& item, uint16_t number) {
    const Item channel = item.getReference(number);
    // If the channel can't be found, the name in the reference still tells the user what was
    // meant.
    return channel ? nameForUsers(channel) : item.findReferenceItem(number).getString(VID_NAME);
}

String targetName(const Item& event) {
    return channelNameOf(event, RID_CHANNEL);
}

// Compares key, effect, kind and number, and then the channel by its name for users. Names are
// needed because the events may come from different setups, where the items themselves always
// differ.
bool hasSame(const Item& page, const Item& event) {
    return std::ranges::any_of(page.childRange(TID_KEYPAD_EVENT), [&](const Item& other) {
        for (const uint16_t vid : {VID_KEY_ID, VID_EVENT_TYPE, VID_IDNUM, VID_COUNT})
            if (other.getInteger(vid) != event.getInteger(vid)) return false;
        return targetName(other) == targetName(event);
    });
}

// The two shared pages hold the gauges that connect keys with channels, one for each setup.
class EventConversion {
  public:
    explicit EventConversion(const ConversionContext& context)
        : context(context),
          shared(findPageOfNumber(context.source, PAGE_ALL_SCREENS)),
          ownShared(findPageOfNumber(context.target, PAGE_ALL_SCREENS)) {}

    void run() {
        // Runs first, while the target holds only its own events and no copies.
        dropRemovedEvents();
        for (const Item page : context.source.childRange(TID_SCREEN_PAGES)) {
            // The target may lack this page. The empty adaptor is passed on, and convert decides
            // whether that is a loss.
            const Item own = findPageOfNumber(context.target, page.getValueOr<uint16_t>(VID_IDNUM, 0));
            for (const Item event : page.childRange(TID_KEYPAD_EVENT))
                if (!convert(event, own)) addLost(event, page);
        }
        if (!lost.empty())
            context.reportLostWork(translate("Events can't be converted: %0").arg(listOfNames(lost)));
    }

  private:
    static String nameOf(const Item& page);
    String textOf(const Item& event) const;
    void addLost(const Item& event, const Item& page);
    bool isUsual(const Item& event) const;
    void dropRemovedEvents() const;
    bool convert(const Item& event, const Item& ownPage);
    bool hasPlace(const Item& event) const;
    uint8_t keyFor(uint8_t key);

    const ConversionContext& context;
    const Item shared, ownShared;
    quor::StringList lost;
    std::map<uint8_t, uint8_t> keys; // for events that channels raise: from source key to target key
};

String EventConversion::nameOf(const Item& page) {
    if (const String name = page.getString(VID_NAME); !name.empty()) return name;
    // A page without a name and with number 3 is called "Screen 3".
    return translate("Screen %0").arg(page.getValueOr<uint16_t>(VID_IDNUM, 0));
}

/// Returns a text such as "Hot Oil: Stint : start".
String EventConversion::textOf(const Item& event) const {
    const uint8_t key = keyOf(event);
    const auto kind = event.getValueOr<EventKind>(VID_IDNUM, EventKind::None);
    const auto effect = event.getValueOr<EventEffectCode>(VID_EVENT_TYPE, EventEffectCode::None);
    const String cause = isRaisedByChannel(key) ? channelNameOf(gaugeOfKey(shared, key), RID_INPUT)
                                                : buttonEventText(key, kind);
    String target = targetName(event);
    if (effect == EventEffectCode::OpenScreen) {
        // For this effect the count is the number of the page to open. Its name is shown, or the
        // number itself if the page has no name or doesn't exist.
        const auto number = event.getValueOr<uint16_t>(VID_COUNT, 0);
        target = findPageOfNumber(context.source, number).getString(VID_NAME);
        if (target.empty()) target = quor::formatInteger(number);
    }
    return cause + ": " + effectText(effect, target);
}

void EventConversion::addLost(const Item& event, const Item& page) {
    String text = textOf(event);
    // Events of the shared page work everywhere, so they get no page name. On another page the
    // text ends with something like " (Screen 3)".
    if (page != shared) text += " (" + nameOf(page) + ")";
    if (std::ranges::count(lost, text) == 0) lost.push_back(text);
}

/// True if new setups have this event.
bool EventConversion::isUsual(const Item& event) const {
    const auto page = event.getParent().getValueOr<uint16_t>(VID_IDNUM, 0);
    return hasSame(findPageOfNumber(context.usual, page), event);
}

/// Removes the events of a new setup that the user has removed from the source.
void EventConversion::dropRemovedEvents() const {
    // The events are collected first, because removing them inside the loop would change the
    // children it walks over.
    std::vector<Item> removed;
    for (const Item ownPage : context.target.childRange(TID_SCREEN_PAGES)) {
        const auto number = ownPage.getValueOr<uint16_t>(VID_IDNUM, 0);
        const Item usual = findPageOfNumber(context.usual, number);
        // An event is removed only if the new source setup has it and the user's page doesn't. If
        // either page is missing, nothing shows that the user removed it, and it stays.
        const Item page = findPageOfNumber(context.source, number);
        for (const Item event : ownPage.childRange(TID_KEYPAD_EVENT))
            if (usual && page && hasSame(usual, event) && !hasSame(page, event)) removed.push_back(event);
    }
    for (Item& event : removed) event.remove();
}

/// Converts an event. False if the user loses something.
bool EventConversion::convert(const Item& event, const Item& ownPage) {
    const uint8_t key = keyOf(event);
    // Only button keys mean the same in both setups. A key raised by a channel can stand for
    // another channel in the target, so equal values there don't prove that the event exists.
    if (ownPage && !isRaisedByChannel(key) && hasSame(ownPage, event)) return true;
    // An event that can't be placed is no loss if new setups have it too, because the user didn't
    // add it.
    if (!ownPage || !hasPlace(event)) return isUsual(event);
    Item copy = context.appendCopy(event, ownPage);
    // The copy still has the source's key, which may belong to something else in the target.
    if (isRaisedByChannel(key)) copy.insertValueT<uint8_t>(VID_KEY_ID, keyFor(key));
    // The reference gets the name that users see, which can be that of the companion in other
    // units. This is the name that hasPlace has found in the target.
    if (Item reference = copy.findReferenceItem(RID_CHANNEL))
        reference.changeString(VID_NAME, targetName(event));
    return true;
}

// An event needs a cause and an effect that exist in the target. The cause is a channel or a
// button of the display. An effect on a channel needs just that channel, while others need
// configurable events and, for opening a screen, the page with that number.
bool EventConversion::hasPlace(const Item& event) const {
    const DisplayTypeInfo& display = context.targetType;
    const auto effect = event.getValueOr<EventEffectCode>(VID_EVENT_TYPE, EventEffectCode::None);
    const uint8_t key = keyOf(event);
    if (isRaisedByChannel(key)) {
        const String source = channelNameOf(gaugeOfKey(shared, key), RID_INPUT);
        // If no name is known for the channel, the event isn't refused here.
        if (!source.empty() && !context.target.findChild(TID_OUTPUT, source.toUtf8())) return false;
    } else if (!display.actionButtons.contains(key)) {
        return false;
    }
    if (event.findReferenceItem(RID_CHANNEL))
        return bool(context.target.findChild(TID_OUTPUT, targetName(event).toUtf8()));
    return display.hasConfigurableEvents &&
           (effect != EventEffectCode::OpenScreen ||
            findPageOfNumber(context.target, event.getValueOr<uint16_t>(VID_COUNT, 0)));
}

/// Returns the target's key for an event that a channel raises.
uint8_t EventConversion::keyFor(uint8_t key) {
    // Events with the same source key share one target key, and their gauge is copied only once.
    if (const auto known = keys.find(key); known != keys.end()) return known->second;
    const bool keepsKeys = firstUserEventKey(context.sourceType) == firstUserEventKey(context.targetType);
    // If both displays start their user keys at the same number, keys stay as they are. Otherwise
    // the search starts at the target's first user key and goes up to one not yet given out. With
    // first keys 200 and 210, source keys 200 and 205 both start at 210; the first gets 210 and
    // the next 211.
    uint8_t free = keepsKeys ? key : std::max(key, firstUserEventKey(context.targetType));
    const auto isTaken = [&] {
        return std::ranges::any_of(keys, [&](const auto& known) { return known.second == free; });
    };
    while (!keepsKeys && isTaken() && free < EventKey::None) ++free;
    // The search stops at this value when the keys run out. The exception leaves convertEvents, so
    // the remaining events aren't converted.
    if (free == EventKey::None) throw quor::Exception(translate("No more event slots available"));
    // A gauge that a new target setup has for this key must go, or two gauges would claim the same
    // key.
    if (Item own = gaugeOfKey(ownShared, free)) own.remove();
    if (const Item gauge = gaugeOfKey(shared, key)) {
        Item copy = context.appendCopy(gauge, ownShared);
        copy.insertValueT<uint8_t>(VID_KEY_ID, free);
        if (Item reference = copy.findReferenceItem(RID_INPUT))
            reference.changeString(VID_NAME, channelNameOf(gauge, RID_INPUT));
    }
    // The key is noted even if the source has no gauge for it, so later events with it get the
    // same number.
    return keys[key] = free;
}

} // namespace

void convertEvents(const ConversionContext& context) {
    EventConversion(context).run();
}
