#pragma once

#include "framework/base/string.h"

class wxWindow;

/// Returns the problems of the folder for temporary files: a paragraph for each failed test, or nothing.
quor::String checkTemporaryFolder();

/// Lets the user choose another folder for temporary files while the present one has problems, unless the
/// user continues in spite of them.
void settleTemporaryFolder(wxWindow* window);
