#pragma once

#include <functional>

#include <wx/menu.h>

#include "framework/base/string.h"
#include "widgets/graphics/icon.h"

namespace qwx {

class Action;

/// A menu whose items know what they do. As a pop-up it is shown by `wxWindow::PopupMenu`, which returns once
/// the menu is closed and the chosen item has run.
class MenuPopup : public wxMenu {
  public:
    using Command = std::function<void()>;

    /// A pop-up shows the title above its items.
    explicit MenuPopup(const quor::String& title = {}) : wxMenu(title) {}

    wxMenuItem* append(const quor::String& label, Command command);
    wxMenuItem* append(const quor::String& label, const Icon& icon, Command command);
    /// With an id of the caller's own, and a text for the status bar. The command may be empty for those who
    /// ask for the chosen id.
    wxMenuItem* append(int id, const quor::String& label, const quor::String& help = {},
                       Command command = {});
    /// The item follows the action.
    wxMenuItem* append(Action& action);
    /// The actions of these names, with separators between their groups. Those that there aren't are left
    /// out.
    void appendActions(std::initializer_list<std::initializer_list<const char*>> groups);
    /// An item with a tick while it is checked.
    wxMenuItem* appendCheck(const quor::String& label, bool checked, Command command);
    /// A menu inside this one, which owns it.
    MenuPopup* appendSubMenu(const quor::String& label, const Icon& icon = {}, const quor::String& help = {});

  private:
    wxMenuItem* add(wxMenuItem* item, const Icon& icon, Command command);
};

} // namespace qwx
