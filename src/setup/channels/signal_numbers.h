#pragma once

#include <optional>
#include <vector>

#include "framework/units/unit_id.h"
#include "framework/units/unit_scaling.h"
#include "setup/model/setup_item.h"

// The initial value of a signal and the numbers in its filters are stored as raw numbers, before the
// channel's conversion. Users see and enter them as values of the channel.

/// Returns the conversion from raw numbers to values of the channel. Nothing if the channel isn't received
/// directly, or if the conversion isn't just a factor and an offset.
std::optional<quor::units::UnitScaling> receivedScaling(const SetupItem& channel);
/// Returns the conversion from raw numbers to the units in which the channel is shown.
std::optional<quor::units::UnitScaling> shownScaling(const quor::RCPtr<SetupItem>& channel);
bool isReceivedDirectly(const SetupItem& channel);

/// Returns the channel that gets the filtered value. Null if there is none, as for the filters of a gauge.
quor::RCPtr<SetupItem> readerOfFilter(const quor::RCPtr<SetupItem>& filter);

/// The conversion between raw numbers and values of a channel.
struct SignalScaling {
    quor::units::UnitScaling scaling;
    quor::units::UnitID units;
    bool isReciprocal = false; ///< the factor is divided by the number

    double valueOf(double number) const;
    double numberFor(double value) const;

    bool operator==(const SignalScaling&) const = default;
};
/// Returns the conversion of a channel. Nothing if users see the raw numbers.
std::optional<SignalScaling> signalScaling(const SetupItem& channel);

/// Returns the conversion to the units in which the channel is shown.
SignalScaling shownSignalScaling(const quor::RCPtr<SetupItem>& channel);

/// Returns the items that store raw numbers for a channel: its filters, and its source if no other channel
/// reads the source.
std::vector<quor::RCPtr<SetupItem>> numberHolders(const quor::RCPtr<SetupItem>& channel);
/// Adapts the numbers of such an item to another conversion.
void convertNumbers(const quor::RCPtr<SetupItem>& holder, const SignalScaling& former,
                    const SignalScaling& now);
/// Adapts the numbers of an item to a changed conversion of the channel.
void keepReceivedNumbers(const quor::RCPtr<SetupItem>& channel, const quor::RCPtr<SetupItem>& holder,
                         const SignalScaling& former);
