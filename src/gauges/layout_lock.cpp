#include "gauges/layout_lock.h"

#include <wx/app.h>

#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"

qwx::Action* layoutLockAction() {
    static quor::GuardedPtr<qwx::Action> known; // kept, since each property of each gauge needs it
    if (!known && wxTheApp) known = qwx::ActionHandler::instance().findByName("actions/lockLayout");
    return known.get();
}

bool isLayoutLocked() {
    const qwx::Action* const lock = layoutLockAction();
    return lock && lock->isChecked();
}

void setLayoutLocked(bool isLocked) {
    if (qwx::Action* const lock = layoutLockAction()) lock->setChecked(isLocked);
}
