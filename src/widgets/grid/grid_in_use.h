#pragma once

#include "framework/base/guarded_object.h"

namespace qwx {

class AbstractGrid;

/// The grid in which the user has clicked or typed since it got the focus. In any other grid, the first press
/// on a selected cell counts like one on an unselected cell. Otherwise it could open an editor, which would
/// get a key that is meant for the row.
quor::GuardedPtr<AbstractGrid>& gridInUse();

/// The grid in which the last key has searched for a row, or couldn't open an editor. Until another key or a
/// click, Backspace corrects the typed text, and deletes no rows.
quor::GuardedPtr<AbstractGrid>& gridInSearch();

} // namespace qwx
