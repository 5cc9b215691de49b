#pragma once

#include <bitset>
#include <cstdint>
#include <optional>
#include <set>

#include "setup/model/setup_item.h"

class SetupItemAdaptor;
struct DisplayTypeInfo;

// A channel raises events through a gauge on the page of all screens. Its key is a number that means another
// channel in each setup.

using EventKeys = std::bitset<256>;

/// The lowest key that channels can have; those below are buttons, and what the program keeps.
uint8_t firstUserEventKey(const DisplayTypeInfo& display);
uint8_t firstUserEventKey(const Setup& setup);
/// Those of the events of all pages.
EventKeys usedEventKeys(const Setup& setup);
/// The lowest one that no gauge and no event has. Throws a quor::Exception when there is none.
uint8_t allocateEventKey(const Setup& setup);
/// How buttons can be pressed to trigger an effect: in all ways that the list of actions offers.
std::set<uint8_t> triggerKindsOf(const DisplayTypeInfo& display);

/// Without the channel that raises the key.
quor::RCPtr<SetupItem> addEventGauge(SetupItem& page, uint8_t key, const std::optional<quor::String>& name);
/// Removes those whose keys no event uses, which frees the keys.
void purgeEventGauges(const Setup& setup);

/// What raises a key: its name, even if it is missing. Empty for a button, and for a key that nobody raises.
quor::String channelOfEventKey(const Setup& setup, uint8_t key);
/// For an event that comes out of another setup: the key that the channel of that name has in this one. The
/// channel may come later in the caller's undo step; without it, the events' check removes the event.
uint8_t adoptEventKey(Setup& setup, const Setup& origin, uint8_t key, const quor::String& channel);
/// The same for all events of a page that was copied.
void adoptEventKeys(SetupItem& page, const Setup& origin);
/// Tells what raises the events of a page's copy, which leaves the setup alone. `adoptEventKeys` reads that.
void nameEventSources(const Setup& setup, const SetupItemAdaptor& copiedPage);
