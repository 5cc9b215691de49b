/*
 * Keeps the visited folders in one list, with an index that moves along it.
 */
#include "widgets/files/folder_history.h"

namespace qwx {

void FolderHistory::push(const quor::ShellPath& folder) {
    if (!folders.empty()) {
        if (folders[current] == folder) return;
        // With A, B, C and B current, `current` becomes 2 and C is dropped, so the new folder
        // lands at index 2.
        folders.resize(++current);
    }
    folders.push_back(folder);
}

quor::ShellPath FolderHistory::back() {
    return canGoBack() ? folders[--current] : quor::ShellPath();
}

quor::ShellPath FolderHistory::forward() {
    return canGoForward() ? folders[++current] : quor::ShellPath();
}

} // namespace qwx
