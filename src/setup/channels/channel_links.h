#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "setup/model/setup_item.h"

// What a channel reads, and who reads it. A channel's inputs are its references 1 to 64, the first of which
// is its source. Stages may lie between: see InputModifierChain.

constexpr bool isInputNumber(uint16_t number) {
    return number >= 1 && number <= 64;
}

/// Of a channel whose inputs the user lists. The display takes no more.
inline constexpr uint16_t mostListedInputs = 63;

/// All channels of a setup, in the order in which they are listed.
std::vector<quor::RCPtr<SetupItem>> getChannelItems(const Setup& setup);
/// The groups in which they stand, in the same order.
std::vector<quor::RCPtr<SetupGroup>> getChannelGroups(const Setup& setup);

/// What the display measures or receives, at the far end of all sources; the item itself without any.
quor::RCPtr<SetupItem> getRootSourceItem(const quor::RCPtr<SetupItem>& channel);
/// Changes an input, or removes it for null. Stages stay. Throws a quor::Exception for a source that is
/// itself computed from the channel, or from the number behind its text.
void setSourceItem(const quor::RCPtr<SetupItem>& channel, uint16_t number,
                   const quor::RCPtr<SetupItem>& source);
/// Lets what isn't a channel read one as it is shown. What it reads already stays converted.
void setDirectInput(SetupItem& reader, uint16_t number, const quor::RCPtr<SetupItem>& channel);
/// The same as the user does it: none also takes the place of a channel that is missing, and else is awaited.
void chooseSourceItem(const quor::RCPtr<SetupItem>& channel, uint16_t number,
                      const quor::RCPtr<SetupItem>& source);

/// The outputs that read an item directly, once for each reference.
std::vector<quor::RCPtr<SetupItem>> getConsumers(const SetupItem& item);
/// Whether a gauge on an ordinary page refers to the channel.
bool isShownByGauge(const SetupItem& channel);
/// Whether it is a gauge that keeps what drives an output of the display.
bool isOutputDriver(const SetupItem& item);
/// The given items and all outputs that are computed from them, each behind those that it reads.
std::vector<quor::RCPtr<SetupItem>> withDependants(std::span<const quor::RCPtr<SetupItem>> items);

/// Makes all that use a channel use another one. Cross references stay.
void redirectUsers(const SetupItem& channel, const SetupItem& target);

/// Lets an input read its source directly. A channel that is a stage itself keeps those before it.
void removeStages(SetupItem& channel, uint16_t number);
/// Removes an input with its stages. Those behind it move up.
void removeInput(SetupItem& channel, uint16_t number);
/// Removes a channel, with its own sensor and stages, and with a CAN input that nobody else reads.
void removeChannelItem(SetupItem& channel);

/// The port on which the root source is received; -1 when it isn't received by CAN.
int getCanPort(const quor::RCPtr<SetupItem>& channel);
/// Whether the value is a time, and shown so.
bool isShownAsTime(const SetupItem& channel);
