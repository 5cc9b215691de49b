#pragma once

#include <map>
#include <optional>

#include "widgets/files/file_tree_model.h"
#include "widgets/grid/tree_grid.h"

namespace qwx {

/// The tree of the user's folders. One of them is the current one. Folders can be dragged away, and files
/// dropped on them are moved there.
class FileTreeGrid final : public AbstractTreeGrid {
  public:
    explicit FileTreeGrid(wxWindow* parent);

    /// Another folder is the current one. The tree may still be on its way there.
    const quor::Signal<const quor::ShellPath&> pathChanged;

    const quor::ShellPath& path() const { return currentPath; }
    /// Makes a folder the current one. It is selected, and expanded if wanted, once the tree has read its way
    /// down there, unless the user selects another one meanwhile. For a folder that the tree doesn't show,
    /// the way ends at the nearest one above it.
    void setPath(const quor::ShellPath& path, bool expandTarget);
    void goUp();
    /// Reads again what the tree shows.
    void refresh() { tree.refresh(); }

  private:
    /// The way to a folder that the tree doesn't show yet.
    struct Journey {
        bool expandsTarget;
        /// A folder on the way that was read once more, because the next one seemed to be missing.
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
    /// On a journey, or where it has ended too early, not the current one.
    quor::RCPtr<FileTreeModel::Node> selectedFolder;
    std::optional<Journey> journey;
    std::map<quor::String, int> textWidths; ///< the tree changes often while it is read
    wxFont measuredFont;
    bool expandsTargets = false;
    bool isBusy = false; ///< the selection changes, and not by the user
};

} // namespace qwx
