/*
 * Follows and changes the links between channels: where a channel gets its values, which items
 * read it, and what happens to both sides when it is removed. Sources are found by following
 * RID_INPUT upwards, and readers through the referrers of an item. Walks along these links
 * remember the items they have met, because stored references can form a loop. Removing a channel
 * first settles everything that still needs its references, then removes the item, and finally
 * looks at its source, which may be removed in the same way.
 */
#include "setup/channels/channel_links.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <optional>
#include <unordered_set>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/lap_speeds.h"
#include "setup/model/can_port_items.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_item_walker.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/can_identifiers.h"
#include "setup/store/reference_labels.h"

using quor::RCPtr;

namespace {

/// Returns the items that contain channels: loggers and other equipment, and the setup's info item.
std::vector<RCPtr<SetupItem>> channelHolders(const Setup& setup) {
    std::vector<RCPtr<SetupItem>> holders;
    for (const uint16_t tid : setup.getLoggerTypeList())
        for (const RCPtr<SetupItem>& equipment : setup.getRoot()->findGroup(tid)->items())
            holders.push_back(equipment);
    holders.push_back(setup.getInfoItem());
    return holders;
}

/// True if the item is computed from the channel, or from one of its companions.
bool isComputedFrom(SetupItem& item, const SetupItem& channel) {
    // A path that ends at a companion counts as much as one that ends at the channel, so
    // setSourceItem refuses both.
    return isReachable(item, channel) ||
           std::ranges::any_of(std::array{RID_RAW_COMPANION, RID_REVERT_COMPANION}, [&](uint16_t number) {
               const RCPtr<SetupItem> companion = getXref(channel, number);
               return companion && isReachable(item, *companion);
           });
}

// Expects the reference, not the reader, which is its parent. A reference without a number reads
// as 0. Gauges aren't consumers here; isShownByGauge finds those.
bool isConsumption(const SetupItem& reference) {
    return reference.getParent()->getTid() == TID_OUTPUT &&
           isInputNumber(reference.getValueOr<uint16_t>(VID_RID, 0));
}

// Without a stored flag the channel counts as a time. An average lap speed is none, whatever its
// flag says.
bool isLapTime(const SetupItem& channel) {
    return !isAverageLapSpeed(channel) && channel.getBool(VID_BOOL, true);
}

bool isFrozen(const SetupItem& channel) {
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    return sensor && sensor->getTid() == TID_FREEZE;
}

/// Notes for the readers of a channel which signal of a CAN database it shows: an import that brings the
/// signal again gives it back to them. Those of the value in other units are readers of the channel, too.
void noteLostSignal(SetupItem& channel) {
    if (isReferenceBroken(channel, RID_INPUT)) return; // it shows nothing any more
    std::vector<RCPtr<SetupItem>> references = channel.getReferrers();
    if (const RCPtr<SetupItem> shown = getXref(channel, RID_UNITS_COMPANION))
        std::ranges::copy(shown->getReferrers(), std::back_inserter(references));
    // Without readers there is nobody to give the signal back to, so the source needn't be looked
    // up.
    if (references.empty()) return;

    // The channel may itself be a companion. Its owner has the name that is compared with that of
    // the source below.
    const RCPtr<SetupItem> owner = ownerOfCompanion(&channel), source = getRootSourceItem(owner);
    const quor::String identity = source->getString(VID_IDENTIFIER);
    const std::optional<quor::CanId> id = readCanId(*source, canOutputId);
    // If the message's name is secret, the signal may be one of several.
    const bool isKnown = id && identity.view().find(L'.') != std::wstring_view::npos &&
                         channelBaseName(*source) == channelBaseName(*owner);
    const quor::String signal =
        isKnown ? ReferenceLabels::signalOnPort(uint32_t(getCanPort(source)), *id, identity) : quor::String();
    // An empty signal deletes an older note, so that a reader doesn't keep one that no longer
    // fits.
    for (const RCPtr<SetupItem>& reference : references)
        signal.empty() ? reference->deleteValue(VID_IDENTIFIER)
                       : reference->changeString(VID_IDENTIFIER, signal);
}

/// Returns the item behind a chain of frozen channels. Null if they form a loop.
RCPtr<SetupItem> findFrozenItem(const SetupItem& channel) {
    std::unordered_set<RCPtr<SetupItem>> known;
    RCPtr<SetupItem> item = InputModifierChain::skipModifiers(channel.getReference(RID_INPUT));
    // Each step goes behind the modifiers and then to the next frozen channel. If A freezes B and
    // B freezes a speed, A yields the speed. If A and B freeze each other, the walk from A meets
    // B, A and B again, and the second B ends it with null. A chain without an input at its end
    // gives null, too.
    while (item && isFrozen(*item)) {
        if (!known.insert(item).second) return nullptr;
        item = InputModifierChain::skipModifiers(item->getReference(RID_INPUT));
    }
    return item;
}

void removeAllStages(SetupItem& item) {
    for (const uint16_t number : getReferenceNumbers(item)) removeStages(item, number);
}

/// Makes predefined readers of a channel read its source instead, if they have the source's name.
void returnToReaders(const RCPtr<SetupItem>& source, SetupItem& channel) {
    for (const RCPtr<SetupItem>& shown :
         {RCPtr<SetupItem>(&channel), getXref(channel, RID_UNITS_COMPANION)}) {
        if (!shown) continue;
        // getConsumers returns a list of its own, so setReference may change the referrers during
        // the loop.
        for (const RCPtr<SetupItem>& reader : getConsumers(*shown)) {
            if (!reader->isPredefined() || channelBaseName(*reader) != channelBaseName(*source)) continue;
            // A reader can use the channel for several inputs, and each of them has to move to the
            // source.
            for (const uint16_t number : getReferenceNumbers(*reader))
                if (reader->getReference(number) == shown) reader->setReference(number, source);
        }
    }
}

bool isEvent(const SetupItem& user) {
    return user.getTid() == TID_KEYPAD_EVENT || user.getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_EVENT;
}

/// True if a gauge shows the channel's text, or the graphic that it selects, or if an event acts on the text.
/// All others need the number.
bool needsText(const SetupItem& reference) {
    constexpr std::array textGauges{GAUGE_TEXT_INPUT, GAUGE_TEXT_HISTORY, GAUGE_TXT_MSG};
    const RCPtr<SetupItem> user = reference.getParent();
    const auto gauge = user->getValueOr<uint16_t>(VID_GAUGE, 0);
    const auto number = reference.getValueOr<uint16_t>(VID_RID, 0);
    // In a bitmap gauge, RID_INPUT selects the graphic. Its other references get the number.
    if (gauge == GAUGE_BITMAP) return number == RID_INPUT;
    // For an event the reference number doesn't matter. A text gauge needs the text only through
    // RID_CHANNEL, so its other references get the number.
    return isEvent(*user) || (number == RID_CHANNEL && std::ranges::count(textGauges, gauge) != 0);
}

/// See `useNumbers`.
void useNumber(SetupItem& reference) {
    const RCPtr<SetupItem> user = reference.getParent();
    const auto number = reference.getValueOr<uint16_t>(VID_RID, 0);
    // Links between a channel and its companions must stay as they are. The test relies on their
    // numbers lying between these two, with both ends included.
    const bool isOfFamily = number >= RID_RAW_COMPANION && number <= RID_REVERT_COMPANION;
    if (reference.getValueOr<uint16_t>(VID_REF, 0) != TID_OUTPUT || isOfFamily) return;
    // A reference finds its channel by the stored name, so a new name leads it elsewhere, and the
    // lookups below already see the new target.
    const auto lead = [&](const quor::String& name) { reference.changeString(VID_NAME, name); };
    // A name that finds nothing may be that of a number whose channel now has no separate text.
    // Without the suffix it can find the channel itself, so this has to come before the next
    // lookup.
    if (!user->getReference(number)) lead(withoutSuffix(reference.getString(VID_NAME), ChannelSuffix::value));
    const RCPtr<SetupItem> channel = user->getReference(number);
    const RCPtr<SetupItem> value = channel ? getXref(*channel, RID_RAW_COMPANION) : nullptr;
    if (value && !needsText(reference)) lead(value->getString(VID_NAME));
}

/// Makes everything that uses the number behind a text wait for the channel itself, which may come back as a
/// number. If it comes back as a text, they get its number again.
void returnNumber(const SetupItem& channel) {
    const RCPtr<SetupItem> text = getXref(channel, RID_SENSOR_OUTPUT);
    // The link has to hold in both directions: users move only if this channel is the number
    // behind that very text.
    if (text && getXref(*text, RID_RAW_COMPANION) == &channel) redirectUsers(channel, *text);
}

/// Visits everything that is computed from some items. In `finished`, each item comes after its dependants.
class DependantWalk {
  public:
    // Goes depth first with a stack of its own instead of recursion. If B reads A and C reads B, a
    // start at A finishes C, then B, then A.
    void visitFrom(const RCPtr<SetupItem>& start) {
        enter(start);
        while (!open.empty()) {
            Visit& visit = open.back();
            if (visit.next < visit.consumers.size()) {
                // The call can grow `open` and so invalidate `visit`. The counter is advanced and
                // the item copied before that, and `visit` isn't used afterwards.
                enter(visit.consumers[visit.next++]);
            } else {
                finished.push_back(visit.item);
                open.pop_back();
            }
        }
    }
    std::vector<RCPtr<SetupItem>> finished;

