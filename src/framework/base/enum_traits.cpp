#include "framework/base/enum_traits.h"

namespace quor {

EnumNames::EnumNames(std::vector<Entry> entries) : all(std::move(entries)) {
    for (const Entry& entry : all) {
        byName.try_emplace(entry.name.lower(), entry);
        byValue[entry.value] = entry.name;
    }
}

std::vector<EnumNames::Entry> EnumNames::sortedByName() const {
    std::vector<Entry> sorted;
    for (const auto& [key, entry] : byName) sorted.push_back(entry);
    return sorted;
}

String EnumNames::nameOf(int value) const {
    const auto found = byValue.find(value);
    return found == byValue.end() ? String() : found->second;
}

std::optional<int> EnumNames::valueOf(const String& name) const {
    const auto found = byName.find(name.lower());
    if (found == byName.end()) return std::nullopt;
    return found->second.value;
}

} // namespace quor
