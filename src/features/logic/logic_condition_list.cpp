/*
 * Edits the conditions of a logic channel, whose data is split: comparator, limit, units,
 * tolerance and operator are in a group of the channel's sensor, while the compared channels are
 * references in the channel's own item. Only the position links the two, so adding, removing and
 * setting inputs must keep both in step. Value setters return early if nothing changes and
 * otherwise go through editOwnSensor, which hands them the sensor to write to. Changes of an input
 * go through runAsStep instead.
 */
#include "features/logic/logic_condition_list.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "features/leds/led_setup.h"
#include "features/logic/logic_channel_info.h"
#include "features/logic/sensor_entries.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_links.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup_group.h"
#include "setup/sensors/sensor_lists.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::translate;
using quor::units::UnitID;

namespace {

// Positions are turned into input ids, so the limit must change together with the last of these
// ids.
static_assert(LogicConditionList::mostConditions == RID_LAST_INPUT);

// Position 0 gives RID_INPUT and position 3 gives RID_INPUT + 3.
uint16_t conditionInputNumber(uint32_t position) {
    return static_cast<uint16_t>(RID_INPUT + position);
}

/// Throws if a channel can't have so many inputs.
void requireConditionSlot(const SetupItem& channel, uint32_t position) {
    if (position >= LogicConditionList::mostConditions)
        throw NoFreeAlarmSlotsException(channel.getString(VID_NAME));
}

// Makes the delays of `next` equal to those of `first`. A delay that `first` lacks is deleted from
// `next`, so that no old value there comes into force.
void handOverDelays(const SetupItem& first, SetupItem& next) {
    for (const uint16_t vid : {VID_TIME_DELAY_MS, VID_LONG}) {
        if (first.hasValue(vid))
            next.setInteger(vid, first.getInteger(vid));
        else if (next.hasValue(vid))
            next.deleteValue(vid);
    }
}

} // namespace

LogicConditionList::LogicConditionList(const LogicChannelInfo& info) : channel(info.channelItem()) {}

uint32_t LogicConditionList::count() const {
    return channel ? countSensorEntries(*channel) : 0;
}

RCPtr<SetupItem> LogicConditionList::conditionAt(uint32_t position) const {
    return channel ? getSensorEntry(*channel, position) : nullptr;
}

// ---- Inputs

RCPtr<SetupItem> LogicConditionList::input(uint32_t position) const {
    // The sensor may hold more conditions than a channel has inputs. Without the smaller bound, a
    // position of 64 or more would be turned into an id beyond the inputs.
    if (position >= std::min(count(), mostConditions)) return nullptr;
    return channel->getReference(conditionInputNumber(position));
}

void LogicConditionList::setInput(uint32_t position, const RCPtr<SetupItem>& newInput) const {
    if (position >= count() || !newInput || !newInput->isValid()) return;
    // A channel can't be its own input, and setting the present input again would only add an
    // empty undo step.
    if (isSameChannel(*channel, *newInput) || newInput == input(position)) return;
    // This may throw, so it comes before the step begins and anything is changed.
    requireConditionSlot(*channel, position);
    runAsStep(channel->getSetup(), translate("Set condition input channel"), [&] {
        setSourceItem(channel, conditionInputNumber(position), newInput);
        // Stages are looked up by input number, so those of the former channel would otherwise
        // apply to the new one.
        removeStages(*channel, conditionInputNumber(position));
    });
}

// ---- Values

template <class Value>
Value LogicConditionList::read(uint32_t position, uint16_t vid, Value fallback) const {
    const RCPtr<SetupItem> condition = conditionAt(position);
    // The fallback serves both for a missing condition and for a condition that doesn't store the
    // value.
    return condition ? condition->getValueOr<Value>(vid, fallback) : fallback;
}

template <class Value>
void LogicConditionList::write(uint32_t position, uint16_t vid, Value value, const char* stepName) const {
    if (position >= count()) return;
    editOwnSensor(*channel, translate(stepName), [&](SetupItem& sensor) {
        // The condition is fetched by position from the sensor passed in, because an item obtained
        // earlier may belong to the shared sensor.
        sensor.itemAt(TID_GROUP, position)->insertValueT<Value>(vid, value);
    });
}

Comparator LogicConditionList::comparator(uint32_t position) const {
    return read(position, VID_COMPARATOR, Comparator::Less);
}

void LogicConditionList::setComparator(uint32_t position, Comparator newComparator) const {
    // A condition without a stored comparator reads as `Less`, so setting `Less` on it writes
    // nothing.
    if (newComparator == comparator(position)) return;
    write(position, VID_COMPARATOR, newComparator, "Set logic condition comparison operator");
}

double LogicConditionList::limit(uint32_t position) const {
    return read(position, VID_DOUBLE, 0.0);
}

