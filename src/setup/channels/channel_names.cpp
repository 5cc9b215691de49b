/*
 * Derives base and display names by cutting suffixes from stored names, and carries a rename on to
 * the channel's sensor and CAN input. `findSuffix` does the matching for the functions that test,
 * cut or replace a suffix. For outputs, cross references decide which suffix may go; for other
 * channels, the endings are cut by their text alone. In a rename, the channel gets its new name
 * first, since the sensor's name is built from the stored one.
 */
#include "setup/channels/channel_names.h"

#include <algorithm>
#include <optional>

#include "framework/base/characters.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/item_references.h"
#include "setup/model/unique_name.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::String;

namespace {

constexpr bool isAsciiPunctuation(wchar_t character) {
    return character > ' ' && character < 0x7F && !quor::isDigit(character) &&
           !quor::isAsciiLetter(character);
}

/// Finds the start of a suffix. Punctuation and digits may follow the suffix.
std::optional<size_t> findSuffix(const String& name, const String& suffix) {
    // Digits go first, then punctuation: "Oil:Sensor.1" becomes "Oil:Sensor", which gives position
    // 3. A blank stops both loops, so the blanks at the end of `onChangeRevert` survive.
    std::wstring_view stem = name.view();
    while (!stem.empty() && quor::isDigit(stem.back())) stem.remove_suffix(1);
    while (!stem.empty() && isAsciiPunctuation(stem.back())) stem.remove_suffix(1);
    if (suffix.empty() || !stem.ends_with(suffix.view())) return std::nullopt;
    return stem.size() - suffix.length();
}

constexpr const char* programEndings[] = {ChannelSuffix::sensor, ChannelSuffix::source, ChannelSuffix::value,
                                          ChannelSuffix::text, ChannelSuffix::onChangeRevert};

/// Returns the suffix that the program has appended to the output's name. Null if the name is the user's.
const char* endingOfRole(const SetupItem& output) {
    if (getXref(output, RID_UNITS_COMPANION)) return ChannelSuffix::sensor;
    const RCPtr<SetupItem> primary = getXref(output, RID_SENSOR_OUTPUT);
    if (!primary) return nullptr;
    // The primary channel must refer back to this output. A cross reference in one direction isn't
    // enough to cut a suffix.
    if (getXref(*primary, RID_RAW_COMPANION) == &output) return ChannelSuffix::value;
    return getXref(*primary, RID_REVERT_COMPANION) == &output ? ChannelSuffix::onChangeRevert : nullptr;
}

bool isReceivedInput(const SetupItem& channel) {
    return channel.getTid() != TID_OUTPUT && isCanItem(channel);
}

String baseNameOfInput(const SetupItem& input, String name) {
    String before;
    do {
        // Suffixes can be nested in either order: "Oil_raw:Value" loses ":Value" in the first
        // round and "_raw" in the second.
        before = name;
        if (isCanItem(input))
            for (const char* suffix : {ChannelSuffix::canRaw, ChannelSuffix::can})
                name = withoutSuffix(name, suffix);
        name = withoutProgramEndings(name);
    } while (name != before);
    return name;
}

/// Does the same as `channelBaseName`, for an old or a new name of the channel.
String baseNameOf(const SetupItem& channel, const String& name) {
    if (channel.getTid() != TID_OUTPUT) return baseNameOfInput(channel, name);
    const char* const ending = endingOfRole(channel);
    return ending ? withoutSuffix(name, ending) : name;
}

/// Renames the channel's CAN input if the input has the channel's name, or no other reader.
void renameInput(const SetupItem& channel, const String& oldName, const String& newName) {
    const RCPtr<SetupItem> input = InputModifierChain::skipModifiers(channel.getReference(RID_INPUT));
    if (!input || !isReceivedInput(*input) || input->isPredefined()) return;
    // The channel already has its new name here, so the old one must be passed in for the
    // comparison.
    const bool isNamedAlike = channelBaseName(*input) == baseNameOf(channel, oldName);
    if (!isNamedAlike && input->getReferrers().size() != 1) return;

    const String wanted = baseNameOf(channel, newName) + ChannelSuffix::value;
    // An input that already has the wanted name is skipped, as its own name could count as taken
    // and lead to a needless number.
    if (input->getString(VID_NAME) != wanted)
        renameChannelItem(*input, freeChannelName(channel.getSetup(), wanted));
}

} // namespace

bool hasSuffix(const String& name, const String& suffix) {
    return findSuffix(name, suffix).has_value();
}

String withoutSuffix(const String& name, const String& suffix) {
    return name.substr(0, findSuffix(name, suffix).value_or(name.length()));
}

String withoutProgramEndings(const String& name) {
    String rest = name;
    String before;
    do {
        // "Oil:Sensor_string" needs two rounds that cut something, as `sensor` is tried before
        // `text`.
        before = rest;
        for (const char* ending : programEndings) rest = withoutSuffix(rest, ending);
    } while (rest != before);
    return rest;
}

String withPlainEnding(String name) {
    // Only the first character of the suffix changes. The length stays, and the same suffix no
    // longer matches, which ends the loop.
    for (const char* ending : programEndings)
        while (const std::optional<size_t> place = findSuffix(name, ending)) name[*place] = ' ';
    return name;
}

String freeChannelName(const Setup& setup, const String& wanted) {
    return makeUniqueName({.prefix = wanted + ".", .baseName = wanted}, [&](const String& name) {
        // Being awaited rules out the numbered names only; the wanted name itself may be awaited.
        return (name != wanted && isNameAwaited(setup, name)) ||
               std::ranges::any_of(channelTids, [&](uint16_t tid) { return isNameTaken(setup, tid, name); });
    });
}

String channelBaseName(const SetupItem& channel) {
    return baseNameOf(channel, channel.getString(VID_NAME));
}

String channelDisplayName(const SetupItem& channel) {
    return channelDisplayName(channel, channel.getString(VID_NAME));
}

String channelDisplayName(const SetupItem& channel, const String& name) {
    const String base = baseNameOf(channel, name);
    // `baseNameOf` has already cut an existing " - CAN", so the mark isn't doubled.
    return isReceivedInput(channel) ? base + ChannelSuffix::can : base;
}

void renameChannelItem(SetupItem& channel, const String& name) {
    const String oldName = channel.getString(VID_NAME);
    if (oldName == name) return;
    channel.setName(name);
    renameInput(channel, oldName, name);
    // A shared sensor keeps its name. A channel without a sensor also ends here.
    if (!ownsSensor(channel)) return;
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    sensor->setName(makeSensorName(channel, sensor->getTid()));
}
