#pragma once

#include "framework/base/string.h"

/// Returns the user's notes from a setup file without opening it as a setup. Empty if there are none. If the
/// file can't be read, returns a message instead.
quor::String readSetupNotes(const quor::String& path);
