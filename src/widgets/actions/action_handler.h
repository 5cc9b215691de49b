#pragma once

#include <type_traits> // wx/weakref.h needs it
#include <vector>

#include <wx/event.h>
#include <wx/toplevel.h>
#include <wx/weakref.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"

class wxAcceleratorEntry;

namespace qwx {

class Action;
struct ActionEventArgs;

/// Knows all actions, and makes their shortcuts work: in the top window of their owner, and in the frames
/// that belong to it.
class ActionHandler : public quor::GuardedObject {
  public:
    static ActionHandler& instance();

    /// Emitted before an action runs: for editors that must take over first what the user has typed.
    const quor::Signal<Action&, ActionEventArgs&> announced;

    /// The action of a name such as "actions/editCut", for the menus of panels. Null when there is none.
    Action* findByName(const quor::String& name) const;
    /// The same for the id of a menu item or a tool.
    Action* find(int id) const;

    /// Gives each top window the shortcuts of its actions as they are now.
    void rebuildAccelerators();
    /// The same once the running event is handled. Actions and frames call it when they change.
    void shortcutsChanged();

  private:
    friend class Action;

    ActionHandler() = default;
    void add(Action& action);
    void remove(Action& action);

    void setShortcuts(wxTopLevelWindow& top);
    std::vector<wxAcceleratorEntry> shortcutsIn(const wxTopLevelWindow& top) const;
    void onShortcut(wxCommandEvent& event);

    std::vector<Action*> actions;
    std::vector<wxWeakRef<wxTopLevelWindow>> windows; // those that have shortcuts
    bool rebuildPosted = false;
};

} // namespace qwx
