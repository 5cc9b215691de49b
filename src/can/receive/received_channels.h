#pragma once

#include <vector>

#include "setup/model/setup_item.h"

// Functions for changes of many channels in one undo step. As the lists of channels aren't up to date during
// a step, all functions but `clearReceivedSignals` use only the items. The caller makes the undo step.

/// True if an item or its input is received by CAN.
bool isReceivedChannel(const quor::RCPtr<SetupItem>& member);
/// True if a channel's signal has been removed from the setup, for example together with its CAN port.
bool hasLostSignal(const quor::RCPtr<SetupItem>& member);
/// Returns the channels that read an item, either directly or through filters. Each channel is listed once,
/// by its primary item.
std::vector<quor::RCPtr<SetupItem>> channelsReading(const quor::RCPtr<SetupItem>& input);
/// Returns the channel of a received signal: the one with the source's name, or else the first one that reads
/// the source. Null if there is none.
quor::RCPtr<SetupItem> signalChannelOf(const quor::RCPtr<SetupItem>& source);
/// Returns the name of a source's `signalChannelOf`, or the source's own name if there is no such channel.
quor::String signalNameOf(const quor::RCPtr<SetupItem>& source);
/// Removes a channel with all its companions, as `removeChannelItem` removes a single item.
void removeWithCompanions(const quor::RCPtr<SetupItem>& member);

/// Returns all sources that a port receives, except the display's own. The last one comes first.
std::vector<quor::RCPtr<SetupItem>> replaceableSources(const Setup& setup, uint32_t port);
/// Removes all signals that a port receives, except the display's own, and ends the port's OBD-II mode.
void clearReceivedSignals(Setup& setup, uint32_t port);
