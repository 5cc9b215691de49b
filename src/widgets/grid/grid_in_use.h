#pragma once

#include "framework/base/guarded_object.h"

namespace qwx {

class AbstractGrid;

/// The grid in which the user has clicked or typed since it got the focus. A grid may also get the focus from
/// its page. Then the first press must not open an editor, as the user may only want to select a row, and the
/// next key may be meant for that row.
quor::GuardedPtr<AbstractGrid>& gridInUse();

/// The grid in which the last key was a letter that searches for a row. Until another key or a click,
/// Backspace corrects the typed text, and deletes no rows.
quor::GuardedPtr<AbstractGrid>& gridInSearch();

} // namespace qwx
