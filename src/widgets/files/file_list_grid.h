#pragma once

#include <wx/timer.h>

#include "widgets/files/file_list_model.h"
#include "widgets/files/file_menu.h"
#include "widgets/grid/model_grid.h"

namespace qwx {

class EmptyNotice;
class HeaderView;
class TextEdit;

/// The files and folders of one folder. The user selects, opens, renames and drags them, drops others on
/// them, and makes new folders. What is selected stays so when the list is read again.
class FileListGrid final : public AbstractModelGrid, private IRename {
  public:
    explicit FileListGrid(wxWindow* parent);
    ~FileListGrid() override;

    // Of each pair, the second signal is raised only while nobody listens to the first.
    const quor::Signal<const quor::ShellPath&> selectedPathChanged; ///< the first one; invalid without any
    const quor::Signal<const quor::String&> selectedFileChanged;
    /// The first selected file is another one now, under the same path.
    const quor::Signal<const quor::String&> selectedFileReplaced;
    const quor::Signal<const quor::ShellPath&> itemActivated; ///< by a double click or Enter
    const quor::Signal<const quor::String&> fileActivated;    ///< or `folderActivated`
    const quor::Signal<const quor::String&> folderActivated;
    /// The user has made, renamed, moved or deleted something in the folder.
    const quor::Signal<> folderEdited;

    void setFolder(const quor::ShellPath& folder);
    const quor::ShellPath& currentFolder() const { return files.currentFolder(); }
    void refresh() { files.refresh(); }
    /// Patterns with ";" between them, which files have to match.
    void setFilter(const quor::String& patterns);
    /// The one that the filter gives to a name without any.
    const quor::String& defaultExtension() const { return extension; }
    void setColumns(const std::vector<FileListColumn>& columns);

    /// In the order in which they were selected.
    std::vector<FileListItem> selectedItems() const;
    quor::StringList selectedPaths() const;
    /// Selects an item and scrolls to it, as soon as the list has it.
    void selectPath(const quor::String& path);

    /// Opens the first selected item.
    void activate();
    /// The top item holds none but those that are there.
    bool canMakeFolder() const { return !currentFolder().getFileSystemPath().empty(); }
    /// Asks for the name, and selects the new folder.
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
    void rename(int row) override;

    void connectSignals();
    void acceptDrops();
    const FileListItem* itemAtRow(int row) const;
    void onSelectionChanged();
    void tellSelection();
    void followList();
    void tellReplacedFile();
    void onEdited();
    void commitRename(const quor::String& text);
    bool showMenu(wxPoint position);

    FileListModel files;
    quor::ModelProxySort sorted;
    HeaderView* header;
    quor::String extension;
    quor::StringList wantedPaths; // what is selected, or will be when the list has it
    bool revealsWanted = false;
    quor::StringList toldPaths;
    std::optional<FileListItem> seenFile; // the first selected one, as the disk has last told it
    bool isFollowingList = false;
    quor::GuardedPtr<TextEdit> nameEdit;
    quor::String renamedPath; // that `nameEdit` is for
    bool wasPressedRowSelected = false;
    TrackedCell renamedCell; // that a click or a menu is for
    wxTimer renameDelay;     // after the click: a second one may follow
    EmptyNotice* const notice;
    wxTimer readingDelay;
};

} // namespace qwx
