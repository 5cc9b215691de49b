#pragma once

#include "framework/base/guarded_object.h"

namespace qwx {

class AbstractGrid;

/// The grid in which the user has clicked or typed since it got the keyboard, which a page may have given to
/// it. Who comes from elsewhere wants the list first, and the next key may be meant for the selected row: the
/// first press edits nothing.
quor::GuardedPtr<AbstractGrid>& gridInUse();

/// The grid in which the last key was a letter that finds a row. Until another key or a click comes,
/// Backspace corrects what was typed, and deletes nothing.
quor::GuardedPtr<AbstractGrid>& gridInSearch();

} // namespace qwx
