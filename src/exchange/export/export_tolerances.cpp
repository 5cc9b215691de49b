/*
 * Prepares the conditions of logic channels for a display that can't evaluate lost inputs or
 * tolerances. Conditions are stored in the sensor, but their inputs are references of the channel,
 * numbered from 1 in the order of the conditions. Each rewrite therefore changes both together,
 * and first makes sure that no other channel still relies on the same sensor. dropLostConditions
 * may write tolerances into the copy, so rewriteTolerances has to run after it.
 */
#include <cmath>
#include <unordered_map>

#include "exchange/export/export_steps.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/unique_name.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"
#include "setup/sensors/sensor_value_names.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::String;

namespace {

bool hasTolerances(const SetupItemAdaptor& sensor) {
    if (sensor.getTid() != TID_ALARM) return false;
    for (const SetupItemAdaptor& condition : sensor.childRange(TID_GROUP))
        if (condition.hasValue(VID_TOLERANCE)) return true;
    return false;
}

void setComparison(SetupItemAdaptor condition, Comparator comparator, double limit) {
    condition.insertValueT<Comparator>(VID_COMPARATOR, comparator);
    condition.insertValueT<double>(VID_DOUBLE, limit);
}

// Input numbers are one above the condition's position: the condition at position 0 reads
// reference 1. An empty input removes the reference, so that a shifted condition doesn't keep the
// input of its predecessor.
void setConditionInput(SetupItemAdaptor channel, uint32_t position, const SetupItemAdaptor& input) {
    const auto number = uint16_t(position + 1);
    if (input)
        channel.createReference(number, VID_NAME, input);
    else
        channel.removeReference(number);
}

/// Replaces the tolerances in a logic channel's conditions by limits. No other channel may use the channel's
/// sensor. Conditions are joined from the first to the last, without any precedence.
class ToleranceRewrite {
  public:
    ToleranceRewrite(SetupItemAdaptor contents, const SetupItemAdaptor& channel)
        : contents(std::move(contents)), channel(channel), sensor(channel.getReference(RID_SENSOR)) {}

    /// Returns true if a tolerance had an effect.
    bool run() {
        bool hasChanged = false;
        // The count is read again in each round because split() adds a condition. The added one
        // comes next, has no tolerance, and is left as it is.
        for (uint32_t position = 0; position < sensor.itemCount(TID_GROUP); ++position)
            hasChanged |= rewrite(position);
        return hasChanged;
    }

  private:
    bool rewrite(uint32_t position) {
        SetupItemAdaptor condition = sensor.getGroupItem(position);
        const auto tolerance = condition.getValueOr<double>(VID_TOLERANCE, NAN);
        // The tolerance goes even if the condition is otherwise kept, for example because it uses
        // another comparator. A missing tolerance is NAN, which fails the test for being above
        // zero just like 0 or a negative value.
        condition.deleteValue(VID_TOLERANCE);
        const auto comparator = condition.getValueOr<Comparator>(VID_COMPARATOR, Comparator::Less);
        const bool isInside = comparator == Comparator::Equal;
        if (!(tolerance > 0) || position >= RID_LAST_INPUT ||
            (!isInside && comparator != Comparator::NotEqual))
            return false;

        const auto limit = condition.getValueOr<double>(VID_DOUBLE, 0);
        if (isInside && maySplit(position)) {
            split(position, limit - tolerance, limit + tolerance);
        } else {
            // The arguments are evaluated first, so the new channel still gets the condition's
            // former input before the condition is pointed at the new channel. The condition then
            // only asks whether that channel differs from 0.
            setConditionInput(
                channel, position,
                addRangeChannel(input(position), isInside, limit - tolerance, limit + tolerance));
            setComparison(condition, Comparator::NotEqual, 0);
            condition.deleteValue(VID_UNITS);
        }
        return true;
    }

    SetupItemAdaptor input(uint32_t position) const { return channel.getReference(uint16_t(position + 1)); }

