/*
 * Keeps the lock as the checked state of a shared action, which is looked up by name at each call.
 * Without the action the layout counts as unlocked, and setting the lock does nothing.
 */
#include "screens/editor/layout_lock.h"

#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"

qwx::Action* layoutLockAction() {
    return qwx::ActionHandler::instance().findByName("actions/lockLayout");
}

bool isLayoutLocked() {
    const qwx::Action* const lock = layoutLockAction();
    return lock && lock->isChecked();
}

void setLayoutLocked(bool isLocked) {
    if (qwx::Action* const lock = layoutLockAction()) lock->setChecked(isLocked);
}
