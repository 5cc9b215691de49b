#pragma once

#include "framework/base/string.h"

/// Opens a web page or a folder with the user's program for it. Throws a quor::Exception if that fails.
void showOnDesktop(const quor::String& path);
