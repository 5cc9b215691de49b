#pragma once

#include <functional>

#include <wx/menu.h>

#include "framework/base/string.h"
#include "widgets/graphics/icon.h"

namespace qwx {

class Action;

/// A menu whose items run a command or an action. `wxWindow::PopupMenu` shows it as a pop-up, and returns
/// once the menu is closed and the chosen item has run.
class MenuPopup : public wxMenu {
  public:
    using Command = std::function<void()>;

    /// The title is shown above the items of a pop-up.
    explicit MenuPopup(const quor::String& title = {}) : wxMenu(title) {}

    wxMenuItem* append(const quor::String& label, Command command);
    wxMenuItem* append(const quor::String& label, const Icon& icon, Command command);
    /// Appends an item with the caller's own id and a text for the status bar. The command may be empty if
    /// the caller evaluates the chosen id.
    wxMenuItem* append(int id, const quor::String& label, const quor::String& help = {},
                       Command command = {});
    /// Appends an item that always looks like the action.
    wxMenuItem* append(Action& action);
    /// Appends the actions with these names, and separators between the groups. Unknown names are skipped.
    void appendActions(std::initializer_list<std::initializer_list<const char*>> groups);
    /// Appends an item that is ticked if `checked` is true.
    wxMenuItem* appendCheck(const quor::String& label, bool checked, Command command);
    /// Appends a menu inside this one, which owns it.
    MenuPopup* appendSubMenu(const quor::String& label, const Icon& icon = {}, const quor::String& help = {});

  private:
    wxMenuItem* add(wxMenuItem* item, const Icon& icon, Command command);
};

} // namespace qwx
