#pragma once

#include <optional>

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

/// For a channel that had another scaling, or other units: its filters and the value that it begins with keep
/// what they mean.
void keepReceivedNumbers(const quor::RCPtr<SetupItem>& channel, quor::units::UnitScaling former,
                         const quor::units::UnitID& formerUnits);
/// Replaces the filters of a channel by those of another, which mean the same there.
void copyReceivedFilters(const quor::RCPtr<SetupItem>& from, const quor::RCPtr<SetupItem>& to);