void LogicConditionList::setLimit(uint32_t position, double newLimit) const {
    // NaN differs from every number, itself included, so the comparison alone would let it through
    // to be stored.
    if (std::isnan(newLimit) || newLimit == limit(position)) return;
    write(position, VID_DOUBLE, newLimit, "Set logic condition limit value");
}

UnitID LogicConditionList::limitUnits(uint32_t position) const {
    const RCPtr<SetupItem> condition = conditionAt(position);
    return condition ? UnitID::fromText(condition->getString(VID_UNITS)) : UnitID();
}

void LogicConditionList::setLimitUnits(uint32_t position, const UnitID& units) const {
    // The position is tested here because this setter doesn't go through write(), which does so
    // for the others.
    if (position >= count() || units == limitUnits(position)) return;
    editOwnSensor(*channel, translate("Set alarm limit units"), [&](SetupItem& sensor) {
        sensor.itemAt(TID_GROUP, position)->setString(VID_UNITS, units.toText());
    });
}

std::optional<double> LogicConditionList::tolerance(uint32_t position) const {
    // NaN stands for a missing value, so 0 remains a tolerance that can be told apart from none.
    const double stored = read(position, VID_TOLERANCE, std::nan(""));
    return std::isnan(stored) ? std::nullopt : std::optional(stored);
}

void LogicConditionList::setTolerance(uint32_t position, std::optional<double> newTolerance) const {
    constexpr const char* stepName = "Set logic condition tolerance value";
    // A blank grid cell arrives as NaN. It has to become an empty optional before the comparison,
    // since NaN would never equal the present state.
    if (newTolerance && std::isnan(*newTolerance)) newTolerance.reset();
    // Two empty optionals are equal, so clearing a position that has no condition also ends here.
    // The deletion below depends on that, as it doesn't test the position.
    if (newTolerance == tolerance(position)) return;
    if (newTolerance) return write(position, VID_TOLERANCE, *newTolerance, stepName);
    editOwnSensor(*channel, translate(stepName),
                  [&](SetupItem& sensor) { sensor.itemAt(TID_GROUP, position)->deleteValue(VID_TOLERANCE); });
}

LogicOperator LogicConditionList::logic(uint32_t position) const {
    return read(position, VID_LOGIC, LogicOperator::None);
}

void LogicConditionList::setLogic(uint32_t position, LogicOperator newLogic) const {
    if (newLogic == logic(position)) return;
    write(position, VID_LOGIC, newLogic, "Set logic condition logical operator");
}

// ---- Adding and removing

RCPtr<SetupItem> LogicConditionList::addCondition() const {
    if (!channel) return nullptr;
    // The count before the change is the position that the new condition will get.
    const uint32_t position = count();
    requireConditionSlot(*channel, position);
    editOwnSensor(*channel, translate("Add alarm condition (%0)").arg(channel->getString(VID_NAME)),
                  [](SetupItem& sensor) { appendLogicCondition(&sensor); });
    return conditionAt(position);
}

void LogicConditionList::removeConditions(std::vector<uint32_t> positions) const {
    // The loop below needs positions that exist, without duplicates and from the highest down,
    // because each removal moves the later conditions up.
    if (channel) positions = entriesToRemove(*channel, std::move(positions));
    if (!channel || positions.empty()) return;

    const quor::String stepName = positions.size() == 1 ? translate("Remove alarm condition (%0)")
                                                        : translate("Remove alarm conditions (%0)");
    editOwnSensor(*channel, stepName.arg(channel->getString(VID_NAME)), [&](SetupItem& sensor) {
        const RCPtr<SetupGroup> conditions = sensor.getGroup(TID_GROUP);
        for (const uint32_t position : positions) {
            // Both delays are stored in the first condition and would vanish with it. If 0 and 1
            // of three conditions are removed, 1 goes first, so the former condition 2 then stands
            // at 1 and receives the delays.
            if (position == 0 && conditions->count() > 1)
                handOverDelays(*conditions->itemAt(0), *conditions->itemAt(1));
            conditions->remove(position);
            // The input must go with its condition, or the later conditions would compare the
            // wrong channels.
            removeInput(position);
        }
        // The last condition has no successor to be joined to. Removing the second from "first And
        // second" leaves the first with `None`.
        if (const RCPtr<SetupItem> last = conditions->lastItem())
            last->changeValueT<LogicOperator>(VID_LOGIC, LogicOperator::None);
    });
}

/// Removes an input. The inputs after it move up.
void LogicConditionList::removeInput(uint32_t position) const {
    // Conditions beyond the limit have no input id, so there is nothing to remove.
    if (position >= mostConditions) return;
    const uint16_t removed = conditionInputNumber(position);
    removeStages(*channel, removed);
    for (const RCPtr<SetupItem>& reference : channel->getGroup(TID_REFERENCE)->items()) {
        const auto number = reference->getValueOr<uint16_t>(VID_RID, 0);
        if (number == removed)
            reference->remove();
        else if (number > removed && isInputNumber(number))
            reference->insertValueT<uint16_t>(VID_RID, number - 1);
    }
}
