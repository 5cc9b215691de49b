#pragma once

#include <cstdint>

#include "framework/base/rc_object.h"
#include "framework/base/string.h"

class Setup;
class SetupItem;

/// Null when there is no such page.
quor::RCPtr<SetupItem> getPageItem(const Setup& setup, uint16_t page);

/// What a page is for, such as "Splash Screen"; empty for an ordinary one.
quor::String pageTypeName(const Setup& setup, uint16_t page);
/// "3: Race" for a page's item with a name, else what the page is for. Empty for an ordinary page without a
/// name.
quor::String pageTitle(const SetupItem& page);
/// The same, with "Screen 3" for an ordinary page without a name.
quor::String pageDisplayName(const SetupItem& page);
/// Empty when there is no such page.
quor::String pageName(const Setup& setup, uint16_t page);

/// What the user wrote about the setup.
quor::String getNotes(const Setup& setup);
void setNotes(Setup& setup, const quor::String& notes);

// PAGE_ALL_SCREENS holds what belongs to no single screen. A setup that is only a package of screens has no
// such page, and takes none of this.

/// The name that the display shows. "Undefined" without the page.
quor::String getSetupName(const Setup& setup);
void setSetupName(Setup& setup, const quor::String& name);
/// Such as "3B007". "Unknown version" without the page.
quor::String getSetupVersionText(const Setup& setup);

// Monitor gauges are never drawn. They keep channels on the display, and tell it by which channels it sees
// that CAN data arrive.

/// Null when the channel has none.
quor::RCPtr<SetupItem> findMonitorGauge(const SetupItem& channel);
/// Null, and nothing is added, for a channel that has one already and for a channel without a name.
/// `isAutomatic` marks one that the program adds by itself.
quor::RCPtr<SetupItem> addMonitorChannel(const quor::RCPtr<SetupItem>& channel, bool isAutomatic = false);
/// The same for a channel whose name no other one has. It doesn't search the gauges, however many they are.
void monitorNewChannel(const quor::RCPtr<SetupItem>& channel);
/// Makes a gauge monitor another channel, or none for null.
void setMonitorChannel(SetupItem& gauge, const quor::RCPtr<SetupItem>& channel);
/// Removes those of a type whose reference of a number leads nowhere. Whether there were any.
bool removeDanglingGauges(const std::vector<quor::RCPtr<SetupItem>>& gauges, uint16_t gaugeType,
                          uint16_t reference);

/// The settings of the supply for sensors; null when the setup has none yet.
quor::RCPtr<SetupItem> findSensorSupplyItem(const Setup& setup);
/// Makes them when there are none, in the caller's undo step. Throws a quor::Exception for displays without
/// such a supply.
quor::RCPtr<SetupItem> getSensorSupplyItem(Setup& setup);
