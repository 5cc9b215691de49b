#pragma once

#include <optional>

#include "can/receive/can_signal_items.h"
#include "framework/units/number_kind.h"
#include "framework/units/unit_scaling.h"
#include "setup/channels/signal_numbers.h"

/// When a received signal's channel has which value: until its first frame comes, and how often they do.
class CanSignalTiming final : public CanSignalItems {
  public:
    static constexpr uint64_t largestRate = 2147483647;

    explicit CanSignalTiming(const CanSignalItems& signal) : CanSignalItems(signal) {}

    /// What stands for the number in the frame until the first one comes.
    std::optional<double> initialValue() const;
    void setInitialValue(double value) const;
    void clearInitialValue() const;
    /// What the channel makes of it, as users read and type it.
    std::optional<double> shownInitialValue() const;
    /// Its unit, unless the number is that of the frame.
    quor::units::NumberKind initialValueKind() const;
    /// "-" stands for none, and so does an empty text. False, and nothing changes, for what is no number.
    quor::String initialValueText() const;
    bool setInitialValueText(const quor::String& text) const;

    /// The message's period in milliseconds; 0 when it isn't known. A damaged file may hold any number.
    uint64_t rate() const;
    /// Answers a rate, or throws a quor::Exception for one above `largestRate`. Exports pass `rate` through
    /// it.
    uint32_t ensureRate(uint64_t milliseconds) const;
    /// Throws a quor::Exception that tells why the message can't have a rate.
    void checkRate(uint64_t milliseconds) const;
    /// For the whole message. Throws as `checkRate` does.
    void setRate(uint64_t milliseconds) const;
    /// For one source, in the caller's step.
    static void writeRate(SetupItem& source, uint64_t milliseconds);

  private:
    SignalScaling scaling() const;
};
