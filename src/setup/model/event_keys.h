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
/// Returns the ways to press a button that can trigger an effect.
std::set<uint8_t> triggerKindsOf(const DisplayTypeInfo& display);

/// Adds a gauge with this key. The caller has to set its channel.
quor::RCPtr<SetupItem> addEventGauge(SetupItem& page, uint8_t key, const std::optional<quor::String>& name);
/// Removes the gauges whose keys no event uses.
void purgeEventGauges(const Setup& setup);

/// Returns the name of the channel with this key, or an empty text. The channel itself may be missing.
quor::String channelOfEventKey(const Setup& setup, uint8_t key);
/// Returns the key for an event that was copied from another setup. Gives the channel with this name a key if
/// the channel has none.
uint8_t adoptEventKey(Setup& setup, const Setup& origin, uint8_t key, const quor::String& channel);
/// Makes the events of a copied page name their channels so that another setup finds them: those that raise
/// them, for `adoptEventKeys`, and those on which they act.
void nameEventChannels(const Setup& origin, const SetupItemAdaptor& copiedPage);
/// Converts the keys of all events on a copied page.
void adoptEventKeys(SetupItem& page, const Setup& origin);
