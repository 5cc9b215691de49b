#include "framework/base/icon_resource_index.h"

#include <algorithm>

namespace quor {

void IconResourceIndex::add(std::string_view kind, std::string_view name, Entry entry) {
    auto& scales = kinds[std::string(kind)][std::string(name)];
    const auto place = std::ranges::lower_bound(scales, entry.percent, {}, &Entry::percent);
    if (place != scales.end() && place->percent == entry.percent) {
        *place = entry;
    } else {
        scales.insert(place, entry);
    }
}

std::span<const IconResourceIndex::Entry> IconResourceIndex::entries(std::string_view kind,
                                                                     std::string_view name) const {
    const auto names = kinds.find(kind);
    if (names == kinds.end()) return {};
    const auto scales = names->second.find(name);
    if (scales == names->second.end()) return {};
    return scales->second;
}

const IconResourceIndex::Entry* IconResourceIndex::find(std::string_view kind, std::string_view name,
                                                        int percent) const {
    const auto scales = entries(kind, name);
    if (scales.empty()) return nullptr;
    const auto place = std::ranges::lower_bound(scales, percent, {}, &Entry::percent);
    return place == scales.end() ? &scales.back() : &*place;
}

IconResourceIndex& appResources() {
    static IconResourceIndex resources;
    return resources;
}

} // namespace quor