  private:
    struct Visit {
        RCPtr<SetupItem> item;
        std::vector<RCPtr<SetupItem>> consumers;
        size_t next = 0;
    };

    void enter(RCPtr<SetupItem> item) {
        // Lists an item once even if several paths lead to it, and ends loops. Within a loop, the
        // order of `finished` can't hold for all items.
        if (!known.insert(item).second) return;
        // The consumers must be read first, because the next line moves the item away.
        std::vector<RCPtr<SetupItem>> consumers = getConsumers(*item);
        open.push_back({std::move(item), std::move(consumers)});
    }

    std::vector<Visit> open; // the innermost is the last one
    // Kept between calls of visitFrom, so items that several starts have in common are not
    // repeated.
    std::unordered_set<RCPtr<SetupItem>> known;
};

} // namespace

std::vector<RCPtr<SetupItem>> getChannelItems(const Setup& setup) {
    std::vector<RCPtr<SetupItem>> items;
    for (const RCPtr<SetupGroup>& group : getChannelGroups(setup))
        std::ranges::copy(group->items(), std::back_inserter(items));
    return items;
}

std::vector<RCPtr<SetupGroup>> getChannelGroups(const Setup& setup) {
    const std::vector<RCPtr<SetupItem>> holders = channelHolders(setup);
    std::vector<RCPtr<SetupGroup>> groups;
    // The type is the outer loop: groups of the first type come from all holders before those of
    // the second. Holders without such a group are skipped.
    for (const uint16_t tid : channelTids)
        for (const RCPtr<SetupItem>& holder : holders)
            if (RCPtr<SetupGroup> group = holder->findGroup(tid)) groups.push_back(std::move(group));
    return groups;
}

