#pragma once

#include <vector>

#include "setup/model/setup_item.h"

// For changes of many channels in one undo step, during which the lists of channels lag behind: these work on
// the items alone, and belong to the caller's step.

/// Whether an item is received by CAN, or is a channel whose input is.
bool isReceivedChannel(const quor::RCPtr<SetupItem>& member);
/// Whether it is a channel whose signal has gone from the setup, as it does with the CAN port.
bool hasLostSignal(const quor::RCPtr<SetupItem>& member);
/// The channels that read an item, directly or through their stages, each once and by its primary item.
std::vector<quor::RCPtr<SetupItem>> channelsReading(const quor::RCPtr<SetupItem>& input);
/// The channel of a received signal: the one that is called as its source, or else the first that reads it.
quor::RCPtr<SetupItem> signalChannelOf(const quor::RCPtr<SetupItem>& source);
/// The name of that channel, or that of a source without one.
quor::String signalNameOf(const quor::RCPtr<SetupItem>& source);
/// As `removeChannelItem`, with all other members of the channel.
void removeWithCompanions(const quor::RCPtr<SetupItem>& member);

/// All sources that a port receives, the last one first, but for the display's own.
std::vector<quor::RCPtr<SetupItem>> replaceableSources(const Setup& setup, uint32_t port);
/// Removes all of them. The port leaves OBD-II mode.
void clearReceivedSignals(Setup& setup, uint32_t port);
