#pragma once

#include <memory>

#include "widgets/files/folder_history.h"
#include "widgets/windows/panel.h"

namespace quor {
class Archive;
class SettingsProperty;
} // namespace quor

namespace qwx {

class FileAddressBar;
class FileListGrid;
class FilePlacesPanel;
class FileTreeGrid;
class Splitter;
class TextEdit;

/// Where the user looks for a file: an address bar over the places, the tree of folders and the list of
/// files, with a box for the file's name. `FileBrowserToolBar` has the commands for it.
class FileBrowserPanel final : public Panel {
  public:
    explicit FileBrowserPanel(wxWindow* parent);

    /// The user has finished: the name box tells the file.
    const quor::Signal<> fileAccepted;
    const quor::Signal<const quor::ShellPath&> folderChanged;
    /// The first selected file, also when another one takes its place; empty for a folder, and when nothing
    /// is selected.
    const quor::Signal<const quor::String&> selectionChanged;

    /// Goes to a folder, or to that of a file, whose name goes into the box.
    void setFolder(const quor::ShellPath& path);
    /// To one that is known to be a folder: the disk isn't asked.
    void openFolder(const quor::ShellPath& path);
    /// The same for a path that was typed or remembered. When nothing is there, the user is asked whether to
    /// make a folder, or else gets to the nearest one above.
    void openPath(const quor::String& path);
    const quor::ShellPath& currentFolder() const { return folder; }
    const quor::String& currentFolderPath() const { return folder.getFileSystemPath(); }

    bool canGoBack() const { return history.canGoBack(); }
    bool canGoForward() const { return history.canGoForward(); }
    bool canMakeFolder() const;
    void goBack();
    void goForward();
    void goUp();
    void refresh();
    void newFolder();

    /// Several names are quoted, with blanks between them.
    quor::String nameText() const;
    void setNameText(const quor::String& text);
    void focusName();
    /// For opening files: a name that the user took from the list stands for that file alone, and is
    /// forgotten in other folders.
    void setForgetsListedNames(bool on) { forgetsListedNames = on; }
    /// Patterns with ";" between them, which files have to match.
    void setListFilter(const quor::String& patterns);
    /// The one that the filter gives to a name without any.
    const quor::String& defaultExtension() const;

    /// Stores or loads how the room is divided.
    void serializeLayout(quor::Archive& archive);
    std::shared_ptr<quor::SettingsProperty> layoutSetting(const quor::String& key);

  private:
    void arrange();
    void connectSignals();
    void enterFolder(const quor::ShellPath& path);
    void onListSelection();
    void onListActivated(const quor::ShellPath& path);
    void acceptName();
    void filterBy(const quor::String& text);
    bool offerToCreate(const quor::String& path);

    quor::ShellPath folder;
    FolderHistory history;
    quor::String listedName; // the last one that came from the list
    bool forgetsListedNames = false;

    FileAddressBar* const addressBar;
    Splitter* const mainSplitter;
    Splitter* const leftSplitter;
    FilePlacesPanel* const places;
    FileTreeGrid* const tree;
    Panel* const files;
    FileListGrid* const list;
    TextEdit* const name;
};

} // namespace qwx
