#pragma once

#include <optional>
#include <string>

#include "framework/base/string.h"

class wxWindow;

/// The content of a DBC file, or of a protected CAN file.
struct CanDatabaseFile {
    quor::String name;
    std::string dbcText;
    bool isProtected = false;
};

/// Reads such a file. Any thread may call it. Throws a quor::Exception when the file can't be read.
CanDatabaseFile readCanDatabaseFile(const quor::String& path);
/// Reads such a file on another thread, while the user waits and may abort. Empty if the user has aborted.
/// The window may be destroyed meanwhile.
std::optional<CanDatabaseFile> readCanDatabaseFileWithProgress(wxWindow* window, const quor::String& path);
