#pragma once

#include <wx/timer.h>

#include "widgets/files/file_list_model.h"
#include "widgets/files/file_menu.h"
#include "widgets/grid/model_grid.h"

namespace qwx {

class EmptyNotice;
class HeaderView;
class TextEdit;

/// Shows the files and folders in a folder. The user can select, open, rename and drag them, drop files on
/// them, and make new folders. The selection is kept when the list is read again.
class FileListGrid final : public AbstractModelGrid {
  public:
    explicit FileListGrid(wxWindow* parent);
    ~FileListGrid() override;

    // Connect either `selectedPathChanged` or `selectedFileChanged`, but not both. Likewise, connect either
    // `itemActivated`, or `fileActivated` and `folderActivated`.
    /// The path of the first selected item; invalid if there is none.
    const quor::Signal<const quor::ShellPath&> selectedPathChanged;
    const quor::Signal<const quor::String&> selectedFileChanged;
    /// Emitted when the first selected file has been replaced by another one with the same path.
    const quor::Signal<const quor::String&> selectedFileReplaced;
    const quor::Signal<const quor::ShellPath&> itemActivated; ///< emitted after a double click or Enter
    const quor::Signal<const quor::String&> fileActivated;
    const quor::Signal<const quor::String&> folderActivated;
    /// Emitted when the user has made, renamed, moved or deleted something in the folder.
    const quor::Signal<> folderEdited;

    void setFolder(const quor::ShellPath& folder);
    const quor::ShellPath& currentFolder() const { return files.currentFolder(); }
    void refresh() { files.refresh(); }
    /// Shows only files that match one of the patterns, which are separated by ";".
    void setFilter(const quor::String& patterns);
    /// The extension that the filter adds to a name without one.
    const quor::String& defaultExtension() const { return extension; }
    void setColumns(const std::vector<FileListColumn>& columns);

    /// The selected items, in the order in which they were selected.
    std::vector<FileListItem> selectedItems() const;
    quor::StringList selectedPaths() const;
    /// Selects an item and scrolls to it, as soon as it is in the list.
    void selectPath(const quor::String& path);

    /// Opens the first selected item.
    void activate();
    /// False in the top item, where folders can't be made.
    bool canMakeFolder() const { return !currentFolder().getFileSystemPath().empty(); }
    /// Asks for a name, makes the folder, and selects it.
    void newFolder();

  protected:
    wxWindow* createEditor(int row, int column) override;
    void destroyEditor(wxWindow* window, const TrackedCell& edited) override;
    void onCellMouseDown(const GridCellHit& hit) override;
    void onCellClick(const GridCellHit& hit) override;
    void onCellDoubleClick(const GridCellHit& hit) override;
    void onKeyDown(wxKeyEvent& event) override;
    void onContextMenu(wxContextMenuEvent& event) override;

  private:
    void connectSignals();
    void acceptDrops();
    const FileListItem* itemAtRow(int row) const;
    void onSelectionChanged();
    void tellSelection();
    void followList();
    void tellReplacedFile();
    void onEdited();
    void editClickedName();
    void commitRename(const quor::String& text);
    bool showMenu(wxPoint position);

    FileListModel files;
    quor::ModelProxySort sorted;
    HeaderView* header;
    quor::String extension;
    quor::StringList wantedPaths; // the selected paths, including those that the list doesn't have yet
    bool revealsWanted = false;
    quor::StringList toldPaths;
    std::optional<FileListItem> seenFile; // the first selected file with its last known details
    bool isFollowingList = false;
    quor::GuardedPtr<TextEdit> nameEdit;
    quor::String renamedPath; // the file that `nameEdit` renames
    bool wasPressedRowSelected = false;
    TrackedCell renamedCell; // the cell that was clicked, or for which a menu is open
    wxTimer renameDelay;     // runs after a click, which may be the first half of a double click
    EmptyNotice* const notice;
    wxTimer readingDelay;
};

} // namespace qwx
