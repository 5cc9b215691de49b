/*
 * Indexes pictures by kind, name and scale, and picks the best scale for a request. Each list of
 * entries is kept sorted by percent without duplicates, which the binary searches rely on. The
 * index is filled on the first call of appResources: SVG files get scale 0, while PNG files are
 * first grouped by name and width, since their scales depend on the whole group.
 */
#include "framework/base/icon_resource_index.h"

#include <algorithm>

#include "framework/base/resources.h"

namespace quor {

void IconResourceIndex::add(std::string_view kind, std::string_view name, Entry entry) {
    auto& scales = kinds[std::string(kind)][std::string(name)];
    // This is the first entry that isn't below the new scale: either the one to replace, or the
    // place where inserting keeps the order.
    const auto place = std::ranges::lower_bound(scales, entry.percent, {}, &Entry::percent);
    if (place != scales.end() && place->percent == entry.percent) {
        *place = entry;
    } else {
        scales.insert(place, entry);
    }
}

// The span points into the index, so a later add with the same kind and name can invalidate it.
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
    // With the scales 100 and 200, a request for 150 gives 200, and one for 300 also gives 200.
    return place == scales.end() ? &scales.back() : &*place;
}

namespace {

/// The PNG files of one drawing, by their widths in pixels.
using Drawing = std::map<int, std::string_view>;
using Drawings = std::map<std::string, Drawing, std::less<>>;

/// Returns the drawings in the program. The build names their files "png/WIDTH/NAME.png".
Drawings drawingsInProgram() {
    constexpr std::string_view folder = "png/";
    Drawings drawings;
    for (const auto path : resourceNames(folder)) {
        const auto slash = path.find('/', folder.size());
        const std::string width(path.substr(folder.size(), slash - folder.size()));
        // "png/32/save.png" gives the width 32 and the name "save". Only the last dot is cut, so
        // "save.48x48" stays whole.
        const std::string name(path.substr(slash + 1, path.rfind('.') - slash - 1));
        drawings[name][std::stoi(width)] = *loadResource(path);
    }
    return drawings;
}

void addScales(IconResourceIndex& index, const std::string& name, const Drawing& drawing, int naturalWidth) {
    for (const auto& [width, bytes] : drawing) {
        // Narrower files are skipped, so no scale is below 100. A width of 24 for a natural 16
        // gives 150.
        if (width >= naturalWidth) index.add("png", name + ".png", {width * 100 / naturalWidth, bytes});
    }
}

/// Adds a drawing under its name. Adds an icon also under names such as "save.48x48", for other sizes.
void addDrawing(IconResourceIndex& index, const std::string& name, const Drawings& drawings) {
    constexpr std::pair<const char*, int> sizes[] = {{".16x16", 16}, {".48x48", 48}};
    const Drawing& drawing = drawings.at(name);
    for (const auto& [suffix, width] : sizes) {
        if (name.ends_with(suffix)) return addScales(index, name, drawing, width);
    }
    // The map is sorted by width, so its first key is the smallest.
    const int naturalWidth = drawing.begin()->first;
    addScales(index, name, drawing, naturalWidth);
    if (naturalWidth != 16) return; // a picture, not an icon
    for (const auto& [suffix, width] : sizes) {
        // A drawing made for that size takes precedence. Otherwise widths 16, 48 and 96 of "save"
        // give "save.48x48" the scales 100 and 200.
        if (!drawings.contains(name + suffix)) addScales(index, name + suffix, drawing, width);
    }
}

IconResourceIndex picturesInProgram() {
    constexpr std::string_view folder = "icons/";
    IconResourceIndex index;
    for (const auto path : resourceNames(folder)) {
        index.add("svg", path.substr(folder.size()), {0, *loadResource(path)});
    }
    const Drawings drawings = drawingsInProgram();
    for (const auto& [name, drawing] : drawings) addDrawing(index, name, drawings);
    return index;
}

} // namespace

IconResourceIndex& appResources() {
    static IconResourceIndex resources = picturesInProgram();
    return resources;
}

} // namespace quor
