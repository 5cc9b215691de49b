#pragma once

#include <functional>

#include "widgets/files/address_bar_item.h"

namespace qwx {

// What the address bar lists. Any thread may ask; a cancelled list is incomplete. Folders that can't be read
// have no others in them.

using IsListingCancelled = std::function<bool()>;

/// The folders in one, by their names.
FolderList listSubFolders(const quor::ShellPath& folder, const IsListingCancelled& isCancelled = {});
/// The places from which users start, then the way from the top item down to the folder. It stands among its
/// siblings, and the folders in it follow it.
FolderList listFolderTree(const quor::ShellPath& folder, const IsListingCancelled& isCancelled = {});
/// The folders by which the user may go on typing a path: those in the folder that the text names, or else in
/// the one above it.
FolderList listSuggestions(const quor::String& text, const IsListingCancelled& isCancelled = {});

} // namespace qwx