    /// True if the condition can be replaced by two. After "a or", the two would be evaluated as
    /// "(a or lower) and upper".
    bool maySplit(uint32_t position) const {
        // A split needs one more input, so the count must still be below RID_LAST_INPUT. At the
        // start or after "and" it keeps the meaning: "a and x = 50 or b" with a tolerance of 2
        // becomes "a and x >= 48 and x <= 52 or b", which gives the same from left to right.
        return sensor.itemCount(TID_GROUP) < RID_LAST_INPUT &&
               (position == 0 ||
                sensor.getGroupItem(position - 1).getValueOr<LogicOperator>(VID_LOGIC, LogicOperator::None) ==
                    LogicOperator::And);
    }

    void split(uint32_t position, double low, double high) {
        // Shifts the inputs behind the condition by one, from the last to the first so that none
        // is overwritten before it is read. Splitting position 1 of the inputs a, b, c gives a, b,
        // b, c, so both halves read b. This has to happen before the new condition is appended, as
        // the loop starts at the old count.
        for (uint32_t later = sensor.itemCount(TID_GROUP); later > position; --later)
            setConditionInput(channel, later, input(later - 1));
        SetupItemAdaptor lower = sensor.getGroupItem(position), upper = sensor.appendItem(TID_GROUP);
        VM5_moveItem(upper.storeItem(), position + 1);
        VM5_copyValue(VID_UNITS, lower.storeItem(), upper.storeItem());
        setComparison(lower, Comparator::GreaterEqual, low);
        setComparison(upper, Comparator::LessEqual, high);
        // The operator that joined the condition to the next one moves to the upper half, and must
        // be read before the lower half gets its "and".
        upper.insertValueT<LogicOperator>(VID_LOGIC,
                                          lower.getValueOr<LogicOperator>(VID_LOGIC, LogicOperator::None));
        lower.insertValueT<LogicOperator>(VID_LOGIC, LogicOperator::And);
    }

    /// Adds a logic channel that is true inside or outside a range.
    SetupItemAdaptor addRangeChannel(const SetupItemAdaptor& source, bool isInside, double low, double high) {
        const String name = makeUniqueName(
            {channel.getString(VID_NAME) + ":Tolerance."},
            [&](const String& tried) { return bool(contents.findChild(TID_OUTPUT, tried.toUtf8())); });
        // Two items are needed: a logic sensor with the two limits, and an output that refers to
        // it and holds the inputs. Both inputs are the same source, as each limit is a condition
        // of its own.
        SetupItemAdaptor logic = contents.appendItem(TID_ALARM), range = contents.appendItem(TID_OUTPUT);
        logic.setString(VID_NAME, uniqueSensorName(contents, name, TID_ALARM));
        logic.insertValueT<bool>(VID_AUTO, true);
        SetupItemAdaptor lower = logic.appendItem(TID_GROUP), upper = logic.appendItem(TID_GROUP);
        setComparison(lower, isInside ? Comparator::GreaterEqual : Comparator::LessEqual, low);
        lower.insertValueT<LogicOperator>(VID_LOGIC, isInside ? LogicOperator::And : LogicOperator::Or);
        setComparison(upper, isInside ? Comparator::LessEqual : Comparator::GreaterEqual, high);
        upper.insertValueT<LogicOperator>(VID_LOGIC, LogicOperator::None);

        range.setString(VID_NAME, name);
        range.insertValueT<SensorOutputType>(VID_OUTPUT_TYPE, SensorOutputType::Numeric);
        range.insertValueT<bool>(VID_AUTO, true);
        range.insertValueT<bool>(VID_HIDDEN, true);
        range.createReference(RID_SENSOR, VID_NAME, logic);
        for (const uint32_t position : {0, 1}) setConditionInput(range, position, source);
        return range;
    }

