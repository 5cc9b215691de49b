/*
 * Copies the contents of one library into another with channel definitions that the two don't
 * share, and keeps a definition from being added twice.
 */
#include "logdata/channels/math_library.h"

#include <algorithm>

#include "logdata/channels/log_channel_info.h"

namespace qtr {

void MathLibrary::copyDeep(const MathLibrary& other) {
    name = other.name;
    std::ranges::move(other.cloneChannels(), std::back_inserter(channels));
    functions = other.functions;
}

std::vector<MathLibrary::Definition> MathLibrary::cloneChannels() const {
    std::vector<Definition> clones;
    for (const Definition& definition : channels) clones.push_back(definition->cloneDeep());
    return clones;
}

bool MathLibrary::addChannel(const Definition& definition) {
    if (containsChannel(definition)) return false;
    channels.push_back(definition);
    return true;
}

bool MathLibrary::containsChannel(const Definition& definition) const {
    // Compares pointers, not contents: a clone of a definition counts as a different one.
    return std::ranges::find(channels, definition) != channels.end();
}

} // namespace qtr
