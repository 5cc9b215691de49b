#pragma once

#include <cstdint>

#include "features/events/event_effects.h"
#include "setup/channels/channel.h"
#include "setup/channels/logic_terms.h"
#include "setup/sensors/sensor_value_names.h"

/// The kinds of timers, with the type of their sensor as value.
enum class TimerKind : uint16_t {
    Stopwatch = TID_STOPWATCH,
    CountDown = TID_JW_TIMER_SSR,
    Performance = TID_PERFORMANCE_TIMER ///< starts and stops by conditions on its input
};

/// What a performance timer compares with its stop limit.
enum class TimerOperation : uint16_t { InputValue = 0, Summed = 1, Offset = 2, Integrated = 41 };

/// All effects that triggers can have on timers. Not every kind of timer has all of them.
inline constexpr EventEffectCode timerEffects[] = {EventEffectCode::Start,   EventEffectCode::Stop,
                                                   EventEffectCode::Reset,   EventEffectCode::StopUntilReset,
                                                   EventEffectCode::Toggle,  EventEffectCode::Increase,
                                                   EventEffectCode::Decrease};

/// True if buttons and channels of a display can have the effect on timers of this kind.
bool hasTimerTrigger(const DisplayTypeInfo& display, TimerKind kind, EventEffectCode effect);
/// Returns the units of the stop limit, such as "m" for an integrated "m/s".
quor::String valueUnitsText(TimerOperation operation, const quor::units::UnitID& inputUnits);
/// Converts seconds to the nearest `adjustDelta` that a timer can store.
uint16_t adjustDeltaOfSeconds(double seconds);

/// An input of a performance timer. `lost` is set if the channel was removed.
struct TimerInput : quor::GuardedPtr<Channel> {
    TimerInput(Channel* channel = nullptr) : GuardedPtr(channel) {}

    std::optional<LostChannel> lost;
};

/// All values of a timer, except for its name and its triggers.
struct TimerSettings {
    TimerKind kind = TimerKind::CountDown;

    // The start time of a countdown
    uint8_t hours = 0;
    uint8_t minutes = 0;
    uint8_t seconds = 0;
    uint16_t milliseconds = 0;
    uint16_t adjustDelta = 1000; ///< in milliseconds; the step for increasing and decreasing

    // The values of a performance timer
    TimerInput input;
    quor::units::UnitID inputUnits; ///< the units to which the input is converted
    Comparator startComparator = Comparator::GreaterEqual;
    double startLimit = 0;
    TimerInput startCondition; ///< optional; the timer doesn't start while this input is 0
    TimerOperation operation = TimerOperation::InputValue;
    Comparator stopComparator = Comparator::GreaterEqual;
    double stopLimit = 0;

    static TimerSettings read(const Channel& timer);
    /// Writes the values in one undo step. Throws a quor::Exception if the timer can't have these values.
    void write(Channel& timer) const;
};

// These functions configure a performance timer with the channel "Speed Input", in one undo step.

/// Measures the time from the start of the car until it has covered a distance. The distance is in miles if
/// the speed is in "mi/s".
void configureDistanceTimer(Channel& timer, double distance, const quor::units::UnitID& speedUnits);
/// Measures the time from one speed to another. If `to` is the lower one, that is the time of a braking.
void configureSpeedTimer(Channel& timer, double from, double to, const quor::units::UnitID& speedUnits);
