#include "framework/services/shell_path.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "framework/services/paths.h"
#include "platform/desktop.h"
#include "platform/folders.h"
#include "platform/volumes.h"

namespace quor {

namespace {

struct Place {
    String path;
    String name;
};

std::vector<Place> allPlaces() {
    std::vector<Place> places = {{fromSystemPath(platform::homeFolder()), translate("Home")},
                                 {knownFolder(ProgramFolder::Documents), translate("Documents")},
                                 {"/", translate("File System")}};
    for (const auto& volume : platform::mountedVolumes())
        places.push_back({fromSystemPath(volume.folder), volume.name});
    return places;
}

bool isWithin(const String& folder, const String& path) {
    const std::wstring_view inner = path.view(), outer = folder.view();
    if (!inner.starts_with(outer)) return false;
    return outer.ends_with(L'/') || inner.size() == outer.size() || inner[outer.size()] == L'/';
}

} // namespace

ShellPath ShellPath::top() {
    ShellPath item;
    item.isTopItem = true;
    return item;
}

std::vector<ShellPath> ShellPath::places() {
    std::vector<ShellPath> items;
    for (const Place& place : allPlaces()) {
        const ShellPath item(place.path, place.path);
        const bool isNew = std::find(items.begin(), items.end(), item) == items.end();
        if (isNew && isDirectory(place.path)) items.push_back(item);
    }
    return items;
}

ShellPath ShellPath::fromPath(const String& text) {
    const String path = localPathFromText(text);
    return pathExists(path) ? at(path) : ShellPath();
}

ShellPath ShellPath::at(const String& anyPath) {
    String path = absolutePath(anyPath);
    if (fileName(path).empty()) path = parentPath(path);
    String nearest;
    for (const Place& place : allPlaces())
        if (isWithin(place.path, path) && place.path.length() > nearest.length()) nearest = place.path;
    return {nearest, path};
}

bool ShellPath::isFile() const {
    return !path.empty() && pathExists(path) && !isDirectory(path);
}

String ShellPath::getDisplayName() const {
    if (isTopItem) return translate("Computer");
    if (path != place) return fileName(path);
    const std::vector<Place> known = allPlaces();
    const auto found = std::find_if(known.begin(), known.end(),
                                    [&](const Place& candidate) { return candidate.path == path; });
    return found == known.end() ? fileName(path) : found->name;
}

String ShellPath::getDisplayPathAddressBar() const {
    String names;
    for (const ShellPath& crumb : getBreadCrumbs())
        names += (names.empty() ? String() : String("/")) + crumb.getDisplayName();
    return names;
}

ShellPath ShellPath::child(const String& name) const {
    if (path.empty() || name.empty()) return {};
    const ShellPath item(place, appendPath(path, name));
    return pathExists(item.path) ? item : ShellPath();
}

ShellPath ShellPath::parent() const {
    if (!isValid()) return {};
    return isTopItem || path == place ? top() : ShellPath(place, parentPath(path));
}

int ShellPath::getDepth() const {
    return isTopItem ? 0 : static_cast<int>(getBreadCrumbs().size());
}

std::vector<ShellPath> ShellPath::getBreadCrumbs() const {
    if (!isValid()) return {};
    std::vector<ShellPath> crumbs = {*this};
    while (!crumbs.back().parent().isTop()) crumbs.push_back(crumbs.back().parent());
    std::reverse(crumbs.begin(), crumbs.end());
    return crumbs;
}

ShellPath ShellPath::rebase(const ShellPath& folder) const {
    if (path.empty() || folder.path.empty() || !isWithin(folder.path, path)) return {};
    return {folder.place, path};
}

std::optional<ShellLink> ShellLink::load(const String& path) {
    const auto link = platform::readDesktopLink(toSystemPath(path));
    if (!link) return std::nullopt;
    return ShellLink{ShellPath::at(fromSystemPath(link->target)), link->name, path};
}

bool ShellLink::save(const String& newPath) {
    if (target.getFileSystemPath().empty()) return false;
    constexpr size_t longestDescription = 255;
    const String name = description.substr(0, longestDescription);
    const bool isSaved = platform::writeDesktopLink(
        toSystemPath(newPath), {name.toUtf8(), toSystemPath(target.getFileSystemPath())});
    if (isSaved) path = newPath;
    return isSaved;
}

String resolveShortcut(const String& path) {
    const auto link = ShellLink::load(path);
    return link ? link->target.getFileSystemPath() : path;
}

} // namespace quor
