/*
 * Builds flat lists of folders in which a depth gives each row its level. The sorted content of
 * one folder is the building block: the tree places it around and below the chosen folder, and the
 * suggestions are the content of the folder that the typed text leads to.
 */
#include "widgets/files/folder_lister.h"

#include <algorithm>

#include "framework/base/name_order.h"
#include "framework/base/paths.h"
#include "framework/services/known_folders.h"

namespace qwx {

using quor::ShellPath;

FolderList listSubFolders(const ShellPath& folder, const IsListingCancelled& isCancelled) {
    FolderList folders;
    const int depth = folder.getDepth() + 1;
    for (const ShellPath& subFolder : folder.getSubFolders(isCancelled))
        folders.emplace_back(subFolder, depth);
    std::ranges::stable_sort(folders, [](const FileAddressBarItem& left, const FileAddressBarItem& right) {
        return quor::compareNames(left.name, right.name) < 0;
    });
    return folders;
}

FolderList listFolderTree(const ShellPath& folder, const IsListingCancelled& isCancelled) {
    FolderList list;
    list.emplace_back(ShellPath::at("/"), 0);
    list.emplace_back(ShellPath::at(quor::knownFolder(quor::ProgramFolder::Documents)), 0);
    if (!folder.isTop()) list.emplace_back(ShellPath::top(), 0);
    const std::vector<ShellPath> way = folder.getBreadCrumbs();
    // Leaves out the last crumb, as the folder itself is added below. If M is chosen among K, M
    // and Z in A, the list goes on with A, K, M, the folders in M, then Z.
    for (size_t step = 0; step + 1 < way.size(); ++step) list.emplace_back(way[step], int(step) + 1);

    const FolderList siblings = folder.isTop() ? FolderList() : listSubFolders(folder.parent(), isCancelled);
    const auto self = std::ranges::find(siblings, folder, &FileAddressBarItem::path);
    // If the folder isn't found among its siblings, they are all left out and it stands alone.
    if (self != siblings.end()) list.insert(list.end(), siblings.begin(), self);
    list.emplace_back(folder, folder.getDepth());
    const FolderList subFolders = listSubFolders(folder, isCancelled);
    list.insert(list.end(), subFolders.begin(), subFolders.end());
    if (self != siblings.end()) list.insert(list.end(), self + 1, siblings.end());
    return list;
}

FolderList listSuggestions(const quor::String& text, const IsListingCancelled& isCancelled) {
    const quor::String typed = quor::String::fromTrimmed(text);
    if (typed.empty()) return listSubFolders(ShellPath::top(), isCancelled);
    const ShellPath folder = ShellPath::fromPath(typed);
    // Text that gives no valid folder counts as unfinished: `/home/us` then lists all folders in
    // `/home`, not just those that match `us`.
    return listSubFolders(folder.isValid() ? folder : ShellPath::fromPath(quor::parentPath(typed)),
                          isCancelled);
}

} // namespace qwx
