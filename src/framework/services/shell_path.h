#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "framework/base/string.h"

namespace quor {

/// A place that the user can browse to: a file, a folder, or the top item. The top item holds the places from
/// which users start: their home and documents, the whole file system and what is mounted. Every path belongs
/// to one of these places, and ends its way up there: to that through which the user came, else to the
/// nearest.
class ShellPath {
  public:
    /// No place at all.
    ShellPath() = default;
    static ShellPath top();
    /// The places in the top item, in the order in which they are shown.
    static std::vector<ShellPath> places();
    /// What a text leads to, which may be a path or a file's URL (`localPathFromText`). It belongs to the
    /// place with the longest matching beginning. Invalid when there is no such file or folder, and for a
    /// relative path: users don't know where the program would look for it.
    static ShellPath fromPath(const String& text);
    /// The item of a path, whether there is something now or not.
    static ShellPath at(const String& path);

    bool isValid() const { return isTopItem || !path.empty(); }
    bool isTop() const { return isTopItem; }
    /// Whether this is a file and no folder.
    bool isFile() const;
    /// Empty for the top item.
    const String& getFileSystemPath() const { return path; }
    /// A place's own name, else that of the file.
    String getDisplayName() const;
    /// The names from the place down to this item.
    String getDisplayPathAddressBar() const;

    /// The name of this folder's picture in the desktop's icon theme.
    String getIconName() const;

    /// An item in this folder; invalid when there is none of this name.
    ShellPath child(const String& name) const;
    /// This item on the way that leads to the other one, when one of them lies in the other. Else itself.
    ShellPath rebase(const ShellPath& other) const;
    /// The places in the top item, or the folders in this one by their names, without the hidden ones. A
    /// folder that can't be read has none. Any thread may ask, and ends that when it is cancelled.
    std::vector<ShellPath> getSubFolders(const std::function<bool()>& isCancelled = {}) const;
    /// Ends at the first one.
    bool hasSubFolders() const;
    /// The top item for a place and for itself.
    ShellPath parent() const;
    /// The number of steps up to the top item.
    int getDepth() const;
    /// The items from the place down to this one; the top item alone for itself.
    std::vector<ShellPath> getBreadCrumbs() const;

    bool operator==(const ShellPath& other) const {
        return isTopItem == other.isTopItem && path == other.path;
    }

  private:
    ShellPath(const String& place, const String& path) : place(place), path(path) {}

    String place; ///< the path of the place that this belongs to
    String path;
    bool isTopItem = false;
};

/// A file that leads to another place, with a name for it.
struct ShellLink {
    ShellPath target;
    String description; ///< at most 255 characters
    String path;        ///< of the link's own file

    /// Nothing when the file is no link. The target may be missing for now, as when its medium is unplugged.
    static std::optional<ShellLink> load(const String& path);
    /// Keeps the path when that succeeds.
    bool save(const String& newPath);
};

/// Where a link leads; any other path itself.
String resolveShortcut(const String& path);

} // namespace quor
