#pragma once

#include <bitset>
#include <cstdint>
#include <optional>
#include <set>

#include "setup/model/setup_item.h"

class SetupItemAdaptor;
struct DisplayTypeInfo;

// A channel raises events through a gauge on the page PAGE_ALL_SCREENS. The gauge and the events have the
// same key. The same key may belong to different channels in different setups.

using EventKeys = std::bitset<256>;

/// Returns the lowest key for channels. Lower keys belong to buttons, or are reserved by the program.
uint8_t firstUserEventKey(const DisplayTypeInfo& display);
uint8_t firstUserEventKey(const Setup& setup);
/// Returns the keys of the events on all pages.
EventKeys usedEventKeys(const Setup& setup);
/// Returns the lowest key that no gauge and no event has. Throws a quor::Exception if all are taken.
uint8_t allocateEventKey(const Setup& setup);
/// Returns all ways to press a button that can trigger an effect, including all that the list of actions
/// offers.
std::set<uint8_t> triggerKindsOf(const DisplayTypeInfo& display);

/// Adds a gauge that raises the key. The caller has to set its channel.
quor::RCPtr<SetupItem> addEventGauge(SetupItem& page, uint8_t key, const std::optional<quor::String>& name);
/// Removes the gauges whose keys no event uses. This frees the keys.
void purgeEventGauges(const Setup& setup);

/// Returns the name of the channel that raises a key, even if the channel is missing. Empty for a button's
/// key, and if no channel raises the key.
quor::String channelOfEventKey(const Setup& setup, uint8_t key);
/// Converts the key of an event that was copied from another setup. Returns the key that the channel of this
/// name has here. If there is none, adds a gauge with a new key. The channel itself may be added later in the
/// same undo step; if it isn't, the check of events removes the event.
uint8_t adoptEventKey(Setup& setup, const Setup& origin, uint8_t key, const quor::String& channel);
/// Converts the keys of all events on a copied page.
void adoptEventKeys(SetupItem& page, const Setup& origin);
/// Stores the names of the channels that raise the events into a copy of a page, before the copy is taken to
/// another setup. `adoptEventKeys` reads these names.
void nameEventSources(const Setup& setup, const SetupItemAdaptor& copiedPage);
