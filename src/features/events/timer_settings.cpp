/*
 * Reads the values of a timer channel into TimerSettings and writes them back, along with
 * ready-made configurations for distance and speed. Writing changes the kind first, which clears
 * the triggers and performance values that the new kind can't have, and then stores the values.
 * The configurations start from the present settings, replace what they need and write the result,
 * so that everything else about the timer stays.
 */
#include "features/events/timer_settings.h"

#include <algorithm>
#include <cmath>

#include "features/events/trigger_choice.h"
#include "features/events/trigger_summary.h"
#include "framework/base/translate.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"

using quor::RCPtr;
using quor::String;
using quor::translate;
using quor::units::UnitID;

namespace {

constexpr uint16_t startConditionInput = RID_INPUT + 1;

// A missing sensor gives 0, and that or any unfamiliar type counts as a countdown.
TimerKind kindOfTimer(const Channel& timer) {
    const RCPtr<SetupItem> sensor = timer.sensorItem();
    const auto kind = TimerKind(sensor ? sensor->getTid() : 0);
    return kind == TimerKind::Stopwatch || kind == TimerKind::Performance ? kind : TimerKind::CountDown;
}

// With the values deleted, `TimerSettings::read` falls back to its defaults, such as GreaterEqual
// and a limit of 0.
void removePerformanceValues(Channel& timer) {
    timer.setSource(RID_INPUT, nullptr);
    timer.setSource(startConditionInput, nullptr);
    for (const uint16_t vid : {VID_COMPARATOR, VID_COMPARATOR2, VID_LOW, VID_HIGH, VID_OPERATOR})
        timer.item()->deleteValue(vid);
}

void changeTimerKind(Channel& timer, TimerKind kind) {
    const RCPtr<SetupItem> sensor = timer.sensorItem();
    // Compares the sensor itself instead of `kindOfTimer`, which would also call a timer without a
    // sensor a countdown and so leave it without one.
    if (sensor && sensor->getTid() == uint16_t(kind)) return;
    // Has to be asked before the sensor changes, as the kind is derived from it.
    const bool wasPerformance = kindOfTimer(timer) == TimerKind::Performance;
    timer.changeSensorType(uint16_t(kind));
    for (const EventEffectCode effect : timerEffects)
        if (!hasTimerTrigger(timer.getSetup().getDisplayType(), kind, effect))
            clearTriggers(timer.item(), effect);
    if (wasPerformance) removePerformanceValues(timer);
}

// A removed channel and an input that was left empty both give a null pointer; `lost` tells them
// apart.
TimerInput readTimerInput(const Channel& timer, uint16_t number) {
    TimerInput input = timer.source(number);
    input.lost = findLostChannel(*timer.item(), number);
    return input;
}

/// Sets a changed input. `setSource` could replace an unchanged companion.
void changeTimerInput(Channel& timer, uint16_t number, const TimerInput& input) {
    const TimerInput present = readTimerInput(timer, number);
    // Comparing `lost` as well matters when both pointers are null: clearing an input whose
    // channel was removed still has to reach the timer.
    if (present != input || present.lost != input.lost) timer.setSource(number, input.get());
}

void writePerformanceValues(Channel& timer, const TimerSettings& settings) {
    changeTimerInput(timer, RID_INPUT, settings.input);
    changeTimerInput(timer, startConditionInput, settings.startCondition);
    SetupItem& item = *timer.item();
    item.changeValueT<Comparator>(VID_COMPARATOR, settings.startComparator);
    item.changeValueT<Comparator>(VID_COMPARATOR2, settings.stopComparator);
    item.changeValueT<double>(VID_LOW, settings.startLimit);
    item.changeValueT<double>(VID_HIGH, settings.stopLimit);
    item.changeValueT<TimerOperation>(VID_OPERATOR, settings.operation);
    // Compared only after the input is set, so that the check sees the units that the timer has
    // with its new input.
    if (timer.inputUnits() != settings.inputUnits) timer.setInputUnits(settings.inputUnits);
}

// Does nothing on other displays, or when the timer already has a reset trigger, so a trigger
// chosen by the user stays.
void ensureDefaultResetTrigger(Channel& timer) {
    if (timer.getSetup().getDisplayType().id != DISPLAY_KLX_JW7) return;
    if (TriggerSummary(timer.item(), EventEffectCode::Reset).summaryText().empty())
        setTimerResetKey(timer.item());
}

// Keeps the kind of the timer. As `write` stores the performance values only for that kind, the
// timer must be a performance timer already.
void configureOnSpeed(Channel& timer, const String& stepName, const UnitID& units, double from,
                      TimerOperation operation, double stopLimit) {
    TimerSettings settings = TimerSettings::read(timer);
    auto& channels = timer.getSetup().part<UnifiedChannelModel>();
    // Without such a channel, the timer keeps its present input.
    if (Channel* const speed = channels.findChannel("Speed Input", ChannelFlag::Numeric))
        settings.input = speed;
    settings.inputUnits = units;
    // Only for InputValue are both limits speeds; an integrated stop limit is a distance and says
    // nothing about braking. From 100 to 0 starts at <= 100 and stops at <= 0, from 50 to 100
    // starts at >= 50 and stops at >= 100, and from 0 to 100 starts at > 0.
    const bool isBraking = operation == TimerOperation::InputValue && stopLimit < from;
    // A car that stands still has already reached 0, so the timer has to start above it.
    settings.startComparator = isBraking   ? Comparator::LessEqual
                               : from == 0 ? Comparator::Greater
                                           : Comparator::GreaterEqual;
    settings.startLimit = from;
    settings.operation = operation;
    settings.stopComparator = isBraking ? Comparator::LessEqual : Comparator::GreaterEqual;
    settings.stopLimit = stopLimit;
    // The outer step joins the values and the reset trigger under one name.
    runAsStep(timer.getSetup(), stepName, [&] {
        settings.write(timer);
        ensureDefaultResetTrigger(timer);
    });
}

} // namespace

