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

/// Passed to an action's handlers, which may change `handled`.
struct ActionEventArgs {
    /// False when there was nothing to do.
    bool handled = true;
    /// The tool bar whose tool triggered the action, if any, and the tool's area there.
    wxAuiToolBar* toolBar = nullptr;
    wxRect toolRect;
};

/// A command of the user. It looks and works the same in menus, in tool bars and on the keyboard.
class Action : public quor::GuardedObject {
  public:
    explicit Action(int id = wxID_ANY);
    ~Action() override;
    Action(const Action&) = delete;

    /// Emitted when the user chooses the action, or its checked state changes. The first value is the checked
    /// state.
    const quor::Signal<bool, ActionEventArgs&> triggered;

    /// Sets the owner, the texts and the icon. The shortcut works in the owner's top window.
    void configure(wxWindow* owner, const quor::String& title, const quor::String& toolTip = {},
                   const Icon& icon = {});

    int id() const { return command; }
    wxWindow* owner() const { return window; }
    /// The key of the action's help record, such as "actions/fileSave". The shortcut is stored under it.
    const quor::String& name() const { return key; }
    void setName(const quor::String& name) { key = name; }
    /// Sets the label and, after a tab, the default shortcut: "&Save\tCtrl-S".
    void setTitle(const quor::String& title);
    /// The text in menus, without the shortcut.
    const quor::String& label() const { return text; }
    void setLabel(const quor::String& label);
    const quor::String& toolTip() const { return tip; }
    void setToolTip(const quor::String& toolTip);
    /// The text in the status bar while the action is selected in a menu.
    const quor::String& statusText() const { return status; }
    void setStatusText(const quor::String& text);
    const Icon& icon() const { return picture; }

    /// The shortcut. If there is none, its flags and key code are 0.
    const wxAcceleratorEntry& accelerator() const { return shortcut; }
    const wxAcceleratorEntry& defaultAccelerator() const { return defaultShortcut; }
    void setAccelerator(int flags, int keyCode);

    bool isEnabled() const { return enabled; }
    void setEnabled(bool enable);
    bool isCheckable() const { return checkable; }
    void setCheckable(bool check) { checkable = check; }
    bool isChecked() const { return checked; }
    /// Sets the checked state. If that changes the state, emits `triggered`.
    void setChecked(bool check);

    /// Updates the enabled and the checked state before the action runs. Needed if both are otherwise updated
    /// only while the program is idle.
    std::function<void()> refresh;
    /// Runs the action as if the user had chosen it: refreshes it, commits what is being typed, toggles a
    /// checkable action, and emits `triggered`. Returns false when nothing was done.
    bool trigger(ActionEventArgs args = {});
    /// Makes the action take back only the typed text while the user is typing, as Undo does.
    void setTakesBackTyping() { takesBackTyping = true; }
    /// Makes the action run this command in the text field that has the focus, as Copy does. The action is
    /// then enabled if the text field can run the command. Without such a field, the action works as usual.
    void setTextCommand(TextCommand command) { textCommand = command; }

    wxMenuItem* appendToMenu(wxMenu& menu);
    void addTo(wxAuiToolBar& toolBar);

  private:
    quor::String menuText() const;
    quor::String tipWithShortcut() const;
    void updateMenus();
    void updateToolBars();
    void updateAppearance();
    bool announce(ActionEventArgs& args);

    const wxWindowIDRef command; // the reference keeps the id reserved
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
