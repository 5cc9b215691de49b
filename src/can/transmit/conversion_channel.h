#pragma once

#include "can/transmit/can_transmit_signal.h"

// The display sends the value of a channel without a conversion. So if a signal has a scale or units, it
// reads a hidden conversion channel, which converts the value of the user's channel. The caller of these
// functions makes the undo step.

/// True if a name belongs to a conversion channel. Nothing else marks such a channel.
bool isConversionChannelName(const quor::String& name);
/// Returns the conversion channel of a signal; null if there is none.
quor::RCPtr<SetupItem> conversionChannelOf(const SetupItem& signal);
/// Returns the user's channel that a signal sends; null if there is none.
quor::RCPtr<SetupItem> feederOfSignal(const SetupItem& signal);

/// Sets the channel that a signal sends; null for none.
void feedSignal(const CanTransmitSignal& signal, const quor::RCPtr<SetupItem>& source);
/// Adds, updates or removes a signal's conversion channel after a change of the signal's scale or units.
void updateConversionChannel(const CanTransmitSignal& signal);
/// Removes conversion channels that nothing reads.
void removeUnreadConversionChannels(const Setup& setup);
