#include "setup/channels/channel_names.h"

#include <algorithm>
#include <optional>

#include "framework/base/characters.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/unique_name.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::String;

namespace {

constexpr bool isAsciiPunctuation(wchar_t character) {
    return character > ' ' && character < 0x7F && !quor::isDigit(character) &&
           !quor::isAsciiLetter(character);
}

/// Digits, and punctuation before them, may stand behind a suffix.
std::optional<size_t> findSuffix(const String& name, const String& suffix) {
    std::wstring_view stem = name.view();
    while (!stem.empty() && quor::isDigit(stem.back())) stem.remove_suffix(1);
    while (!stem.empty() && isAsciiPunctuation(stem.back())) stem.remove_suffix(1);
    if (suffix.empty() || !stem.ends_with(suffix.view())) return std::nullopt;
    return stem.size() - suffix.length();
}

/// An input that has the channel's name, or that only the channel refers to, goes by the channel's new name.
void renameInput(const SetupItem& channel, const String& oldName, const String& newName) {
    const RCPtr<SetupItem> input = InputModifierChain::skipModifiers(channel.getReference(RID_INPUT));
    if (!input) return;
    const ChannelFlags inputFlags = computeChannelFlags(*input);
    if (!(inputFlags & ChannelFlag::InputItem) || inputFlags & ChannelFlag::Predefined) return;

    const ChannelFlags flags = computeChannelFlags(channel);
    const String inputName = input->getString(VID_NAME);
    const bool isNamedAlike = channelBaseName(inputName, inputFlags) == channelBaseName(oldName, flags);
    if (!isNamedAlike && input->getReferrers().size() != 1) return;

    const String wanted = channelDisplayName(newName, flags) + ChannelSuffix::value;
    if (inputName != wanted) renameChannelItem(*input, freeChannelName(channel.getSetup(), wanted));
}

} // namespace

bool hasSuffix(const String& name, const String& suffix) {
    return findSuffix(name, suffix).has_value();
}

String withoutSuffix(const String& name, const String& suffix) {
    return name.substr(0, findSuffix(name, suffix).value_or(name.length()));
}

String freeChannelName(const Setup& setup, const String& wanted) {
    return makeUniqueName({.prefix = wanted + ".", .baseName = wanted}, [&](const String& name) {
        return (name != wanted && isNameAwaited(setup, name)) ||
               std::ranges::any_of(channelTids, [&](uint16_t tid) { return isNameTaken(setup, tid, name); });
    });
}

String channelBaseName(const String& name, ChannelFlags flags) {
    String base = name;
    String before;
    do {
        before = base;
        if (isCanInput(flags))
            for (const char* suffix : {ChannelSuffix::canRaw, ChannelSuffix::can})
                base = withoutSuffix(base, suffix);
        for (const char* suffix : {ChannelSuffix::sensor, ChannelSuffix::source, ChannelSuffix::value,
                                   ChannelSuffix::text, ChannelSuffix::onChangeRevert})
            base = withoutSuffix(base, suffix);
    } while (base != before);
    return base;
}

String channelDisplayName(const String& name, ChannelFlags flags) {
    const String base = channelBaseName(name, flags);
    return isCanInput(flags) ? base + ChannelSuffix::can : base;
}

void renameChannelItem(SetupItem& channel, const String& name) {
    const String oldName = channel.getString(VID_NAME);
    if (oldName == name) return;
    channel.setName(name);
    renameInput(channel, oldName, name);
    if (!ownsSensor(channel)) return;
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    sensor->setName(makeSensorName(channel, sensor->getTid()));
}
