/*
 * The lock has no variable of its own: it is the checked state of the action, so without the
 * action the layout counts as unlocked and setting it does nothing.
 */
#include "gauges/layout_lock.h"

#include <wx/app.h>

#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"

qwx::Action* layoutLockAction() {
    return wxTheApp ? qwx::ActionHandler::instance().findByName("actions/lockLayout") : nullptr;
}

bool isLayoutLocked() {
    const qwx::Action* const lock = layoutLockAction();
    return lock && lock->isChecked();
}

void setLayoutLocked(bool isLocked) {
    if (qwx::Action* const lock = layoutLockAction()) lock->setChecked(isLocked);
}
