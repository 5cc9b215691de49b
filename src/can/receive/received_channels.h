#pragma once

#include <vector>

#include "setup/model/setup_item.h"

// The caller of these functions makes the undo step. The lists of channels aren't up to date during a step:
// only `clearReceivedSignals` uses them.

/// True if an item or its input is received by CAN.
bool isReceivedChannel(const quor::RCPtr<SetupItem>& member);
/// True if a channel's signal has been removed from the setup, for example together with its CAN port.
bool hasLostSignal(const quor::RCPtr<SetupItem>& member);
/// Returns the primary items of the channels that read an item, either directly or through filters.
std::vector<quor::RCPtr<SetupItem>> channelsReading(const quor::RCPtr<SetupItem>& input);
/// Returns the channel that reads a source, preferably one with the source's name; null if there is none.
quor::RCPtr<SetupItem> signalChannelOf(const quor::RCPtr<SetupItem>& source);
/// Returns the name of the source's channel, or of the source if it has no channel.
quor::String signalNameOf(const quor::RCPtr<SetupItem>& source);
/// Removes a channel with all its companions.
void removeWithCompanions(const quor::RCPtr<SetupItem>& member);

/// Returns all sources that a port receives, except the display's own. The last one comes first.
std::vector<quor::RCPtr<SetupItem>> replaceableSources(const Setup& setup, uint32_t port);
/// Removes all signals that a port receives, except the display's own, and ends the port's OBD-II mode.
void clearReceivedSignals(Setup& setup, uint32_t port);
