#pragma once

#include "framework/base/string.h"

/// Returns the user's notes from a setup file without opening it as a setup. Empty if there are none, or if
/// the file can't be opened. If reading the notes fails, returns a message instead.
quor::String readSetupNotes(const quor::String& path);
