/*
 * Assigns each path to a place, which is a standard folder or a mounted volume, and lets callers
 * browse from there. `at` picks the place by comparing plain absolute paths. `parent` climbs to
 * that place and then to the top item, and the bread crumbs, the depth and the address bar are
 * built on this climb. The places are collected anew for each lookup, so the result follows the
 * volumes mounted at that time.
 */
#include "framework/services/shell_path.h"

#include <algorithm>
#include <filesystem>

#include "framework/base/name_order.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "platform/desktop.h"
#include "platform/folders.h"
#include "platform/volumes.h"

namespace quor {

namespace {

struct Place {
    String path;
    String name;
    const char* icon;
};

const char* iconOf(platform::VolumeKind kind) {
    switch (kind) {
        case platform::VolumeKind::Removable:
            return "drive-removable-media";
        case platform::VolumeKind::Network:
            return "folder-remote";
        case platform::VolumeKind::Optical:
            return "media-optical";
        default:
            return "drive-harddisk";
    }
}

/// Returns an absolute path without "/" at its end.
String plainPath(const String& anyPath) {
    const String path = absolutePath(anyPath);
    // A path that ends in "/" has an empty file name: "/media/usb/" becomes "/media/usb".
    return fileName(path).empty() ? parentPath(path) : path;
}

std::vector<Place> allPlaces() {
    std::vector<Place> places = {
        {fromSystemPath(platform::homeFolder()), translate("Home"), "user-home"},
        {knownFolder(ProgramFolder::Documents), translate("Documents"), "folder-documents"},
        {"/", translate("File System"), "drive-harddisk"}};
    for (const auto& volume : platform::mountedVolumes())
        places.push_back({fromSystemPath(volume.folder), volume.name, iconOf(volume.kind)});
    // Places are compared with item paths as text, so both must have the same plain form.
    for (Place& place : places) place.path = plainPath(place.path);
    return places;
}

std::optional<Place> placeAt(const String& path) {
    const std::vector<Place> places = allPlaces();
    // The first match wins. A volume mounted at the home folder is thus still shown as the home
    // folder.
    const auto found = std::ranges::find(places, path, &Place::path);
    return found == places.end() ? std::nullopt : std::optional(*found);
}

/// Calls the function with each entry of a folder, until the function returns false. The second argument is
/// true for a visible folder.
template <class Function>
void forEachSubFolder(const String& folder, Function function) {
    std::error_code error;
    std::filesystem::directory_iterator entry(toSystemPath(folder), error);
    // An error ends the loop without an exception, so an unreadable folder seems empty.
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
        std::error_code unknown; // a link to nothing is no folder
        const bool isShown = !entry->path().filename().native().starts_with('.');
        // Hidden entries and files are passed on as well, with false, so that the function can
        // stop the loop at any entry.
        if (!function(*entry, isShown && entry->is_directory(unknown))) return;
    }
}

bool isWithin(const String& folder, const String& path) {
    const std::wstring_view inner = path.view(), outer = folder.view();
    if (!inner.starts_with(outer)) return false;
    // The match must end at a separator: "/home/ada" contains "/home/ada/x" but not "/home/adam".
    // The root already ends in "/", so it contains every absolute path.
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
        // Equality ignores the place, so two places with the same folder appear once, under the
        // earlier one.
        const bool isNew = std::find(items.begin(), items.end(), item) == items.end();
        if (isNew && isDirectory(place.path)) items.push_back(item);
    }
    return items;
}

ShellPath ShellPath::fromPath(const String& text) {
    const String path = localPathFromText(text);
    // Relative paths are refused here, because `at` would make them absolute.
    return isAbsolutePath(path) && pathExists(path) ? at(path) : ShellPath();
}

ShellPath ShellPath::at(const String& anyPath) {
    const String path = plainPath(anyPath);
    String nearest;
    // The longest place that contains the path wins. With "/", "/home/ada" and
    // "/home/ada/Documents", the path "/home/ada/Documents/a.txt" gets the last one, as 19
    // characters beat 9 and 1.
    for (const Place& place : allPlaces())
        if (isWithin(place.path, path) && place.path.length() > nearest.length()) nearest = place.path;
    return {nearest, path};
}

bool ShellPath::isFile() const {
    std::error_code error;
    // Follows links, so a link to a folder is no file. A link to nothing gives false instead of an
    // exception.
    const std::filesystem::file_status status = std::filesystem::status(toSystemPath(path), error);
    return std::filesystem::exists(status) && !std::filesystem::is_directory(status);
}