// The last case also takes unknown values, in line with `kindOfTimer`.
bool hasTimerTrigger(const DisplayTypeInfo& display, TimerKind kind, EventEffectCode effect) {
    const std::set<uint8_t>& effects = kind == TimerKind::Stopwatch     ? display.stopwatchTriggers
                                       : kind == TimerKind::Performance ? display.performanceTimerTriggers
                                                                        : display.countdownTriggers;
    return effects.contains(uint8_t(effect));
}

// An integrated speed in "m/s" gives "m". Integrated "km/h" doesn't end in "/s" and gives "∫km/h",
// as does any unit of another quantity with its own name after the sign. The other operations keep
// the units of the input.
String valueUnitsText(TimerOperation operation, const UnitID& inputUnits) {
    if (operation != TimerOperation::Integrated) return inputUnits.unit;
    String distance;
    if (inputUnits.quantity == "speed" && inputUnits.unit.EndsWith(L"/s", &distance)) return distance;
    return "∫" + inputUnits.unit;
}

// 0.25 s gives 250, and 70 s is capped at 65535 before the cast, which couldn't represent 70000.
// Zero, negative values and NaN give 0.
uint16_t adjustDeltaOfSeconds(double seconds) {
    return seconds > 0 ? uint16_t(std::nearbyint(std::min<double>(seconds * 1000, UINT16_MAX))) : 0;
}

TimerSettings TimerSettings::read(const Channel& timer) {
    const SetupItem& item = *timer.item();
    TimerSettings settings{.kind = kindOfTimer(timer)};
    // Passes the present value as the fallback, so a value that the item lacks keeps the default
    // of its member, such as 1000 for `adjustDelta`. The type to read is that of the member.
    const auto take = [&item]<class Value>(Value& value, uint16_t vid) {
        value = item.getValueOr<Value>(vid, value);
    };
    take(settings.hours, VID_HOURS);
    take(settings.minutes, VID_MINUTES);
    take(settings.seconds, VID_SECONDS);
    take(settings.milliseconds, VID_MILLISECS);
    take(settings.adjustDelta, VID_WORD);
    take(settings.startComparator, VID_COMPARATOR);
    take(settings.startLimit, VID_LOW);
    take(settings.operation, VID_OPERATOR);
    take(settings.stopComparator, VID_COMPARATOR2);
    take(settings.stopLimit, VID_HIGH);
    settings.input = readTimerInput(timer, RID_INPUT);
    settings.startCondition = readTimerInput(timer, startConditionInput);
    settings.inputUnits = timer.inputUnits();
    return settings;
}

void TimerSettings::write(Channel& timer) const {
    runAsStep(timer.getSetup(), translate("Modified Timer Channel"), [&] {
        // Comes first, because leaving the performance kind deletes values and sources; the values
        // below are then written for the new kind.
        changeTimerKind(timer, kind);
        SetupItem& item = *timer.item();
        item.changeValueT<uint8_t>(VID_HOURS, hours);
        item.changeValueT<uint8_t>(VID_MINUTES, minutes);
        item.changeValueT<uint8_t>(VID_SECONDS, seconds);
        item.changeValueT<uint16_t>(VID_MILLISECS, milliseconds);
        item.changeValueT<uint16_t>(VID_WORD, adjustDelta);
        // Other kinds skip these, or the values just removed with the performance kind would be
        // back.
        if (kind == TimerKind::Performance) writePerformanceValues(timer, *this);
        item.changeValueT<uint16_t>(VID_GAUGE, GAUGE_HIDDEN);
        addMonitorChannel(timer.item(), true);
    });
}

// A distance of 100 with "m/s" starts above 0 m/s and stops once the integrated speed reaches 100
// m.
void configureDistanceTimer(Channel& timer, double distance, const UnitID& speedUnits) {
    configureOnSpeed(timer, translate("Configure Distance Timer"), speedUnits, 0, TimerOperation::Integrated,
                     distance);
}

void configureSpeedTimer(Channel& timer, double from, double to, const UnitID& speedUnits) {
    configureOnSpeed(timer, translate("Configure Speed Timer"), speedUnits, from, TimerOperation::InputValue,
                     to);
}
