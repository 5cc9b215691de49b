#pragma once

#include <vector>

#include "setup/model/setup_item.h"

// For changes of many channels in one undo step, during which the lists of channels lag behind: these work on
// the items alone, and belong to the caller's step.

/// The primary item of the channel that any companion belongs to; any other item itself.
quor::RCPtr<SetupItem> ownerOfCompanion(const quor::RCPtr<SetupItem>& member);
/// Whether an item is received by CAN, or is a channel whose input is.
bool isReceivedChannel(const quor::RCPtr<SetupItem>& member);
/// The channels that read an item, directly or through their stages, each once and by its primary item.
std::vector<quor::RCPtr<SetupItem>> channelsReading(const quor::RCPtr<SetupItem>& input);
/// As `removeChannelItem`, with all other members of the channel.
void removeWithCompanions(const quor::RCPtr<SetupItem>& member);
