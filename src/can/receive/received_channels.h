#pragma once

#include <vector>

#include "setup/channels/signal_choices.h"

// For changes of many channels in one undo step, during which the lists of channels lag behind: these work on
// the items alone, and belong to the caller's step.

/// Whether an item is received by CAN, or is a channel whose input is.
bool isReceivedChannel(const quor::RCPtr<SetupItem>& member);
/// Whether it is a channel whose signal has gone from the setup, as it does with the CAN port.
bool hasLostSignal(const quor::RCPtr<SetupItem>& member);
/// The channels that read an item, directly or through their stages, each once and by its primary item.
std::vector<quor::RCPtr<SetupItem>> channelsReading(const quor::RCPtr<SetupItem>& input);
/// As `removeChannelItem`, with all other members of the channel.
void removeWithCompanions(const quor::RCPtr<SetupItem>& member);

/// All sources that a port receives, the last one first, but for the display's own.
std::vector<quor::RCPtr<SetupItem>> replaceableSources(const Setup& setup, uint32_t port);
/// How many of them have a channel that gauges, warnings or others use.
size_t countUsedSources(const Setup& setup, uint32_t port);
/// Adds what the user gave a source and the channels that read it.
void noteChoices(SignalChoices& choices, const quor::RCPtr<SetupItem>& source);
/// Removes all of them. The port leaves OBD-II mode, and keeps for later imports what the user gave them.
void clearReceivedSignals(Setup& setup, uint32_t port);
