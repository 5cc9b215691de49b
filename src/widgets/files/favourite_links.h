#pragma once

#include "framework/models/random_access_model.h"
#include "framework/services/shell_path.h"

namespace qwx {

/// One column: the name that the user gave, or else the path.
class ShellLinkTraits : public quor::FieldTraitsColumns<quor::ShellLink> {
  public:
    ShellLinkTraits();
};

/// The user's favourite folders. Each is a link in a file of its own, which the desktop understands, too.
class FavouriteLinks final : public quor::DequeModel<quor::ShellLink, ShellLinkTraits> {
  public:
    using Links = std::deque<quor::ShellLink>;

    /// Those in a folder, of which there may be none. Any thread may look.
    static Links find(const quor::String& folder);
    /// New ones are saved in the folder, which is made when it is missing.
    void show(const quor::String& newFolder, Links links);
    /// Appends a favourite; false when it can't be saved.
    bool add(const quor::ShellPath& target, const quor::String& name);
    /// Deletes a favourite with its file; false when that can't be deleted.
    bool remove(int row);

  private:
    quor::String folder;
};

} // namespace qwx
