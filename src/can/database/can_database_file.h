#pragma once

#include <optional>
#include <string>

#include "framework/base/string.h"

class wxWindow;

/// What a DBC file or a protected one holds.
struct CanDatabaseFile {
    quor::String name;
    std::string dbcText;
    bool isProtected = false;
};

/// Any thread may do so. Throws a quor::Exception when the file can't be read.
CanDatabaseFile readCanDatabaseFile(const quor::String& path);
/// The same on a worker, while the user waits and can abort it: nothing then. The window may be gone
/// afterwards.
std::optional<CanDatabaseFile> readCanDatabaseFileWithProgress(wxWindow* window, const quor::String& path);
