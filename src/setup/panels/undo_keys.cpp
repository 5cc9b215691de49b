/*
 * Runs Undo or Redo when their keys are pressed in a dialog, and leaves other keys to the dialog.
 */
#include "setup/panels/undo_keys.h"

#include <wx/window.h>

#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"

namespace {

bool runUndoKey(const wxKeyEvent& key) {
    const qwx::ActionHandler& actions = qwx::ActionHandler::instance();
    for (const char* const name : {"actions/undo", "actions/redo"}) {
        qwx::Action* const action = actions.findByName(name);
        if (!action || !action->owner()) continue;
        // The first match decides: if its `trigger` returns false, Redo isn't tried and the dialog
        // gets the key.
        if (actions.findByKey(*wxGetTopLevelParent(action->owner()), key) == action) return action->trigger();
    }
    return false;
}

} // namespace

void offerUndoKeys(wxWindow& dialog) {
    dialog.Bind(wxEVT_CHAR_HOOK, [](wxKeyEvent& event) { event.Skip(!runUndoKey(event)); });
}
