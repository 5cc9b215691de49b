/*
 * Lets a dialog run actions that belong to another window, by looking up each pressed key among
 * that window's shortcuts.
 */
#include "setup/panels/setup_keys.h"

#include <wx/window.h>

#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"

static bool runMainKey(const char* name, const wxKeyEvent& key) {
    const qwx::ActionHandler& actions = qwx::ActionHandler::instance();
    qwx::Action* const action = actions.findByName(name);
    // The key must lead to this very action in its owner's top-level window.
    return action && action->owner() &&
           actions.refreshAndFindByKey(*wxGetTopLevelParent(action->owner()), key) == action &&
           action->trigger();
}

void offerMainKey(wxWindow& dialog, const char* action) {
    // A key that ran nothing is skipped, so the dialog still gets it.
    dialog.Bind(wxEVT_CHAR_HOOK, [action](wxKeyEvent& event) { event.Skip(!runMainKey(action, event)); });
}

void offerSetupKeys(wxWindow& dialog) {
    for (const char* const action : {"actions/undo", "actions/redo", "actions/fileSave"})
        offerMainKey(dialog, action);
}
