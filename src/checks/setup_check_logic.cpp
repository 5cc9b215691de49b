/*
 * Finds logic channels and notifications that can't work as configured. The sensor type of an
 * output decides which check it gets. For a logic channel, the times are compared first, then each
 * condition is tested against the values that its input can have, and finally all conditions
 * together. The checks only report, except that a condition may be moved to the numeric member of
 * its input's family if the model may repair.
 */
#include "checks/setup_check_logic.h"

#include <algorithm>
#include <cmath>

#include "checks/channel_graph.h"
#include "checks/contradictions.h"
#include "features/logic/alarm_trigger_model.h"
#include "features/logic/logic_channel_info.h"
#include "features/logic/logic_condition_list.h"
#include "features/logic/notification_messages.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/logic_terms.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"

using quor::RCPtr;
using quor::String;
using quor::translate;
using quor::units::UnitID;

namespace {

// Checks a single logic channel. It keeps references to the model and the channel, so it must not
// outlive them; checkLogicChannel creates it for just one run.
class LogicChannelCheck {
  public:
    LogicChannelCheck(SetupCheckModel& model, SetupChannel& channel)
        : model(model), channel(channel), item(channel.item()), conditions(item) {}

    void run() {
        checkTiming();
        for (uint32_t row = 0; row < conditions.count(); ++row) {
            SetupChannel* const input = inputOf(row);
            // Rows without a usable input are skipped, as there is no range to compare with.
            if (!input || !input->unifiedChannel()) continue;
            if (model.mayRepair()) followInput(row, *input);
            // The input is fetched again, because followInput may have replaced it and the limit
            // has to be checked against the new one.
            if (SetupChannel* const present = inputOf(row)) checkLimit(row, *present);
        }
        // This looks at the conditions jointly, which the row checks can't: "above 5000" and
        // "below 3000" are each possible, but not both for the same input. It comes after the
        // loop, so that replaced inputs are taken into account.
        if (const RCPtr<SetupItem> input = findContradiction(readLogicChannelTerms(*item)))
            model.addWarning(
                about("Logic Channel '%0' is never on: no value of '%1' meets all conditions that "
                      "are joined by AND.")
                    .arg(itemDisplayName(*input)),
                item, false);
    }

  private:
    SetupChannel* inputOf(uint32_t row) const { return channelOfItem(conditions.input(row)); }
    quor::StringArgs about(const char* text) const { return translate(text).arg(itemDisplayName(*item)); }

    void checkTiming() {
        const LogicChannelInfo info(&channel);
        const double retrigger = info.retriggerSeconds();
        const double delay = info.preDelaySeconds();
        // A retrigger time of 0 is exempt from the comparison. Otherwise the delay must be
        // shorter: 1 s with a retrigger time of 2 s is fine, 2 s with 2 s gives one of the milder
        // texts, and 3 s with 2 s means that the channel doesn't trigger.
        if (retrigger == 0 || delay < retrigger) return;
        // The model of the alarm triggers may be absent; the general text is used then.
        const auto alarms = model.getSetup().findPart<AlarmTriggerModel>();
        const char* const text =
            delay > retrigger
                ? "Logic Channel '%1' will never trigger: 'Retrigger After' time (%2 [s]) is less than the "
                  "'Delay Before Trigger' time (%3 [s])."
            : alarms && alarms->isTrigger(&channel)
                ? "Logic Channel '%1' will trigger the alarm page but it will not trigger warning messages: "
                  "'Retrigger After' time (%2 [s]) is equal to the 'Delay Before Trigger' time (%3 [s])."
                : "Logic Channel '%1' may not display warning messages correctly: 'Retrigger After' time (%2 "
                  "[s]) is equal to the 'Delay Before Trigger' time (%3 [s]).";
        model.addWarning(about(text).arg(retrigger).arg(delay), item, false);
    }

    void followInput(uint32_t row, SetupChannel& input) {
        // The condition reads the first numeric member of its input's UnifiedChannel.
        UnifiedChannel* const family = input.ownFamily();
        SetupChannel* const number = family ? family->firstMatching(ChannelFlag::Numeric) : nullptr;
        // Nothing is to be done if the family has no numeric member or the input already is the
        // first one.
        if (!number || number == &input) return;
        conditions.setInput(row, number->item());
        // The change is reported only if the row really has the new input now.
        if (inputOf(row) != number) return;
        // A limit without units was meant in the display units of the former input. They are
        // written down before that link is forgotten, so that the limit keeps its meaning.
        if (conditions.limitUnits(row).isEmpty()) conditions.setLimitUnits(row, input.displayUnits());
        model.addWarning(about("Logic Channel '%0' input implicitly changed on row %1 (%2 => %3)")
                             .arg(row + 1)
                             .arg(input.name())
                             .arg(number->name()),
                         item, true);
    }

    void checkLimit(uint32_t row, SetupChannel& input) {
        if (!hasValueRange(input)) return;
        const Comparator comparator = conditions.comparator(row);
        const bool isRange = comparator != Comparator::Equal && comparator != Comparator::NotEqual;
        const ValueRange range = getValueRange(input);
        // Limits for equality get the range check only if they are out of reach. With values from
        // 0 to 100, "equal to 150" goes to checkRange, while "equal to 50" goes to checkRounding,
        // as the input might step over it.
        if (isRange || isBeyond(row, range))
            checkRange(row, range);
        else
            checkRounding(row, input, range);
    }

