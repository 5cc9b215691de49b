#pragma once

#include <optional>
#include <vector>

#include "framework/units/unit_id.h"
#include "framework/units/unit_scaling.h"
#include "setup/model/setup_item.h"

// The filters of a received or measured signal, and its initial value, are applied before the channel's
// conversion. So files store their numbers as in the CAN frame, or as the analogue input measures them. Users
// see and enter them as values of the channel.

/// Returns the conversion from these numbers to values of the channel. Nothing if the channel isn't received
/// directly, or if the conversion isn't just a factor and an offset. For a channel with texts, the numbers
/// aren't converted.
std::optional<quor::units::UnitScaling> receivedScaling(const SetupItem& channel);
/// Returns the conversion from these numbers to the units in which the channel is shown.
std::optional<quor::units::UnitScaling> shownScaling(const quor::RCPtr<SetupItem>& channel);
bool isReceivedDirectly(const SetupItem& channel);

/// Returns the channel that gets the filtered value. Null if there is none, as for the filters of a gauge.
quor::RCPtr<SetupItem> readerOfFilter(const quor::RCPtr<SetupItem>& filter);

/// The conversion between the numbers of a signal and the values of its channel, with the channel's units.
struct SignalScaling {
    quor::units::UnitScaling scaling;
    quor::units::UnitID units;
    bool isReciprocal = false; ///< the factor is divided by the number

    double valueOf(double number) const;
    double numberFor(double value) const;

    bool operator==(const SignalScaling&) const = default;
};
/// Returns the conversion of a channel. Nothing if users see and enter the numbers as they are in the frame.
std::optional<SignalScaling> signalScaling(const SetupItem& channel);

/// Returns the conversion to the units in which the channel is shown. The numbers aren't converted if
/// `signalScaling` returns nothing.
SignalScaling shownSignalScaling(const quor::RCPtr<SetupItem>& channel);

/// Returns the items that store such numbers for a channel: its filters, and its source if no other channel
/// reads the source.
std::vector<quor::RCPtr<SetupItem>> numberHolders(const quor::RCPtr<SetupItem>& channel);
/// Converts the numbers of an item after the channel's conversion has changed, so that they keep their
/// meaning.
void keepReceivedNumbers(const quor::RCPtr<SetupItem>& channel, const quor::RCPtr<SetupItem>& holder,
                         const SignalScaling& former);
