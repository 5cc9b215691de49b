#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "framework/base/string.h"

namespace quor {

/// An item that the user can browse to: a file, a folder, or the top item. The top item holds the places from
/// which users start: their home and documents, the whole file system, and mounted media.
///
/// Every path belongs to one of these places, usually the innermost. Its parents lead up to that place.
class ShellPath {
  public:
    /// An invalid item.
    ShellPath() = default;
    static ShellPath top();
    /// Returns the places in the top item, in the order in which they are shown.
    static std::vector<ShellPath> places();
    /// Returns the item for an absolute path or a file's URL. Invalid if there is no such file or folder.
    static ShellPath fromPath(const String& text);
    /// Returns the item for a path, whether anything exists there or not.
    static ShellPath at(const String& path);

    bool isValid() const { return isTopItem || !path.empty(); }
    bool isTop() const { return isTopItem; }
    bool isFile() const;
    /// Empty for the top item.
    const String& getFileSystemPath() const { return path; }
    /// Returns the file's name, or a place's own name.
    String getDisplayName() const;
    /// Returns the names of all items from the place down to this one, with "/" between them.
    String getDisplayPathAddressBar() const;

    /// Returns the name of the folder's icon in the desktop's icon theme.
    String getIconName() const;

    /// Returns an item in this folder. Invalid if there is none with this name.
    ShellPath child(const String& name) const;
    /// Returns this item, but in the other item's place if one item contains the other.
    ShellPath rebase(const ShellPath& other) const;
    /// Returns the folder's visible sub-folders, sorted by name. For the top item, returns the places.
    /// Thread-safe.
    std::vector<ShellPath> getSubFolders(const std::function<bool()>& isCancelled = {}) const;
    /// Tells quickly whether `getSubFolders` would find any.
    bool hasSubFolders() const;
    /// Returns the folder that contains this item. For a place, returns the top item.
    ShellPath parent() const;
    /// Returns the number of steps up to the top item.
    int getDepth() const;
    /// Returns the items from the place down to this one.
    std::vector<ShellPath> getBreadCrumbs() const;

    bool operator==(const ShellPath& other) const {
        return isTopItem == other.isTopItem && path == other.path;
    }

  private:
    ShellPath(const String& place, const String& path) : place(place), path(path) {}

    String place; ///< the path of the place to which the item belongs
    String path;
    bool isTopItem = false;
};

/// A link file that leads to another file or folder, and has a name for it.
struct ShellLink {
    ShellPath target;
    String description; ///< only the first 255 characters are saved
    String path;        ///< the path of the link file itself

    /// Returns nothing if the file is no link. The target may be missing.
    static std::optional<ShellLink> load(const String& path);
    /// Writes the link file. Sets `path` if that succeeds.
    bool save(const String& newPath);
};

/// Returns the target of a link file. Returns any other path unchanged.
String resolveShortcut(const String& path);

} // namespace quor
