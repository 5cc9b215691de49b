#pragma once

#include "framework/models/random_access_model.h"
#include "framework/services/shell_path.h"

namespace qwx {

/// A folder in one of the address bar's lists. It may be made on any thread.
struct FileAddressBarItem {
    FileAddressBarItem(const quor::ShellPath& path, int depth)
        : path(path), name(path.getDisplayName()), iconName(path.getIconName()), depth(depth) {}

    quor::ShellPath path;
    quor::String name;
    quor::String iconName;
    int depth; ///< the level by which the list indents it
};

using FolderList = std::deque<FileAddressBarItem>;

/// Shows indented names, for the list below the address bar.
class FileAddressBarItemTraits : public quor::FieldTraitsColumns<FileAddressBarItem> {
  public:
    FileAddressBarItemTraits();
};
using FolderListModel = quor::DequeModel<FileAddressBarItem, FileAddressBarItemTraits>;

/// Shows whole paths, for the suggestions.
class FileAddressBarItemAutocompleteTraits : public quor::FieldTraitsColumns<FileAddressBarItem> {
  public:
    FileAddressBarItemAutocompleteTraits();
};
using FolderSuggestionModel = quor::DequeModel<FileAddressBarItem, FileAddressBarItemAutocompleteTraits>;

} // namespace qwx
