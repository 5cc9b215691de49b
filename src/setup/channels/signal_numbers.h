#pragma once

#include <optional>
#include <vector>

#include "framework/units/unit_id.h"
#include "framework/units/unit_scaling.h"
#include "setup/model/setup_item.h"

// Filters of a signal, received or measured, and the value that it begins with, come before the conversion of
// its channel: files hold them as the numbers that stand in the frame or come from the converter. Users read
// and type them as the channel gives them.

/// What the channel of a signal makes of that number. None for other channels, and for conversions that are
/// more than a factor and an offset. Texts belong to the number in the frame.
std::optional<quor::units::UnitScaling> receivedScaling(const SetupItem& channel);
/// The same in the units in which the channel is shown.
std::optional<quor::units::UnitScaling> shownScaling(const quor::RCPtr<SetupItem>& channel);
bool isReceivedDirectly(const SetupItem& channel);

/// The channel or gauge to which the value goes that a filter lets through. Null without one.
quor::RCPtr<SetupItem> readerOfFilter(const quor::RCPtr<SetupItem>& filter);

/// How a channel tells the numbers of its signal: by a factor and an offset, in units.
struct SignalScaling {
    quor::units::UnitScaling scaling;
    quor::units::UnitID units;
    bool isReciprocal = false; ///< the factor is divided by the number

    double valueOf(double number) const;
    double numberFor(double value) const;

    bool operator==(const SignalScaling&) const = default;
};
/// None while users read and type the numbers as they stand in the frame.
std::optional<SignalScaling> signalScaling(const SetupItem& channel);

/// The same in the units in which the channel is shown. As the number in the frame for other channels.
SignalScaling shownSignalScaling(const quor::RCPtr<SetupItem>& channel);

/// What holds such numbers of a channel: its filters, and the source that no other channel reads.
std::vector<quor::RCPtr<SetupItem>> numberHolders(const quor::RCPtr<SetupItem>& channel);
/// What was typed behind another scaling keeps what it meant there.
void keepReceivedNumbers(const quor::RCPtr<SetupItem>& channel, const quor::RCPtr<SetupItem>& holder,
                         const SignalScaling& former);
