#pragma once

namespace qwx {
class Action;
}

/// "Lock Layout" of the main window, which is checked while gauges can't be moved or resized. Null without
/// that window.
qwx::Action* layoutLockAction();
bool isLayoutLocked();
void setLayoutLocked(bool isLocked);
