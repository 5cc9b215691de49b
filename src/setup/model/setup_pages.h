#pragma once

#include <cstdint>

#include "framework/base/rc_object.h"
#include "framework/base/string.h"

class Setup;
class SetupItem;

/// Returns the item of a page, or null if there is none with this number.
quor::RCPtr<SetupItem> getPageItem(const Setup& setup, uint16_t page);

/// Returns the purpose of a special page, such as "Splash Screen". Empty for ordinary pages.
quor::String pageTypeName(const Setup& setup, uint16_t page);
/// Returns a title such as "3: Race" if the page has a name. Otherwise returns the `pageTypeName`.
quor::String pageTitle(const SetupItem& page);
/// Returns the page's title, or "Screen 3" for an ordinary page without a name.
quor::String pageDisplayName(const SetupItem& page);
/// Returns the `pageDisplayName` of the page with this number. Empty if there is no such page.
quor::String pageName(const Setup& setup, uint16_t page);

/// Returns the user's notes about the setup.
quor::String getNotes(const Setup& setup);
void setNotes(Setup& setup, const quor::String& notes);

// The page PAGE_ALL_SCREENS holds what all screens share, and gauges that are never drawn.

/// Returns the setup's name, which the display shows. "Undefined" without the page.
quor::String getSetupName(const Setup& setup);
void setSetupName(Setup& setup, const quor::String& name);
/// Returns a version such as "3B007". "Unknown version" without the page.
quor::String getSetupVersionText(const Setup& setup);

// Monitor gauges are never drawn. They make the display compute channels that no other gauge uses. The
// display also uses monitored channels to notice whether CAN data arrive.

/// Returns the channel's monitor gauge, or null if it has none.
quor::RCPtr<SetupItem> findMonitorGauge(const SetupItem& channel);
/// Adds a monitor gauge for a channel. Returns null if the channel already has one, or has no name.
/// `isAutomatic` marks gauges that the program adds on its own.
quor::RCPtr<SetupItem> addMonitorChannel(const quor::RCPtr<SetupItem>& channel, bool isAutomatic = false);
/// Adds a monitor gauge for a new channel whose name is unique. Faster than `addMonitorChannel`.
void monitorNewChannel(const quor::RCPtr<SetupItem>& channel);
/// Sets the channel that a gauge monitors, or none if `channel` is null.
void setMonitorChannel(SetupItem& gauge, const quor::RCPtr<SetupItem>& channel);
/// Removes the gauges of this type whose `reference` has no target. True if there were any.
bool removeDanglingGauges(const std::vector<quor::RCPtr<SetupItem>>& gauges, uint16_t gaugeType,
                          uint16_t reference);

/// Returns the settings of the supply for sensors, or null if the setup has none yet.
quor::RCPtr<SetupItem> findSensorSupplyItem(const Setup& setup);
/// Returns the settings of the supply for sensors. If there are none, adds them in the caller's undo step.
/// Throws a quor::Exception if the display has no such supply.
quor::RCPtr<SetupItem> ensureSensorSupplyItem(Setup& setup);
