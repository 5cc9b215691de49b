#pragma once

#include "framework/base/string.h"

class wxWindow;

/// What is wrong with the folder for scratch files: a paragraph for each failed test, or nothing.
quor::String checkTemporaryFolder();

/// Has the user choose another folder until this one is fine, or until the user goes on with it.
void settleTemporaryFolder(wxWindow* window);
