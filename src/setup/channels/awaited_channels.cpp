/*
 * Tries the bare name first, by the empty ending, then the companions' suffixes in turn, and stops
 * at the first awaited name.
 */
#include "setup/channels/awaited_channels.h"

#include <algorithm>

#include "setup/channels/channel_names.h"
#include "setup/model/unique_name.h"

bool isChannelAwaited(const Setup& setup, const quor::String& name) {
    using namespace ChannelSuffix;
    constexpr const char* endings[] = {"", sensor, source, value, text, onChangeRevert};
    return std::ranges::any_of(endings,
                               [&](const char* ending) { return isNameAwaited(setup, name + ending); });
}
