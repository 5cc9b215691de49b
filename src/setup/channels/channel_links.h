#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "setup/model/setup_item.h"

// Functions for the inputs of channels, and for the items that read a channel. A channel's inputs are its
// references 1 to 64. The first one is its source. There may be filters and conversions between an input and
// its channel: see InputModifierChain.

constexpr bool isInputNumber(uint16_t number) {
    return number >= 1 && number <= 64;
}

/// The most inputs that displays support for a channel with a list of inputs.
inline constexpr uint16_t mostListedInputs = 63;

/// Returns all channels of a setup, in the order in which they are listed.
std::vector<quor::RCPtr<SetupItem>> getChannelItems(const Setup& setup);
/// Returns the groups that contain the channels, in the same order.
std::vector<quor::RCPtr<SetupGroup>> getChannelGroups(const Setup& setup);

/// Follows the sources to the item that the display measures or receives. Returns the item itself if it has
/// no source.
quor::RCPtr<SetupItem> getRootSourceItem(const quor::RCPtr<SetupItem>& channel);
/// Changes an input, or removes it if the source is null. Filters stay. Throws a quor::Exception if the
/// source is itself computed from the channel.
void setSourceItem(const quor::RCPtr<SetupItem>& channel, uint16_t number,
                   const quor::RCPtr<SetupItem>& source);
/// Makes an item read a channel without filters and conversions. Does nothing if the item already reads the
/// channel.
void setDirectInput(SetupItem& reader, uint16_t number, const quor::RCPtr<SetupItem>& channel);
/// Does the same as `setSourceItem`, but a null source also removes a reference to a missing channel.
void chooseSourceItem(const quor::RCPtr<SetupItem>& channel, uint16_t number,
                      const quor::RCPtr<SetupItem>& source);

/// Returns the outputs that read an item directly. An output is listed once for each reference.
std::vector<quor::RCPtr<SetupItem>> getConsumers(const SetupItem& item);
/// True if a gauge refers to the channel, except on PAGE_ALL_SCREENS.
bool isShownByGauge(const SetupItem& channel);
/// True if the item is a gauge that stores the settings of a low side or PWM driver.
bool isOutputDriver(const SetupItem& item);
/// Returns these items and all outputs that are computed from them. Each item comes after its inputs.
std::vector<quor::RCPtr<SetupItem>> withDependants(std::span<const quor::RCPtr<SetupItem>> items);

/// Makes everything that uses a channel use the target instead. Cross references stay unchanged.
void redirectUsers(const SetupItem& channel, const SetupItem& target);
/// Makes all references below an item that lead to a text lead to the number behind it, unless a gauge shows
/// the text, or an event acts on it. Those that wait for such a number get the channel, which may have no
/// texts now. Call it for what comes from another setup.
void useNumbers(const quor::RCPtr<SetupItem>& item);
/// Does this for all references to a text.
void leaveNumberToUsers(const SetupItem& text);
/// Makes the events that act on a channel, or that it raises, use the target instead. True if there were any.
bool redirectEvents(const SetupItem& channel, const SetupItem& target);

/// Removes the filters and conversions of an input, so that it reads its source directly.
void removeStages(SetupItem& channel, uint16_t number);
/// Removes an input with its filters and conversions. The following inputs move up by one.
void removeInput(SetupItem& channel, uint16_t number);
/// Removes a channel with its own sensor, filters and conversions. Also removes its CAN input if nothing else
/// reads it.
void removeChannelItem(SetupItem& channel);

/// Returns the port on which the root source is received, or -1 if it isn't received by CAN.
int getCanPort(const quor::RCPtr<SetupItem>& channel);
/// True if the value is a time and is shown as one.
bool isShownAsTime(const SetupItem& channel);
