#pragma once

#include "framework/base/string.h"

class wxWindow;

/// Returns the problems of the folder for temporary files: a paragraph for each failed test, or nothing.
quor::String checkTemporaryFolder();

/// Lets the user choose another folder for temporary files if the present one has problems.
void settleTemporaryFolder(wxWindow* window);