    SetupItemAdaptor contents;
    SetupItemAdaptor channel;
    SetupItemAdaptor sensor;
};

/// Returns conditions that are never true together.
LogicTerms impossibleTerms(const Setup& setup) {
    // Any input will do, since no value is both below 0 and at least 0. Without a suitable input
    // the list is empty, and writeTerms then leaves the channel without conditions.
    for (const RCPtr<SetupItem>& input : getChannelItems(setup))
        if (input->getTid() != TID_OUTPUT)
            return {{input, Comparator::Less, 0, {}, LogicOperator::And},
                    {input, Comparator::GreaterEqual, 0, {}}};
    return {};
}

// Replaces all conditions and inputs of the channel. The sensor must belong to this channel alone,
// and each term must have a limit.
void writeTerms(SetupItemAdaptor channel, const LogicTerms& terms) {
    SetupItemAdaptor sensor = channel.getReference(RID_SENSOR);
    const auto former = sensor.itemCount(TID_GROUP);
    sensor.setItemCount(TID_GROUP, terms.size());
    // Goes up to the larger count so that no old input is left over: with 5 former conditions and
    // 2 terms, references 1 to 5 are removed before 1 and 2 are set again.
    for (uint32_t position = 0; position < std::max<size_t>(former, terms.size()); ++position)
        channel.removeReference(uint16_t(position + 1));
    for (uint32_t position = 0; position < terms.size(); ++position) {
        const LogicTerm& term = terms[position];
        SetupItemAdaptor condition = sensor.getGroupItem(position);
        setComparison(condition, term.comparator, *term.limit);
        condition.insertValueT<LogicOperator>(VID_LOGIC, term.logic);
        condition.deleteValue(VID_UNITS);
        condition.deleteValue(VID_TOLERANCE);
        if (term.tolerance) condition.insertValueT<double>(VID_TOLERANCE, *term.tolerance);
        // The term's channel is an item of the open setup, so the reference is set by type and
        // name to reach its counterpart in the exported store.
        channel.setReferenceByText(uint16_t(position + 1), term.channel->getTid(), VID_NAME,
                                   term.channel->getString(VID_NAME));
    }
}

// Gives the channel a copy of its logic sensor, while other channels keep the shared one. The copy
// needs its own name, and must not carry the UUID of the original.
void giveOwnLogicSensor(const SetupItemAdaptor& contents, SetupItemAdaptor channel) {
    const SetupItemAdaptor shared = channel.getReference(RID_SENSOR);
    const String name = uniqueSensorName(contents, shared.getString(VID_NAME), TID_ALARM);
    SetupItemAdaptor copy = VM5_copyItem(shared.storeItem(), contents.storeItem());
    copy.setString(VID_NAME, name);
    copy.deleteValue(VID_UUID_STR);
    channel.createReference(RID_SENSOR, VID_NAME, copy);
}

} // namespace

void dropLostConditions(SetupExport& work) {
    for (const RCPtr<SetupItem>& channel : work.setup.getInfoItem()->getGroup(TID_OUTPUT)->items()) {
        if (getReferenceTid(*channel, RID_SENSOR) != TID_ALARM) continue;
        // The terms come from the open setup, and the result goes to the channel of the same name
        // in the copy.
        const LogicTerms terms = readLogicChannelTerms(*channel);
        if (std::ranges::none_of(terms, [](const LogicTerm& term) { return term.lostChannel.has_value(); }))
            continue;
        const SetupItemAdaptor exported =
            work.contents.findChild(TID_OUTPUT, channel->getUtf8String(VID_NAME));
        if (!exported.getReference(RID_SENSOR)) continue;
        // An input may be lost for this channel only, as other channels can use the same sensor
        // with inputs of their own.
        giveOwnLogicSensor(work.contents, exported);
        writeTerms(exported, evaluatedTerms(terms).value_or(impossibleTerms(work.setup)));
    }
}

void rewriteTolerances(SetupExport& work) {
    std::vector<SetupItemAdaptor> channels;
    std::unordered_map<Velmora5::ItemHandle, int> userCounts;
    // Collects the channels before changing anything, because the rewrite appends outputs to the
    // same item.
    for (const SetupItemAdaptor& channel : work.contents.childRange(TID_OUTPUT))
        if (const SetupItemAdaptor sensor = channel.getReference(RID_SENSOR); hasTolerances(sensor)) {
            channels.push_back(channel);
            ++userCounts[sensor.storeItem()];
        }
    for (const SetupItemAdaptor& channel : channels) {
        // All users but the last get a copy. With three channels on one sensor the count falls to
        // 2, 1 and 0: the first two copy the still unchanged sensor, and the third rewrites the
        // original.
        if (--userCounts[channel.getReference(RID_SENSOR).storeItem()] > 0)
            giveOwnLogicSensor(work.contents, channel);
        if (ToleranceRewrite(work.contents, channel).run())
            quor::logging::Log::writeInfo("Setup export: Refactored logic channel to use tolerance: ",
                                          channel.getUtf8String(VID_NAME));
    }
}
