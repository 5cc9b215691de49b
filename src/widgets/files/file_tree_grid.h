#pragma once

#include <map>
#include <optional>

#include "widgets/files/file_tree_model.h"
#include "widgets/grid/tree_grid.h"

namespace qwx {

/// The tree of the user's folders, one of which is the current one. Folders can be dragged away, and files
/// can be moved into folders by dropping them there.
class FileTreeGrid final : public AbstractTreeGrid {
  public:
    explicit FileTreeGrid(wxWindow* parent);

    /// Emitted when a folder becomes the current one, even if the tree hasn't read it yet.
    const quor::Signal<const quor::ShellPath&> pathChanged;

    const quor::ShellPath& path() const { return currentPath; }
    /// Makes a folder the current one. The tree then selects it, and expands it if `expandTarget` is true. If
    /// the tree doesn't have the folder, it selects the nearest one above.
    void setPath(const quor::ShellPath& path, bool expandTarget);
    void goUp();
    void refresh() { tree.refresh(); }

  private:
    /// The search for a folder that the tree doesn't show yet.
    struct Journey {
        bool expandsTarget;
        /// The folder that was last read again to find the next one.
        quor::ShellPath searched;
    };

    void continueJourney();
    void select(const quor::ModelIndex& folder);
    void onFolderRead();
    void onFolderSelected(const quor::ModelIndex& folder);
    void dragSelectedFolder();
    void fitColumnWidth();

    void ensureIndexVisible(const quor::ModelIndex& index) override;
    void onContextMenu(wxContextMenuEvent& event) override;
    void onSize(wxSizeEvent& event) override;

    FileTreeModel tree;
    quor::ShellPath currentPath;
    /// The selected folder. It differs from `currentPath` while the tree doesn't have the current folder.
    quor::RCPtr<FileTreeModel::Node> selectedFolder;
    std::optional<Journey> journey;
    std::map<quor::String, int> textWidths; ///< cached, as the tree changes often while it is read
    wxFont measuredFont;
    bool expandsTargets = false;
    bool isBusy = false; ///< true while the program itself changes the selection
};

} // namespace qwx
