#pragma once

#include <vector>

#include <wx/event.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"

namespace qwx {

class Action;
struct ActionEventArgs;

/// Knows all actions, and runs them by their shortcuts. A shortcut works in the top window of the action's
/// owner, and in the frames that belong to that window.
///
/// Shortcuts come last: an open menu or pop-up gets a key first, then a drag, then the focused control.
class ActionHandler : public quor::GuardedObject {
  public:
    static ActionHandler& instance();

    /// Emitted just before an action emits `triggered`.
    const quor::Signal<Action&, ActionEventArgs&> announced;
    /// Emitted when the user presses the shortcut of a disabled action.
    const quor::Signal<const Action&> refused;

    /// Returns the action with a name such as "actions/editCut"; null if there is none.
    Action* findByName(const quor::String& name) const;
    /// Returns the action with the id of a menu item or a tool; null if there is none.
    Action* find(int id) const;
    /// Returns the action whose shortcut in the top window is this key; null if there is none. Prefers
    /// enabled actions.
    Action* refreshAndFindByKey(const wxWindow& topWindow, const wxKeyEvent& key) const;

  private:
    friend class Action;

    ActionHandler();
    void add(Action& action);
    void remove(Action& action);

    void followNativeControl(wxWindow* focused);
    bool runShortcut(const wxWindow& focused);

    std::vector<Action*> actions;
    wxKeyEvent unusedKey; ///< the last pressed key that no window has used
};

} // namespace qwx
