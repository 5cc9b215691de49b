/*
 * Builds menus whose items carry their own command. The overloads for plain, ticked and nested
 * items create the item and pass it to `add`, which sets the icon, appends the item and binds the
 * command to its id. Items for actions are left to the action itself.
 */
#include "widgets/actions/menu_popup.h"

#include <utility>

#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"

namespace qwx {

wxMenuItem* MenuPopup::append(const quor::String& label, Command command) {
    return append(label, Icon(), std::move(command));
}

wxMenuItem* MenuPopup::append(const quor::String& label, const Icon& icon, Command command) {
    return add(new wxMenuItem(this, wxID_ANY, label), icon, std::move(command));
}

wxMenuItem* MenuPopup::append(int id, const quor::String& label, const quor::String& help, Command command) {
    return add(new wxMenuItem(this, id, label, help), {}, std::move(command));
}

wxMenuItem* MenuPopup::append(Action& action) {
    return action.appendToMenu(*this);
}

void MenuPopup::appendActions(std::initializer_list<std::initializer_list<const char*>> groups) {
    for (const auto& names : groups) {
        // The separator waits until the group has a known action. If every name in a group is
        // unknown, no separator is left at the end or doubled before the next group.
        bool needsSeparator = GetMenuItemCount() > 0;
        for (const char* const name : names) {
            Action* const action = ActionHandler::instance().findByName(name);
            if (!action) continue;
            if (std::exchange(needsSeparator, false)) AppendSeparator();
            append(*action);
        }
    }
}

wxMenuItem* MenuPopup::appendCheck(const quor::String& label, bool checked, Command command) {
    auto* item = add(new wxMenuItem(this, wxID_ANY, label, {}, wxITEM_CHECK), {}, std::move(command));
    item->Check(checked);
    return item;
}

MenuPopup* MenuPopup::appendSubMenu(const quor::String& label, const Icon& icon, const quor::String& help) {
    auto* menu = new MenuPopup;
    // The command is empty because choosing this item only opens the submenu.
    add(new wxMenuItem(this, wxID_ANY, label, help, wxITEM_NORMAL, menu), icon, {});
    return menu;
}

wxMenuItem* MenuPopup::add(wxMenuItem* item, const Icon& icon, Command command) {
    if (!icon.isEmpty()) item->SetBitmap(icon.toBitmapBundle());
    Append(item);
    if (command) {
        // With `wxID_ANY` the item has made up an id of its own, so `GetId` is asked rather than
        // the argument. The handler doesn't skip the event, so a choice with a command stops at
        // the menu; without one it goes on to the window.
        Bind(wxEVT_MENU, [command = std::move(command)](wxCommandEvent&) { command(); }, item->GetId());
    }
    return item;
}

} // namespace qwx
