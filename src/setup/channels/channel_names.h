#pragma once

#include "framework/base/string.h"

class Setup;
class SetupItem;

// The program adds channels to those of the user, and names them after these: "Oil:Sensor". When such a name
// is taken, a number stands behind it: "Oil:Sensor.1". Only the cross references tell that a channel is one
// of these, never its name.

namespace ChannelSuffix {
inline constexpr const char* canRaw = "_raw";
inline constexpr const char* can = " - CAN";
inline constexpr const char* sensor = ":Sensor";
inline constexpr const char* source = ":Source";
inline constexpr const char* value = ":Value";
inline constexpr const char* text = "_string";
inline constexpr const char* onChangeRevert = "_OnChangeRevert   "; // the blanks belong to it
} // namespace ChannelSuffix

bool hasSuffix(const quor::String& name, const quor::String& suffix);
/// The name up to a suffix. A name without it comes back as it is.
quor::String withoutSuffix(const quor::String& name, const quor::String& suffix);

/// A name that the user has typed, without endings of the program.
quor::String withoutProgramEndings(const quor::String& name);
/// A name from a database, whose endings can't be taken for the program's: "Gear string" for "Gear_string".
quor::String withPlainEnding(quor::String name);

/// The wanted name, or the first of "name.1", "name.2" ... that no channel of the setup has.
quor::String freeChannelName(const Setup& setup, const quor::String& wanted);

/// The name that the user gave. What the program keeps for a channel goes by that one's name, and an input by
/// its own, without any ending.
quor::String channelBaseName(const SetupItem& channel);
/// The same, with a hint at channels that are received by CAN.
quor::String channelDisplayName(const SetupItem& channel);
/// The same for another name of the channel.
quor::String channelDisplayName(const SetupItem& channel, const quor::String& name);

/// Renames a channel together with its own sensor, and with the input that it reads when that has its name or
/// serves nothing else. References follow.
void renameChannelItem(SetupItem& channel, const quor::String& name);
