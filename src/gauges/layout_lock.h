#pragma once

namespace qwx {
class Action;
}

/// "Lock Layout" of the main window. While it is checked, the canvas moves and resizes no gauge, and the
/// palette is hidden. Null without that window.
qwx::Action* layoutLockAction();
bool isLayoutLocked();
void setLayoutLocked(bool isLocked);
