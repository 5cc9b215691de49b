/*
 * Loads and saves the lists inside sensors and channels: conditions, messages, bitmap states, CAN
 * signals and cases. One function serves both directions, and the archive's mode decides whether
 * entries are appended or read. References go into the file by the target's name and are bound
 * again by that name when loading. Some lists are split between a sensor and its channel, and the
 * index of the entry ties the two halves together. Old entries are removed before new ones are
 * appended, and settings kept in the first entry are loaded after the list.
 */
#include "setup/sensors/sensor_lists.h"

#include <string_view>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"

using quor::Archive;
using quor::ArchiveScope;
using quor::ArchiveSection;
using quor::String;

namespace {

/// Loads or saves the entries of an item, each as an element. Loading appends new entries.
template <class Exchange>
void exchangeEntries(Archive& archive, std::string_view elementName, SetupItemAdaptor item,
                     Exchange exchange) {
    ArchiveSection element(elementName, archive);
    // When loading, the number of entries is unknown, so the loop runs until `next` finds no
    // further element. When saving, the item count ends it.
    for (uint32_t index = 0; archive.isLoading() || index < item.itemCount(TID_GROUP); ++index) {
        // Must come before `appendItem`, or loading would leave an extra empty entry at the end.
        if (!element.next()) return;
        exchange(archive.isLoading() ? item.appendItem(TID_GROUP) : item.getGroupItem(index), index);
    }
}

/// The name and the TID of a reference's target. Files omit the TID of channels.
struct NamedTarget {
    String name;
    uint16_t tid = TID_OUTPUT;

    bool isChannel() const { return tid == TID_OUTPUT; }
};

// Prefers the target's present name. If the target doesn't exist, the name kept in the reference
// is used, so saving doesn't lose it. The TID comes from the reference in both cases, and without
// a reference the name is empty.
NamedTarget findNamedTarget(const SetupItemAdaptor& item, uint16_t number) {
    const SetupItemAdaptor reference = item.findReferenceItem(number);
    if (!reference) return {};
    const SetupItemAdaptor target = item.getReference(number);
    return {(target ? target : reference).getString(VID_NAME),
            reference.getValueOr<uint16_t>(VID_REF, TID_OUTPUT)};
}

/// Loads or saves a reference as an element that contains the target's name.
void exchangeReference(Archive& archive, SetupItemAdaptor item, uint16_t number,
                       std::string_view elementName) {
    NamedTarget target;
    if (!archive.isLoading()) target = findNamedTarget(item, number);
    // Returns before the element is opened, so a missing reference leaves no trace in the file.
    if (!archive.isLoading() && target.name.empty()) return;
    const ArchiveScope element(elementName, archive);
    if (!element) return;
    // Loading must ask for the type each time, because it can't know whether the file has one. The
    // TID of a channel stays in place as the default.
    if (archive.isLoading() || !target.isChannel()) archive.serializeAttribute("type", target.tid);
    archive.serialize(target.name);
    if (archive.isLoading() && !target.name.empty())
        item.setReferenceByText(number, target.tid, VID_NAME, target.name);
}

// The timing applies to the whole sensor but is stored in its first condition. Without conditions
// there is no place for it, and nothing is loaded or saved.
void exchangeConditionTiming(Archive& archive, const SetupItemAdaptor& sensor) {
    SetupItemAdaptor first = sensor.getGroupItem(0);
    if (!first) return;
    LogicConditionProperties properties;
    properties.preDelay.exchange(archive, first, "pre_delay");
    properties.retriggerTime.exchange(archive, first, "retrigger_time");
}

// As with the timing of conditions, the first state holds these settings for the whole sensor, so
// it must exist before they are loaded.
void exchangeSelfTest(Archive& archive, const SetupItemAdaptor& sensor) {
    SetupItemAdaptor first = sensor.getGroupItem(0);
    if (!first) return;
    BitmapStateProperties properties;
    properties.selfTestDelay.exchange(archive, first, "self_test_delay");
    properties.selfTestIconIndex.exchange(archive, first, "self_test_icon_index");
}

/// Returns the channel's entry for a message. Creates it when loading.
SetupItemAdaptor messageEntry(const Archive& archive, SetupItemAdaptor channel, uint32_t message) {
    const auto number = static_cast<uint16_t>(message);
    if (archive.isLoading()) {
        SetupItemAdaptor entry = channel.appendItem(TID_GROUP);
        entry.insertValueT<uint16_t>(VID_IDNUM, number);
        return entry;
    }
    // Searches by the stored number, as the channel's entries needn't be in the order of the
    // messages. The result is an empty adaptor if the channel has none for this message.
    for (const SetupItemAdaptor entry : channel.childRange(TID_GROUP))
        if (entry.getValueTP<uint16_t>(VID_IDNUM) == number) return entry;
    return {};
}

/// Loads or saves the graphic of a state by its file name.
void exchangeGraphic(Archive& archive, SetupItemAdaptor channel, uint32_t state) {
    // The state belongs to the sensor, but its graphic is a reference of the channel. The
    // reference number computed from the state's index is the link between them.
    const uint16_t number = bitmapStateGraphicRid(state);
    String fileName;
    if (!archive.isLoading()) fileName = channel.getReference(number).getString(VID_FILE_NAME);
    archive.serializeElement("graphic", fileName);
    if (archive.isLoading()) channel.setReferenceByText(number, TID_BITMAP, VID_FILE_NAME, fileName);
}

// Each case takes one reference number from RID_INPUT upwards; the highest one used is
// RID_LAST_INPUT - 1.
constexpr uint32_t maximumCases = RID_LAST_INPUT - RID_INPUT;

/// Returns the number of the channel's reference to the input of a case.
uint16_t caseInputRid(uint32_t index) {
    // Throws instead of running on into numbers beyond the inputs. When loading, the cases before
    // this one are already in the channel.
    if (index >= maximumCases)
        throw quor::Exception(quor::translate("A channel can't have more than %0 cases.").arg(maximumCases));
    return static_cast<uint16_t>(RID_INPUT + index);
}

void exchangeCase(Archive& archive, SetupItemAdaptor channel, SetupItemAdaptor entry, uint32_t index) {
    const uint16_t number = caseInputRid(index);
    NamedTarget input;
    double output = 0;
    if (!archive.isLoading()) {
        input = findNamedTarget(channel, number);
        // A case without a stored output gets its index, so the third case saves 2. Loading stores
        // the number explicitly.
        output = entry.getValueOr<double>(VID_DOUBLE, index);
    }
    archive.serializeAttribute("in", input.name);
    if (archive.isLoading() || !input.isChannel()) archive.serializeAttribute("in_type", input.tid);
    archive.serializeAttribute("out", output);
    if (archive.isLoading()) {
        entry.insertValueT<double>(VID_DOUBLE, output);
        // A case without an input name keeps its entry and output but gets no reference.
        if (!input.name.empty()) channel.setReferenceByText(number, input.tid, VID_NAME, input.name);
    }
}

} // namespace