// The channel must not be null. One without an input is its own root. In a loop, the result is the
// first item met twice: if A reads B and B reads A, a start at A returns A, not null as in
// findFrozenItem.
RCPtr<SetupItem> getRootSourceItem(const RCPtr<SetupItem>& channel) {
    std::unordered_set<RCPtr<SetupItem>> known;
    RCPtr<SetupItem> item = channel;
    while (known.insert(item).second) {
        const RCPtr<SetupItem> input = item->getReference(RID_INPUT);
        if (!input) break;
        item = input;
    }
    return item;
}

void setSourceItem(const RCPtr<SetupItem>& channel, uint16_t number, const RCPtr<SetupItem>& source) {
    InputModifierChain chain(channel, number);
    if (chain.source() == source) return;
    // Asks whether the new source depends on the channel. If B is computed from A, making B the
    // source of A would close a loop. The check comes before the change, so the old source stays
    // if it throws.
    if (source && isComputedFrom(*source, *channel))
        throw quor::Exception(
            quor::translate("Can't set a source channel that would cause a circular reference"));
    chain.setSource(source);
}

void setDirectInput(SetupItem& reader, uint16_t number, const RCPtr<SetupItem>& channel) {
    // If the channel is the source already, the stages before it stay. A null channel doesn't
    // leave here, so its stages are removed as well.
    if (channel && InputModifierChain(&reader, number).source() == channel) return;
    removeStages(reader, number);
    reader.setReference(number, channel);
}

