#pragma once

#include "framework/base/string.h"

class Setup;
class SetupItem;

// The program creates additional channels for those of the user. Their names are those of the user's channels
// with a suffix: "Oil:Sensor". If this name is taken, a number follows: "Oil:Sensor.1". To find out whether a
// channel was created in this way, use the cross references and never the name.

namespace ChannelSuffix {
inline constexpr const char* canRaw = "_raw";
inline constexpr const char* can = " - CAN";
inline constexpr const char* sensor = ":Sensor";
inline constexpr const char* source = ":Source";
inline constexpr const char* value = ":Value";
inline constexpr const char* text = "_string";
inline constexpr const char* onChangeRevert = "_OnChangeRevert   "; // the blanks are a part of the suffix
} // namespace ChannelSuffix

bool hasSuffix(const quor::String& name, const quor::String& suffix);
/// Returns the name without the suffix and what follows it.
quor::String withoutSuffix(const quor::String& name, const quor::String& suffix);

/// Returns the name without the program's suffixes. Those of CAN inputs stay.
quor::String withoutProgramEndings(const quor::String& name);
/// Makes a name from a database differ from those of the program: "Gear_string" becomes "Gear string".
quor::String withPlainEnding(quor::String name);

/// Returns the wanted name, or the first of "name.1", "name.2" ... that no channel has.
quor::String freeChannelName(const Setup& setup, const quor::String& wanted);

/// Returns the name that the user has given: the stored name without the program's suffixes.
quor::String channelBaseName(const SetupItem& channel);
/// Returns the same name, with a mark for channels that are received by CAN.
quor::String channelDisplayName(const SetupItem& channel);
/// Does the same with `name` instead of the channel's present name.
quor::String channelDisplayName(const SetupItem& channel, const quor::String& name);

/// Renames a channel with its own sensor and CAN input, and updates all references.
void renameChannelItem(SetupItem& channel, const quor::String& name);
