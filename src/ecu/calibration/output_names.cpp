#include "ecu/calibration/output_names.h"

#include <algorithm>

namespace quorcom {

quor::String OutputNames::value(const quor::String& key) const {
    const auto found = std::ranges::find(entries, key, &Pair::first);
    return found == entries.end() ? quor::String() : found->second;
}

void OutputNames::set(const quor::String& key, const quor::String& value) {
    const auto found = std::ranges::find(entries, key, &Pair::first);
    (found == entries.end() ? entries.emplace_back() : *found) = {key, value};
}

bool OutputNames::remove(const quor::String& key) {
    return std::erase_if(entries, [&](const Pair& pair) { return pair.first == key; }) != 0;
}

} // namespace quorcom
