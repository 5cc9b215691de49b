#pragma once

namespace qwx {
class Action;
}

/// "Lock Layout" of the main window. While it is checked, gauges can be selected and get other values, but
/// none comes, goes, moves or gets another size. Null without that window.
qwx::Action* layoutLockAction();
bool isLayoutLocked();
void setLayoutLocked(bool isLocked);