    /// True if no value of the input is close enough to the limit to count as equal.
    bool isBeyond(uint32_t row, const ValueRange& range) const {
        // With an open end, nothing can be called out of reach, so that equality is left to
        // checkRounding, which can do without a range.
        if (!range.low.isNumber() || !range.high.isNumber()) return false;
        const double limit = conditions.limit(row), tolerance = conditions.tolerance(row).value_or(0);
        // The tolerance widens the limit on both sides. For values up to 100, a limit of 101 with
        // a tolerance of 2 is still within reach, as 99 isn't above 100.
        return limit + tolerance < range.low.toDouble() || limit - tolerance > range.high.toDouble();
    }

    void checkRounding(uint32_t row, SetupChannel& input, const ValueRange& range) {
        const double limit = conditions.limit(row);
        const bool hasEnds = range.low.isNumber() && range.high.isNumber();
        // The limit may lie slightly outside the range and be reached only through its tolerance.
        // It is moved to the nearest end first, so that the search starts from a value that the
        // input can have.
        const double near = hasEnds ? std::clamp(limit, range.low.toDouble(), range.high.toDouble()) : limit;
        const double held = nearestPossibleValue(input, near);
        // If the input moves in steps of 0.5, the value nearest to 0.3 is 0.5. The difference of
        // 0.2 is reported without a tolerance, but accepted with one of 0.25.
        if (held == limit || std::abs(held - limit) <= conditions.tolerance(row).value_or(0)) return;
        // A value that can't be met makes "equal" false and "not equal" true for every input,
        // hence the two texts.
        const char* const text =
            conditions.comparator(row) == Comparator::Equal
                ? "Logic Channel '%0' condition will never fire due to floating point rounding errors (%1 vs "
                  "%2) on row %3"
                : "Logic Channel '%0' condition will always fire due to floating point rounding errors (%1 "
                  "vs "
                  "%2) on row %3";
        model.addWarning(about(text).arg(held).arg(limit).arg(row + 1), item, false);
    }

    void checkRange(uint32_t row, const ValueRange& range) {
        if (!range.low.isNumber() || !range.high.isNumber()) return;
        const double limit = conditions.limit(row), low = range.low.toDouble(), high = range.high.toDouble();
        // Comparing both ends is enough. An ordering comparison changes its result at most once
        // along the range, and equality gets here only with a limit outside it. With 0 to 100,
        // "above 120" is false at both ends and so in between; "above 50" differs and is fine.
        const bool firesAtLow = compareByOperator(low, conditions.comparator(row), limit);
        if (firesAtLow != compareByOperator(high, conditions.comparator(row), limit)) return;
        if (firesAtLow)
            model.addWarning(
                about("Logic Channel '%0' condition with limit %1 will always be active on row %2")
                    .arg(limit)
                    .arg(row + 1),
                item, false);
        else
            model.addWarning(
                about("Logic Channel '%0' condition with limit %1 will not fire for any possible "
                      "input value (%2 ... %3) on row %4")
                    .arg(limit)
                    .arg(low)
                    .arg(high)
                    .arg(row + 1),
                item, false);
    }

    SetupCheckModel& model;
    SetupChannel& channel;
    const RCPtr<SetupItem> item;
    // This must be declared after the item, since members are initialized in this order and the
    // list is built from it. Although the list is const, followInput can set inputs and units
    // through it.
    const LogicConditionList conditions;
};

/// Warns of messages that never appear.
void checkMessages(SetupCheckModel& model, const RCPtr<SetupItem>& notification) {
    const String name = itemDisplayName(*notification);
    // Both the condition and the input of each message are checked, even if the notification
    // itself is unused.
    for (const RCPtr<SetupItem>& message : notification->getGroup(TID_GROUP)->items())
        for (const uint16_t input : {RID_MESSAGE_CONDITION, RID_INPUT})
            if (const std::optional<LostChannel> lost = findLostChannel(*message, input))
                model.addError(translate("Notification '%0': Missing channel '%1'")
                                   .arg(name)
                                   .arg(withoutProgramEndings(lost->name)),
                               notification, false);
    const uint32_t count = NotificationMessages(notification).count();
    if (count > 0 && !isUsed(*notification)) {
        model.addWarning(
            translate("Notification '%0' never appears, as no gauge has it as its input.").arg(name),
            notification, false);
        // Hints on single rows would be of no use while the whole notification stays invisible.
        return;
    }
    for (uint32_t row = 0; row < count; ++row) {
        // The links of a message are found by their stored number, which starts at 0, and not by
        // their position. A row without such a group has no condition either.
        const RCPtr<SetupItem> links = notification->findLocal<uint16_t>(TID_GROUP, VID_IDNUM, uint16_t(row));
        if (!links || !links->hasReference(RID_MESSAGE_CONDITION))
            model.addWarning(
                translate("Notification '%0': The message on row %1 has no input, so that it never comes.")
                    .arg(name)
                    .arg(row + 1),
                notification, false);
    }
}

void checkLogicChannel(SetupCheckModel& model, const RCPtr<SetupItem>& item) {
    SetupChannel* const channel = channelOfItem(item);
    if (!item->getReference(RID_SENSOR))
        model.addError(
            translate("Logic Channel '%1' invalid sensor configuration.").arg(itemDisplayName(*item)), item,
            false);
    else if (channel && channel->flags() & ChannelFlag::Alarm)
        LogicChannelCheck(model, *channel).run();
}

} // namespace

void SetupCheckLogic::run() {
    for (const Item& item : dueItems(model.getSetup().getInfoItem()->findGroup(TID_OUTPUT))) {
        // The type is read from the reference, so that an output without a matching sensor simply
        // gets neither check.
        const uint16_t sensor = getReferenceTid(*item, RID_SENSOR);
        if (sensor == TID_ALARM) inspect(item, [&] { checkLogicChannel(model, item); });
        if (sensor == TID_ERROR_STRING) inspect(item, [&] { checkMessages(model, item); });
    }
}