void chooseSourceItem(const RCPtr<SetupItem>& channel, uint16_t number, const RCPtr<SetupItem>& source) {
    // Null is handled apart: it is passed to the chain even if there is no source yet, where
    // setSourceItem would return early.
    if (source) return setSourceItem(channel, number, source);
    InputModifierChain chain(channel, number);
    chain.setSource(nullptr);
}

// A reader appears once for each input that refers to the item, so it can be in the list twice.
std::vector<RCPtr<SetupItem>> getConsumers(const SetupItem& item) {
    std::vector<RCPtr<SetupItem>> consumers;
    for (const RCPtr<SetupItem>& reference : item.getReferrers())
        if (isConsumption(*reference)) consumers.push_back(reference->getParent());
    return consumers;
}

bool isShownByGauge(const SetupItem& channel) {
    return std::ranges::any_of(channel.getReferrers(), [](const RCPtr<SetupItem>& reference) {
        // The reference must lie within a gauge, and the gauge on a page. The page for all screens
        // doesn't count.
        const RCPtr<SetupItem> page = reference->findAncestorOfTid(TID_GAUGE)
                                          ? reference->findAncestorOfTid(TID_SCREEN_PAGES)
                                          : nullptr;
        return page && page->getValueOr<uint16_t>(VID_IDNUM, 0) != PAGE_ALL_SCREENS;
    });
}

bool isOutputDriver(const SetupItem& item) {
    const auto type = item.getTid() == TID_GAUGE ? item.getValueOr<uint16_t>(VID_GAUGE, 0) : 0;
    return type == GAUGE_LOW_SIDE_DRIVER || type == GAUGE_PWM_DRIVER;
}

std::vector<RCPtr<SetupItem>> withDependants(std::span<const RCPtr<SetupItem>> items) {
    DependantWalk walk;
    for (const RCPtr<SetupItem>& item : items) walk.visitFrom(item);
    // The walk finishes dependants first. Reversed, each item comes before what is computed from
    // it, unless they form a loop: C, B, A becomes A, B, C.
    std::ranges::reverse(walk.finished);
    // A member of a local object isn't moved by a plain return, so without std::move the list
    // would be copied.
    return std::move(walk.finished);
}

void redirectUsers(const SetupItem& channel, const SetupItem& target) {
    const quor::String name = target.getString(VID_NAME);
    // Cross-references keep their names, since they link the channels themselves. References
    // inside the target are left out, or the target would come to read itself.
    for (const RCPtr<SetupItem>& reference : channel.getReferrers())
        if (reference->getParent()->getTid() != TID_XREF && reference->hasValue(VID_NAME) &&
            !reference->isDescendantOf(target))
            reference->setString(VID_NAME, name);
}

void useNumbers(const RCPtr<SetupItem>& item) {
    SetupItemWalker{.tid = TID_REFERENCE}.walk(item, [](const auto& reference) { useNumber(*reference); });
}

// Starts from one text and treats its readers wherever they are, while useNumbers treats the
// references within an item.
void leaveNumberToUsers(const SetupItem& text) {
    for (const RCPtr<SetupItem>& reference : text.getReferrers()) useNumber(*reference);
}

