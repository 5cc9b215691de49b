#pragma once

#include "framework/base/string.h"

namespace quor {

/// Returns the path of the user's code editor: the program `code`. Empty if there is none.
String findCodeEditor();

/// Opens a source file in the code editor. A negative line or column is ignored. Returns false if there is no
/// editor. Throws a SystemException if the editor can't be started.
bool openInCodeEditor(const String& file, int line, int column);

} // namespace quor
