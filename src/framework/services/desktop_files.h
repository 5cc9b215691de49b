#pragma once

#include <cstdint>
#include <functional>

#include "framework/base/string_list.h"

namespace quor {

enum class FileTransfer { Copy, Move };

struct FileTransferOptions {
    /// True if an existing file may be replaced.
    bool replaces = false;
    /// Called now and then with the number of bytes copied so far. If it returns false, the transfer is
    /// cancelled.
    std::function<bool(uint64_t bytes)> proceed = {};
};

/// Copies or moves a file, or a whole folder, to the target path. The target appears once it is complete.
/// Thread-safe. Throws an Exception if the transfer fails or is cancelled. Even then, no file is lost.
void transferFile(FileTransfer kind, const String& source, const String& target,
                  const FileTransferOptions& options = {});

/// Renames a file or folder, and returns its new path. Throws an Exception if that fails, for example because
/// the name is taken.
String renameFile(const String& path, const String& newName);
/// Creates a folder in another one, unless it exists, and returns its path. Throws an Exception if that
/// fails.
String makeFolder(const String& parent, const String& name);

// These functions return true if they succeed.

/// Moves files and folders to the wastebasket, from where the user can restore them.
bool moveToWastebasket(const StringList& paths);
/// Deletes a file or a whole folder for good.
bool deleteWithContent(const String& path);

/// Opens a file in the program that the user prefers for it, or a folder in the file manager.
bool openOnDesktop(const String& path);
/// Shows a file in its folder.
bool revealOnDesktop(const String& path);

} // namespace quor
