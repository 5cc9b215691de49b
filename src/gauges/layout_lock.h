#pragma once

namespace qwx {
class Action;
}

/// Returns the action "Lock Layout" of the main window; null without that window. While the action is
/// checked, gauges can't be moved or resized on the canvas, and the palette is hidden.
qwx::Action* layoutLockAction();
bool isLayoutLocked();
void setLayoutLocked(bool isLocked);
