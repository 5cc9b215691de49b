#pragma once

#include "framework/base/string.h"

/// What the user wrote about the setup in a file, which isn't opened as a setup for that. Empty when there is
/// nothing, and a message when the file can't be read.
quor::String readSetupNotes(const quor::String& path);
