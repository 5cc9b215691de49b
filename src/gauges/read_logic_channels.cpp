/*
 * Writes down the conditions of the logic channels that a copied item reads, and later compares
 * them with the channels of the same names in a setup. Both sides build their text with
 * conditionsOf, so the comparison is one of plain strings, and a change to the format makes texts
 * that were stored before it differ. The store gets a TID_ALARM item per channel name, with the
 * text as its comment and the names of the readers as TID_GAUGE children.
 */
#include "gauges/read_logic_channels.h"

#include <algorithm>

#include "framework/base/name_list.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"

using quor::String;

namespace {

using Item = quor::RCPtr<SetupItem>;
using Items = std::vector<Item>;

// The kind of a channel shows in what its RID_SENSOR reference leads to.
bool isLogicChannel(const SetupItem& item) {
    return item.getTid() == TID_OUTPUT && getReferenceTid(item, RID_SENSOR) == TID_ALARM;
}

void addOnce(Items& items, const Item& item) {
    if (std::ranges::find(items, item) == items.end()) items.push_back(item);
}

Items childrenOf(const SetupItem& item, uint16_t tid) {
    const quor::RCPtr<SetupGroup> group = item.findGroup(tid);
    return group ? group->items() : Items();
}

/// Also those of its entries, such as the lines of a graph or the conditions of an LED rule, and of the
/// selectors that choose its graphics.
Items logicChannelsOf(const Item& item) {
    // The list of readers grows while the loop goes through it. Hence the index instead of
    // iterators, and a copy of the pointer in the loop, which stays valid when the vector
    // reallocates. As addOnce refuses duplicates, items that refer to each other can't keep it
    // running.
    Items channels, readers{item};
    for (size_t index = 0; index < readers.size(); ++index) {
        const Item reader = readers[index];
        for (const Item& reference : childrenOf(*reader, TID_REFERENCE)) {
            const Item target = reader->getReference(reference->getValueOr<uint16_t>(VID_RID, 0));
            // Modifiers may stand between the reader and its channel, so the channel behind them
            // is what counts.
            const Item read = InputModifierChain::skipModifiers(target);
            if (!read || read->getTid() != TID_OUTPUT) continue;
            if (isLogicChannel(*read)) addOnce(channels, read);
            // A selector is a channel too, but what matters is what it reads itself.
            if (getReferenceTid(*read, RID_SENSOR) == TID_BITMAP_SEL) addOnce(readers, read);
        }
        for (const uint16_t tid : {TID_GROUP, TID_CONDITION})
            for (const Item& entry : childrenOf(*reader, tid)) addOnce(readers, entry);
    }
    return channels;
}

/// The same in whatever units each setup has the channel.
String termText(const Item& channel, uint16_t input, const LogicTerm& term) {
    // The limit is stored in the unit of this input, so each input needs its own lookup. Without a
    // unit, the numbers stay as they are.
    const quor::units::Unit* const unit =
        channel->getSetup().getUnitSystem()->findUnit(ChannelLimits{channel.get(), input, {}}.units());
    const quor::units::UnitScaling toRoot = unit ? unit->scaling.inverse() : quor::units::UnitScaling();
    constexpr int digits = 6; // conversions cut off the others
    const Item source = InputModifierChain::skipModifiers(term.channel);
    // A channel that no longer exists still tells its name, if the term has kept it.
    String text = source ? source->getString(VID_NAME) : term.lostChannel.value_or(LostChannel()).name;
    text += " " + comparisonOperatorSymbol(term.comparator) + " " +
            quor::formatDouble(toRoot.apply(term.limit.value_or(0)), 'g', digits);
    // A tolerance is a difference, so it takes the slope without the offset: 9 °F are 5 °C, with
    // no 32 subtracted.
    if (takesTolerance(term.comparator))
        text += " +- " + quor::formatDouble(toRoot.m * term.tolerance.value_or(0), 'g', digits);
    return text;
}

/// With those of the logic channels that it reads; empty for a channel of another kind.
String conditionsOf(const Item& channel) {
    if (!isLogicChannel(*channel)) return {};
    String text;
    // Works like the list of readers above: logic channels found in the terms are appended and get
    // their own line later. A change deep in such a chain therefore changes the text of the first
    // channel as well.
    Items told{channel};
    for (size_t index = 0; index < told.size(); ++index) {
        const Item logic = told[index];
        const LogicTerms terms = readLogicChannelTerms(*logic);
        for (size_t place = 0; place < terms.size(); ++place) {
            // The operator between two terms is stored with the first of them.
            if (place > 0) text += " " + logicOperatorName(terms[place - 1].logic) + " ";
            text += termText(logic, uint16_t(RID_INPUT + place), terms[place]);
            const Item source = InputModifierChain::skipModifiers(terms[place].channel);
            if (source && isLogicChannel(*source)) addOnce(told, source);
        }
        const SetupItemAdaptor first =
            SetupItemAdaptor(logic.get()).getReference(RID_SENSOR).getItem(TID_GROUP, 0);
        // With a delay of 500, a VID_LONG of 0 and a latch, the line ends in "; 500; 0; latch".
        // Values that are missing count as 0.
        text += "; " + quor::formatInteger(first.getValueOr<uint16_t>(VID_TIME_DELAY_MS, 0)) + "; " +
                quor::formatInteger(first.getValueOr<uint32_t>(VID_LONG, 0)) +
                (logic->getBool(VID_LATCH, false) ? "; latch\n" : "\n");
    }
    return text;
}

} // namespace

void storeLogicChannels(const Item& reader, const SetupItemAdaptor& copies) {
    for (const Item& channel : logicChannelsOf(reader)) {
        const std::string name = channel->getUtf8String(VID_NAME), user = reader->getUtf8String(VID_NAME);
        SetupItemAdaptor copy = copies.findChild(TID_ALARM, name);
        // The conditions are written once per name. Further readers of the same channel only add
        // their names.
        if (!copy) {
            copy = SetupItemAdaptor(copies).appendItem(TID_ALARM);
            copy.setUtf8(VID_NAME, name);
            copy.setString(VID_COMMENT, conditionsOf(channel));
        }
        if (!copy.findChild(TID_GAUGE, user)) copy.appendItem(TID_GAUGE).setUtf8(VID_NAME, user);
    }
}

quor::StringList changedLogicChannels(const SetupItemAdaptor& copies, const Setup& setup) {
    quor::StringList texts;
    for (const SetupItemAdaptor copy : copies.childRange(TID_ALARM)) {
        const String name = copy.getString(VID_NAME);
        const Item channel = setup.findChannelItem(name);
        if (!channel) continue;
        const String conditions = conditionsOf(channel);
        if (conditions == copy.getString(VID_COMMENT)) continue;
        quor::StringList readers;
        for (const SetupItemAdaptor reader : copy.childRange(TID_GAUGE))
            readers.push_back(reader.getString(VID_NAME));
        // The text of a logic channel has at least the part behind its terms, so an empty one
        // means that the name belongs to a channel of another kind.
        texts.push_back((conditions.empty() ? quor::translate("%0 is no logic channel in this setup: %1")
                                            : quor::translate("%0 has other conditions in this setup: %1"))
                            .arg(name)
                            .arg(quor::listOfNames(readers)));
    }
    return texts;
}