SetupItemAdaptor appendLogicCondition(SetupItemAdaptor sensor) {
    const uint16_t count = sensor.itemCount(TID_GROUP);
    // The operator of a condition links it to the next one, and the last has None. Appending to a
    // single condition therefore turns its operator into And, while the new one ends the chain.
    if (count > 0) sensor.getGroupItem(count - 1).insertValueT<LogicOperator>(VID_LOGIC, LogicOperator::And);
    SetupItemAdaptor condition = sensor.appendItem(TID_GROUP);
    condition.insertValueT<double>(VID_DOUBLE, 0);
    condition.insertValueT<Comparator>(VID_COMPARATOR, Comparator::Less);
    condition.insertValueT<LogicOperator>(VID_LOGIC, LogicOperator::None);
    return condition;
}

void exchangeLogicConditions(Archive& archive, SetupItemAdaptor sensor) {
    // Saving writes the timing ahead of the list. Loading has to wait until the end, because the
    // list is rebuilt in between and the first condition must exist to receive the timing.
    if (!archive.isLoading()) exchangeConditionTiming(archive, sensor);
    if (const ArchiveScope conditions("conditions", archive); conditions) {
        // Clears inside the element's scope, so an archive without "conditions" keeps the present
        // ones.
        if (archive.isLoading()) sensor.setItemCount(TID_GROUP, 0);
        exchangeEntries(archive, "condition", sensor, [&](SetupItemAdaptor condition, uint32_t) {
            LogicConditionProperties properties;
            properties.comparator.exchangeNamed(archive, condition, "comparator", comparatorToText,
                                                comparatorFromText);
            properties.limit.exchange(archive, condition, "limit");
            properties.logic.exchangeNamed(archive, condition, "logic", logicToText, logicFromText);
        });
    }
    if (archive.isLoading()) exchangeConditionTiming(archive, sensor);
}

