#pragma once

#include <map>
#include <optional>
#include <vector>

#include "features/events/timer_settings.h"
#include "features/events/trigger_choice.h"

/// Turns timers into others. What a timer's new kind lacks goes, and is remembered: who only had a look at
/// another kind finds all as it was.
class TimerKinds {
  public:
    /// One undo step. Throws as `TimerSettings::write`, and when the keys don't suffice for what comes back.
    /// That is forgotten then, so that the next try succeeds.
    void change(Channel& timer, TimerKind kind);
    /// Forgets timers that are gone.
    void tidy();

  private:
    struct Former {
        quor::GuardedPtr<Channel> timer;
        std::optional<TimerSettings> performance;
        quor::units::UnitID limitUnits; ///< in which the input was compared with its limits
        std::map<EventEffectCode, TriggerChoice> triggers;
    };
    Former& formerOf(Channel& timer);

    std::vector<Former> all;
};
