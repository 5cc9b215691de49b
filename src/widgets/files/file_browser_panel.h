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

/// Lets the user find a file. It has an address bar above the places, the tree of folders, the list of files,
/// and a box for the file's name. `FileBrowserToolBar` has the commands for it.
class FileBrowserPanel final : public Panel {
  public:
    explicit FileBrowserPanel(wxWindow* parent);

    /// Emitted when the user has confirmed the file in the name box.
    const quor::Signal<> fileAccepted;
    const quor::Signal<const quor::ShellPath&> folderChanged;
    /// Emitted with the path of the first selected file, also when another file has replaced it. The path is
    /// empty for a folder, and if nothing is selected.
    const quor::Signal<const quor::String&> selectionChanged;

    /// Goes to a folder. For a file, goes to its folder, and puts its name into the name box.
    void setFolder(const quor::ShellPath& path);
    /// Goes to a path that is known to be a folder. Doesn't access the disk to find out.
    void openFolder(const quor::ShellPath& path);
    /// Goes to a path that was typed or remembered. If it doesn't exist, offers to create it, or else goes to
    /// the nearest folder above it.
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

    /// The text in the name box. Several names are quoted and separated by blanks.
    quor::String nameText() const;
    void setNameText(const quor::String& text);
    void focusName();
    /// Decides whether a name that came from the list is cleared when the user goes to another folder.
    void setForgetsListedNames(bool on) { forgetsListedNames = on; }
    /// Shows only files that match one of the patterns, which are separated by ";".
    void setListFilter(const quor::String& patterns);
    /// The extension that the filter adds to a name without one.
    const quor::String& defaultExtension() const;

    /// Stores or loads the sizes of the panel's parts.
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
    quor::String listedName; // the last name text that came from the list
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