void exchangeNotificationMessages(Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor channel) {
    // Texts and formats live in the sensor, the inputs in the channel's entries. Both are cleared
    // together, even if the archive has no "items", so no entry of the channel is left without its
    // message.
    if (archive.isLoading()) {
        sensor.setItemCount(TID_GROUP, 0);
        channel.setItemCount(TID_GROUP, 0);
    }
    const ArchiveScope items("items", archive);
    if (!items) return;
    exchangeEntries(archive, "item", sensor, [&](SetupItemAdaptor message, uint32_t index) {
        NotificationMessageProperties properties;
        properties.message.exchange(archive, message, "message");
        properties.format.exchange(archive, message, "format");
        // The index becomes the entry's number when loading and finds it again when saving.
        const SetupItemAdaptor entry = messageEntry(archive, channel, index);
        exchangeReference(archive, entry, RID_MESSAGE_CONDITION, "input");
        exchangeReference(archive, entry, RID_INPUT, "label_input");
    });
}

SetupItemAdaptor addBitmapSelectorState(SetupItemAdaptor sensor, double value) {
    SetupItemAdaptor state = sensor.appendItem(TID_GROUP);
    state.insertValueT<double>(VID_DOUBLE, value);
    // Writes the times as explicit zeros, so a new state has all three values from the start.
    for (const uint16_t time : {VID_DURATION, VID_ON_TIME, VID_OFF_TIME}) state.insertValueT<double>(time, 0);
    return state;
}

void exchangeBitmapStates(Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor channel) {
    if (archive.isLoading()) {
        // Must run before the states are removed, since their count tells which graphics the
        // channel holds. Otherwise old graphics would remain and could show up with new states.
        for (uint32_t state = 0; state < sensor.itemCount(TID_GROUP); ++state)
            channel.removeReference(bitmapStateGraphicRid(state));
        sensor.setItemCount(TID_GROUP, 0);
    } else {
        exchangeSelfTest(archive, sensor);
    }
    if (const ArchiveScope items("items", archive); items) {
        exchangeEntries(archive, "item", sensor, [&](SetupItemAdaptor state, uint32_t index) {
            BitmapStateProperties properties;
            properties.value.exchange(archive, state, "value");
            properties.onTime.exchange(archive, state, "on_time");
            properties.offTime.exchange(archive, state, "off_time");
            properties.maximumDuration.exchange(archive, state, "max_duration");
            exchangeGraphic(archive, channel, index);
        });
    }
    // Loaded last, when the first state exists again. If the list is empty, the settings are
    // dropped.
    if (archive.isLoading()) exchangeSelfTest(archive, sensor);
}

void exchangeCanOutputSignals(Archive& archive, SetupItemAdaptor channel) {
    // Signals are entries of the channel itself, and each holds its own input reference, so
    // removing the entries is enough here. This also happens if the archive has no "signals".
    if (archive.isLoading()) channel.setItemCount(TID_GROUP, 0);
    const ArchiveScope signals("signals", archive);
    if (!signals) return;
    exchangeEntries(archive, "signal", channel, [&](SetupItemAdaptor signal, uint32_t) {
        CanOutputSignalProperties properties;
        properties.dataType.exchange(archive, signal, "data_type");
        properties.bytePosition.exchange(archive, signal, "byte_pos");
        properties.multiplier.exchange(archive, signal, "multiplier");
        properties.offset.exchange(archive, signal, "offset");
        properties.units.exchange(archive, signal, "units");
        exchangeReference(archive, signal, RID_INPUT, "input");
    });
}

void exchangeCases(Archive& archive, SetupItemAdaptor channel) {
    if (archive.isLoading()) {
        // The input references sit beside the entries, not in them. They have to go first, while
        // the count still tells how many there are; a case without an input name would otherwise
        // inherit an old input.
        for (uint32_t index = 0; index < channel.itemCount(TID_GROUP); ++index)
            channel.removeReference(caseInputRid(index));
        channel.setItemCount(TID_GROUP, 0);
    }
    // The "case" elements stand directly in the current element, without an enclosing list element
    // as for the other lists.
    exchangeEntries(archive, "case", channel, [&](SetupItemAdaptor entry, uint32_t index) {
        exchangeCase(archive, channel, entry, index);
    });
}
