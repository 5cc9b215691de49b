#pragma once

#include "framework/base/string_list.h"
#include "framework/services/shell_path.h"
#include "widgets/actions/menu_popup.h"

namespace qwx {

/// The base of the menus for files and folders. If a command fails, a message is shown over the window.
class FileMenu : public MenuPopup {
  public:
    /// Opens the menu at a position on the screen, or at the pointer. Returns true if a command has run
    /// that may have changed folders.
    bool show(wxPoint position = wxDefaultPosition);

  protected:
    explicit FileMenu(wxWindow& window) : window(window) {}

    wxMenuItem* appendCommand(const quor::String& label, Command command);

    wxWindow& window;

  private:
    bool hasRun = false;
};

/// The menu for one or more items of a folder.
class FilesMenu final : public FileMenu {
  public:
    /// `rename` is only offered for a single item.
    FilesMenu(wxWindow& window, const quor::StringList& paths, Command rename = {});
};

/// The menu for a folder itself.
class FolderMenu final : public FileMenu {
  public:
    /// `newFolder` replaces the usual way to make a folder.
    FolderMenu(wxWindow& window, const quor::ShellPath& folder, Command newFolder = {});
};

/// Asks for a name, and makes a folder in `folder`, which must not be the top item. Returns an invalid path
/// if the user cancels. Throws if the folder can't be made.
quor::ShellPath createFolder(wxWindow& window, const quor::ShellPath& folder);

} // namespace qwx
