#pragma once

#include "framework/models/random_access_model.h"
#include "framework/services/shell_path.h"

namespace qwx {

/// Has one column with the name that the user has given, or the path if there is none.
class ShellLinkTraits : public quor::FieldTraitsColumns<quor::ShellLink> {
  public:
    ShellLinkTraits();
};

/// The user's favourite folders. Each is stored as a link in its own file.
class FavouriteLinks final : public quor::DequeModel<quor::ShellLink, ShellLinkTraits> {
  public:
    using Links = std::deque<quor::ShellLink>;

    /// Returns the links that are stored in a folder, which may be missing. May be called from any thread.
    static Links find(const quor::String& folder);
    /// Shows the links, and sets the folder for new ones.
    void show(const quor::String& newFolder, Links links);
    /// Appends a favourite. Returns false if it can't be saved.
    bool add(const quor::ShellPath& target, const quor::String& name);
    /// Deletes a favourite and its file. Returns false if the file can't be deleted.
    bool remove(int row);

  private:
    quor::String folder;
};

} // namespace qwx
