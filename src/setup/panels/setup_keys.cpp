#include "setup/panels/setup_keys.h"

#include <wx/window.h>

#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"

namespace {

bool runSetupKey(const wxKeyEvent& key) {
    const qwx::ActionHandler& actions = qwx::ActionHandler::instance();
    for (const char* const name : {"actions/undo", "actions/redo", "actions/fileSave"}) {
        qwx::Action* const action = actions.findByName(name);
        if (!action || !action->owner()) continue;
        if (actions.findByKey(*wxGetTopLevelParent(action->owner()), key) == action) return action->trigger();
    }
    return false;
}

} // namespace

void offerSetupKeys(wxWindow& dialog) {
    dialog.Bind(wxEVT_CHAR_HOOK, [](wxKeyEvent& event) { event.Skip(!runSetupKey(event)); });
}
