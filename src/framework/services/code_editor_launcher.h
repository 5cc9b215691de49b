#pragma once

#include "framework/base/string.h"

namespace quor {

/// The user's code editor: the program `code`, on the search path or where its package puts it. Empty when
/// there is none.
String findCodeEditor();

/// Opens a source file there; a line or column below 0 counts for nothing. False when there is no editor.
/// Throws a SystemException when it can't be started.
bool openInCodeEditor(const String& file, int line, int column);

} // namespace quor
