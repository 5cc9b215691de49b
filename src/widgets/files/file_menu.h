#pragma once

#include <functional>

#include "framework/base/string_list.h"
#include "framework/services/shell_path.h"
#include "widgets/actions/menu_popup.h"

namespace qwx {

/// Who shows files in rows, and can rename them there.
class IRename {
  public:
    virtual ~IRename() = default;
    virtual void rename(int row) = 0;
};

/// What the menus for files and folders share. What fails is told over their window.
class FileMenu : public MenuPopup {
  public:
    /// Opens the menu at a position on the screen, or at the pointer. Answers whether a command has run,
    /// after which folders may hold something else.
    bool show(wxPoint position = wxDefaultPosition);

  protected:
    explicit FileMenu(wxWindow& window) : window(window) {}

    wxMenuItem* appendCommand(const quor::String& label, Command command);

    wxWindow& window;

  private:
    bool hasRun = false;
};

/// The menu for one or more items of a folder. A single one can be renamed in its row.
class FilesMenu final : public FileMenu {
  public:
    FilesMenu(wxWindow& window, const quor::StringList& paths, IRename* renamer = nullptr, int row = -1);
};

/// The menu for a folder itself.
class FolderMenu final : public FileMenu {
  public:
    /// Whoever shows the folder may make new ones in a way of its own.
    FolderMenu(wxWindow& window, const quor::ShellPath& folder, Command newFolder = {});
};

/// Asks for a name and makes a folder of it in this one, which isn't the top item. Invalid when the user
/// cancels. Throws when the folder can't be made.
quor::ShellPath createFolder(wxWindow& window, const quor::ShellPath& folder);

} // namespace qwx
