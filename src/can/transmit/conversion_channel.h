#pragma once

#include "can/transmit/can_transmit_signal.h"

// The display sends what a channel holds, as it is. So a signal with a scale or with units reads a hidden
// channel of its own, which makes the value to send of that of the user's channel. It exists exactly while
// the signal needs it and has a source. All changes here belong to the caller's undo step.

/// They are known by their names alone.
bool isConversionChannelName(const quor::String& name);
/// Null when the signal's item has none.
quor::RCPtr<SetupItem> conversionChannelOf(const SetupItem& signal);
/// The user's channel; null without one.
quor::RCPtr<SetupItem> feederOfSignal(const SetupItem& signal);

/// Lets a signal read a channel, or none for null.
void feedSignal(const CanTransmitSignal& signal, const quor::RCPtr<SetupItem>& source);
/// After a change of the signal's scale or units.
void updateConversionChannel(const CanTransmitSignal& signal);
/// Those that nothing reads any more, as their messages were replaced.
void removeUnreadConversionChannels(const Setup& setup);
