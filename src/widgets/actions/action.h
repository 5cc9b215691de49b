#pragma once

#include <functional>
#include <optional>
#include <type_traits> // wx/weakref.h needs it
#include <vector>

#include <wx/accel.h>
#include <wx/gdicmn.h>
#include <wx/menu.h>
#include <wx/weakref.h>
#include <wx/windowid.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "widgets/graphics/icon.h"
#include "widgets/windows/text_command.h"

class wxAuiToolBar;

namespace qwx {

/// What an action's handlers get and answer.
struct ActionEventArgs {
    /// False when there was nothing to do.
    bool handled = true;
    /// The tool that triggered the action and its place on the tool bar; null for menus, keys and others.
    wxAuiToolBar* toolBar = nullptr;
    wxRect toolRect;
};

/// A command of the user, which looks and behaves the same in menus, in tool bars and on the keyboard.
class Action : public quor::GuardedObject {
  public:
    explicit Action(int id = wxID_ANY);
    ~Action() override;
    Action(const Action&) = delete;

    /// The user has chosen the action. The first value tells whether a checkable one is checked now.
    const quor::Signal<bool, ActionEventArgs&> triggered;

    /// The shortcut works in the owner's top window. `quor::AssignHelpId` gives the texts of a help record.
    void configure(wxWindow* owner, const quor::String& title, const quor::String& toolTip = {},
                   const Icon& icon = {});

    int id() const { return command; }
    wxWindow* owner() const { return window; }
    /// The key of its texts, under which it is also stored: "actions/fileSave".
    const quor::String& name() const { return key; }
    void setName(const quor::String& name) { key = name; }
    /// The label. A tab parts it from the default shortcut: "&Save\tCtrl-S".
    void setTitle(const quor::String& title);
    /// What menus show, without the shortcut.
    const quor::String& label() const { return text; }
    void setLabel(const quor::String& label);
    const quor::String& toolTip() const { return tip; }
    void setToolTip(const quor::String& toolTip);
    /// What the status bar shows while a menu has the action selected.
    const quor::String& statusText() const { return status; }
    void setStatusText(const quor::String& text);
    const Icon& icon() const { return picture; }

    /// Without a shortcut, flags and key code are 0.
    const wxAcceleratorEntry& accelerator() const { return shortcut; }
    const wxAcceleratorEntry& defaultAccelerator() const { return defaultShortcut; }
    void setAccelerator(int flags, int keyCode);

    bool isEnabled() const { return enabled; }
    void setEnabled(bool enable);
    bool isCheckable() const { return checkable; }
    void setCheckable(bool check) { checkable = check; }
    bool isChecked() const { return checked; }
    /// Triggers the action when the state changes.
    void setChecked(bool check);

    /// Enables and checks the action as it should be now. For owners who else do so only when the program is
    /// idle; may be empty.
    std::function<void()> refresh;
    /// Refreshes the action, and does what the user's choice does: commits what is being typed, changes the
    /// state of a checkable action, and tells. False when nothing was done, or when the typed text was
    /// refused.
    bool trigger(ActionEventArgs args = {});
    /// For Undo: while something is being typed, the action takes back that alone.
    void setTakesBackTyping() { takesBackTyping = true; }
    /// For Copy and its kin: while a text has the focus, the action does this there, and is enabled when the
    /// text can.
    void setTextCommand(TextCommand command) { textCommand = command; }

    /// `MenuPopup::append` is the same from the menu's side.
    wxMenuItem* appendToMenu(wxMenu& menu);
    void addTo(wxAuiToolBar& toolBar);

  private:
    quor::String menuText() const;
    quor::String tipWithShortcut() const;
    void updateMenus();
    void updateToolBars();
    void updateAppearance();
    bool announce(ActionEventArgs& args);

    const wxWindowIDRef command; // stays reserved while menus come and go
    wxWeakRef<wxWindow> window;
    quor::String key;
    quor::String text;
    quor::String tip;
    quor::String status;
    Icon picture;
    wxAcceleratorEntry shortcut;
    wxAcceleratorEntry defaultShortcut;
    bool enabled = true;
    bool checkable = false;
    bool checked = false;
    bool takesBackTyping = false;
    std::optional<TextCommand> textCommand;
    std::vector<wxWeakRef<wxMenu>> menus;
    std::vector<wxWeakRef<wxAuiToolBar>> toolBars;
};

} // namespace qwx
