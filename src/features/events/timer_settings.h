#pragma once

#include <cstdint>

#include "features/events/event_effects.h"
#include "setup/channels/channel.h"
#include "setup/channels/logic_terms.h"
#include "setup/sensors/sensor_value_names.h"

/// By the TID of the timer's sensor.
enum class TimerKind : uint16_t {
    Stopwatch = TID_STOPWATCH,
    CountDown = TID_JW_TIMER_SSR,
    Performance = TID_PERFORMANCE_TIMER ///< runs from one condition on its input to another
};

/// What a performance timer compares with its stop limit.
enum class TimerOperation : uint16_t { InputValue = 0, Summed = 1, Offset = 2, Integrated = 41 };

/// All that triggers can do to timers of one kind or another.
inline constexpr EventEffectCode timerEffects[] = {EventEffectCode::Start,   EventEffectCode::Stop,
                                                   EventEffectCode::Reset,   EventEffectCode::StopUntilReset,
                                                   EventEffectCode::Toggle,  EventEffectCode::Increase,
                                                   EventEffectCode::Decrease};

/// Whether buttons and channels of a display can have an effect on timers of a kind.
bool hasTimerTrigger(const DisplayTypeInfo& display, TimerKind kind, EventEffectCode effect);
/// The units of the stop limit: "m" for an integrated "m/s".
quor::String valueUnitsText(TimerOperation operation, const quor::units::UnitID& inputUnits);
/// The nearest that a timer can hold.
uint16_t adjustDeltaOfSeconds(double seconds);

/// What a performance timer reads. A channel that is gone is waited for until another one, or none, is set.
struct TimerInput : quor::GuardedPtr<Channel> {
    TimerInput(Channel* channel = nullptr) : GuardedPtr(channel) {}

    std::optional<LostChannel> lost;
};

/// All values of a timer but its name and its triggers. Read them, change some, and write them back.
struct TimerSettings {
    TimerKind kind = TimerKind::CountDown;

    // The time that a countdown starts from
    uint8_t hours = 0;
    uint8_t minutes = 0;
    uint8_t seconds = 0;
    uint16_t milliseconds = 0;
    uint16_t adjustDelta = 1000; ///< in milliseconds: by which triggers increase and decrease the time

    // Of a performance timer
    TimerInput input;
    quor::units::UnitID inputUnits; ///< to which the input is converted
    Comparator startComparator = Comparator::GreaterEqual;
    double startLimit = 0;
    TimerInput startCondition; ///< if there is one, it mustn't be 0 either
    TimerOperation operation = TimerOperation::InputValue;
    Comparator stopComparator = Comparator::GreaterEqual;
    double stopLimit = 0;

    static TimerSettings read(const Channel& timer);
    /// One undo step, all or nothing. Another kind removes the triggers and values that it hasn't. The timer
    /// gets a monitor gauge, so that it runs while no screen shows it. Throws a quor::Exception for a kind
    /// that the display lacks, and for an input that is computed from the timer.
    void write(Channel& timer) const;
};

// Both set a performance timer up on the channel "Speed Input", in one undo step; without that channel the
// input stays. Where triggers hold for all screens, a timer that nothing resets gets the reset button.

/// From the moment that the car moves until it has covered a distance, which is in the units of the speed
/// times one second.
void configureDistanceTimer(Channel& timer, double distance, const quor::units::UnitID& speedUnits);
/// From one speed to another.
void configureSpeedTimer(Channel& timer, double from, double to, const quor::units::UnitID& speedUnits);
