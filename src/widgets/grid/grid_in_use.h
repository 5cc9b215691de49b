#pragma once

#include "framework/base/guarded_object.h"

namespace qwx {

class AbstractGrid;

/// The grid in which the user has clicked or typed since it got the focus. In any other grid, the first press
/// on a selected cell counts as a press on an unselected cell, so that it opens no editor by mistake.
quor::GuardedPtr<AbstractGrid>& gridInUse();

/// The grid in which the user has just typed text outside of an editor. Backspace then corrects this text,
/// and deletes no rows.
quor::GuardedPtr<AbstractGrid>& gridInSearch();

} // namespace qwx