String ShellPath::getDisplayName() const {
    if (isTopItem) return translate("Computer");
    // Only an item that is its own place gets the place's name. The same folder reached from an
    // outer place shows its file name, and so does a volume that is no longer mounted.
    const auto known = path == place ? placeAt(path) : std::nullopt;
    return known ? known->name : fileName(path);
}

String ShellPath::getIconName() const {
    if (isTopItem) return "computer";
    const auto known = path == place ? placeAt(path) : std::nullopt;
    return known ? known->icon : "folder";
}

String ShellPath::getDisplayPathAddressBar() const {
    String names;
    for (const ShellPath& crumb : getBreadCrumbs())
        names += (names.empty() ? String() : String("/")) + crumb.getDisplayName();
    return names;
}

ShellPath ShellPath::child(const String& name) const {
    // The top item has no path, so it has no children by name either.
    if (path.empty() || name.empty()) return {};
    const String item = pathInFolder(path, name);
    return pathExists(item) ? ShellPath(place, item) : ShellPath();
}

ShellPath ShellPath::rebase(const ShellPath& other) const {
    if (path.empty() || other.path.empty()) return *this;
    // The new place must contain this path, or `parent` would never reach it. If the other item is
    // "/home/ada/a/b" in the place "/home/ada", then "/home/ada/a" moves to that place, but
    // "/home" stays as it is.
    const bool isOnWay =
        isWithin(other.path, path) || (isWithin(path, other.path) && isWithin(other.place, path));
    return isOnWay ? ShellPath(other.place, path) : *this;
}

std::vector<ShellPath> ShellPath::getSubFolders(const std::function<bool()>& isCancelled) const {
    if (isTopItem) return places();
    std::vector<ShellPath> folders;
    if (path.empty()) return folders;
    forEachSubFolder(path, [&](const std::filesystem::directory_entry& entry, bool isFolder) {
        if (isFolder) folders.push_back(ShellPath(place, fromSystemPath(entry.path())));
        // Asked after each entry. A cancelled call returns the folders found so far.
        return !isCancelled || !isCancelled();
    });
    std::ranges::sort(folders, [](const ShellPath& left, const ShellPath& right) {
        const int order = compareNames(left.path, right.path);
        // Plain comparison settles ties, so that different paths have a fixed order.
        return order < 0 || (order == 0 && left.path < right.path);
    });
    return folders;
}

bool ShellPath::hasSubFolders() const {
    bool isFound = isTopItem;
    if (!path.empty()) {
        forEachSubFolder(path, [&](const auto&, bool isFolder) {
            // The loop stops at the first visible folder, so the last value assigned is the
            // answer.
            isFound = isFolder;
            return !isFound;
        });
    }
    return isFound;
}

ShellPath ShellPath::parent() const {
    if (!isValid()) return {};
    return isTopItem || path == place ? top() : ShellPath(place, parentPath(path));
}

int ShellPath::getDepth() const {
    // A place has depth 1, and a folder directly in it has 2. Invalid items have 0, like the top
    // item.
    return isTopItem ? 0 : static_cast<int>(getBreadCrumbs().size());
}

// Climbs from the item to its place, then reverses the list: "/home/ada/a" in the place
// "/home/ada" gives "/home/ada", "/home/ada/a". The climb ends only if the place contains the
// path. The top item yields just itself.
std::vector<ShellPath> ShellPath::getBreadCrumbs() const {
    if (!isValid()) return {};
    std::vector<ShellPath> crumbs = {*this};
    while (!crumbs.back().parent().isTop()) crumbs.push_back(crumbs.back().parent());
    std::reverse(crumbs.begin(), crumbs.end());
    return crumbs;
}

std::optional<ShellLink> ShellLink::load(const String& path) {
    const auto link = platform::readDesktopLink(toSystemPath(path));
    if (!link) return std::nullopt;
    return ShellLink{ShellPath::at(fromSystemPath(link->target)), link->name, path};
}

bool ShellLink::save(const String& newPath) {
    // The top item and invalid items have no path to link to.
    if (target.getFileSystemPath().empty()) return false;
    constexpr size_t longestDescription = 255;
    const String name = description.substr(0, longestDescription);
    const bool isSaved = platform::writeDesktopLink(
        toSystemPath(newPath), {name.toUtf8(), toSystemPath(target.getFileSystemPath())});
    if (isSaved) path = newPath;
    return isSaved;
}

String resolveShortcut(const String& path) {
    if (!hasExtension(path, "desktop")) return path; // other files needn't be read
    const auto link = ShellLink::load(path);
    // A ".desktop" file that can't be loaded as a link stands for itself.
    return link ? link->target.getFileSystemPath() : path;
}

} // namespace quor
