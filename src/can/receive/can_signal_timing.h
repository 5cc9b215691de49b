#pragma once

#include <optional>

#include "can/receive/can_signal_items.h"
#include "framework/units/number_kind.h"
#include "framework/units/unit_scaling.h"
#include "setup/channels/signal_numbers.h"

/// The value that a received signal has before its first frame, and the period of its frames.
class CanSignalTiming final : public CanSignalItems {
  public:
    static constexpr uint64_t largestRate = 2147483647;

    explicit CanSignalTiming(const CanSignalItems& signal) : CanSignalItems(signal) {}

    /// The number that is used before the first frame, not yet converted. Empty if there is none.
    std::optional<double> initialValue() const;
    void setInitialValue(double value) const;
    void clearInitialValue() const;
    /// Returns the initial value as users read and type it.
    std::optional<double> shownInitialValue() const;
    /// Returns the unit of `shownInitialValue`.
    quor::units::NumberKind initialValueKind() const;
    /// `shownInitialValue` as a text, or "-" if there is none. The setter returns false for invalid texts.
    quor::String initialValueText() const;
    bool setInitialValueText(const quor::String& text) const;

    /// Returns the message's period in milliseconds; 0 if unknown. A damaged file may have any number.
    uint64_t rate() const;
    /// Returns the given rate, or throws a quor::Exception if it is above `largestRate`.
    uint32_t ensureRate(uint64_t milliseconds) const;
    /// Throws a quor::Exception with the reason if the message can't have this rate.
    void checkRate(uint64_t milliseconds) const;
    /// Sets the rate of the whole message. Throws the same exceptions as `checkRate`.
    void setRate(uint64_t milliseconds) const;
    /// Writes the rate of a single source. The caller makes the undo step.
    static void writeRate(SetupItem& source, uint64_t milliseconds);

  private:
    SignalScaling scaling() const;
};