bool redirectEvents(const SetupItem& channel, const SetupItem& target) {
    // A list of its own, so updateReference can change the channel's referrers during the loop.
    // The result tells whether there was an event at all.
    std::vector<RCPtr<SetupItem>> references = channel.getReferrers();
    std::erase_if(references, [](const auto& reference) { return !isEvent(*reference->getParent()); });
    for (const RCPtr<SetupItem>& reference : references) updateReference(*reference, target);
    return !references.empty();
}

void removeStages(SetupItem& channel, uint16_t number) {
    // An item that is a modifier itself is left alone, as its input is part of a chain.
    if (InputModifierChain::kindOf(channel) == InputModifierChain::Kind::None)
        InputModifierChain(&channel, number).clear();
}

void removeInput(SetupItem& channel, uint16_t number) {
    removeStages(channel, number);
    channel.removeReference(number);
    std::vector<uint16_t> numbers = getReferenceNumbers(channel);
    // Closes the gap in ascending order, so that each number moves into a free place. With inputs
    // 1 to 4 and input 2 removed, 3 becomes 2, then 4 becomes 3. In the other order, 4 would
    // become 3 while the old 3 still exists.
    std::ranges::sort(numbers);
    for (const uint16_t later : numbers)
        if (later > number) channel.findReferenceItem(later)->insertValueT<uint16_t>(VID_RID, later - 1);
}

void removeChannelItem(SetupItem& channel) {
    if (!channel.isValid()) return;
    // The scope lasts until the function returns, so it also covers the source that may be removed
    // at the end.
    const SetupUndoScope scope(channel,
                               quor::translate("Remove channel %0").arg(channel.getString(VID_NAME)));
    removeAllStages(channel);
    for (uint32_t input = 0; input < channel.itemCount(TID_CHANNEL); ++input)
        removeAllStages(*channel.itemAt(TID_CHANNEL, input));
    removeOwnSensor(channel);
    // Has to be read before the channel is removed, as it is needed afterwards.
    const RCPtr<SetupItem> source = channel.getReference(RID_INPUT);
    // The display needs a predefined source even without readers.
    const bool staysWithoutReader = source && source->isPredefined() && !channel.isPredefined();
    if (staysWithoutReader) returnToReaders(source, channel);
    // This step and the next read the channel's referrers and companions, so both must come before
    // the removal.
    returnNumber(channel);
    noteLostSignal(channel);
    channel.remove();
    // Only after the removal does the channel no longer count as a consumer of its source. A CAN
    // source then goes too if nothing else reads it and no gauge shows it. The call repeats this
    // for the source's own source.
    if (source && source->isValid() && isCanItem(*source) && !staysWithoutReader &&
        !source->hasReferrer(isConsumption) && !isShownByGauge(*source))
        removeChannelItem(*source);
}

int getCanPort(const RCPtr<SetupItem>& channel) {
    const RCPtr<SetupItem> root = getRootSourceItem(channel);
    // The result is an int so that -1 can say that the values don't come from CAN.
    if (!root->isValid() || !isCanItem(*root)) return -1;
    // A port stored in the item itself takes precedence over that of its parent.
    if (const std::optional<uint8_t> port = root->getValueTP<uint8_t>(VID_CAN_PORT)) return *port;
    return getCanPortOfItem(*root->getParent());
}

bool isShownAsTime(const SetupItem& channel) {
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    // A channel without a sensor gives 0 and is decided by its flags.
    switch (sensor ? sensor->getTid() : 0) {
        case TID_ETA_SSR:
        case TID_TIME_OF_DAY:
            return true;
        case TID_LAP_TIME_SSR:
            return isLapTime(channel);
        case TID_FREEZE: {
            // A frozen value is shown like the item behind it. That item isn't frozen itself, so
            // the call goes only one level deeper. A loop or a missing input gives false.
            const RCPtr<SetupItem> source = findFrozenItem(channel);
            return source && isShownAsTime(*source);
        }
        default:
            return computeChannelFlags(channel) & ChannelFlag::Timer;
    }
}
