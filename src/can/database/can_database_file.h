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

/// Reads a DBC file or a protected one. Any thread may call this function. Throws a quor::Exception when the
/// file can't be read.
CanDatabaseFile readCanDatabaseFile(const quor::String& path);
/// Reads the file on another thread. Empty if the user aborts. The window may be destroyed meanwhile.
std::optional<CanDatabaseFile> readCanDatabaseFileWithProgress(wxWindow* window, const quor::String& path);
