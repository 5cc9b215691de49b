#pragma once

#include "framework/base/string.h"

/// Opens a page or a folder with the user's program for it. Throws a quor::Exception when the desktop
/// refuses.
void showOnDesktop(const quor::String& path);
