#pragma once

#include <vector>

#include <wx/event.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"

namespace qwx {

class Action;
struct ActionEventArgs;

/// Knows all actions, and makes their shortcuts work: in the top window of their owner, and in the frames
/// that belong to it.
///
/// A shortcut comes last. An open menu or pop-up gets a key first, then a drag, then the focused control.
class ActionHandler : public quor::GuardedObject {
  public:
    static ActionHandler& instance();

    /// Emitted before an action runs, once what the user has typed is committed.
    const quor::Signal<Action&, ActionEventArgs&> announced;
    /// The user has pressed the shortcut of an action that can do nothing now.
    const quor::Signal<const Action&> refused;

    /// The action of a name such as "actions/editCut", for the menus of panels. Null when there is none.
    Action* findByName(const quor::String& name) const;
    /// The same for the id of a menu item or a tool.
    Action* find(int id) const;
    /// The one whose shortcut the key is in a top window: of several, the first that is enabled.
    Action* findByKey(const wxWindow& topWindow, const wxKeyEvent& key) const;

  private:
    friend class Action;

    ActionHandler();
    void add(Action& action);
    void remove(Action& action);

    void followNativeControl(wxWindow* focused);
    bool runShortcut(const wxWindow& focused);

    std::vector<Action*> actions;
    wxKeyEvent unusedKey; ///< the newest that no window has used as it went down
};

} // namespace qwx
