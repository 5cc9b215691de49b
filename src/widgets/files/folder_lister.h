#pragma once

#include <functional>

#include "widgets/files/address_bar_item.h"

namespace qwx {

// The lists of the address bar. These functions may be called from any thread. If they are cancelled, the
// list is incomplete. A folder that can't be read counts as empty.

using IsListingCancelled = std::function<bool()>;

/// Returns the folders in a folder, sorted by name.
FolderList listSubFolders(const quor::ShellPath& folder, const IsListingCancelled& isCancelled = {});
/// Returns the root folder and the user's documents, then the path from the top item to the folder. The
/// folder is listed among its siblings, and is followed by the folders in it.
FolderList listFolderTree(const quor::ShellPath& folder, const IsListingCancelled& isCancelled = {});
/// Returns the folders with which the user may complete a typed path.
FolderList listSuggestions(const quor::String& text, const IsListingCancelled& isCancelled = {});

} // namespace qwx
