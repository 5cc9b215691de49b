#pragma once

#include "framework/base/string.h"

/// Returns the notes in a setup file, or a message if reading fails. Empty if the file can't be opened.
quor::String readSetupNotes(const quor::String& path);
