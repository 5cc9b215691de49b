#pragma once

#include <cstdint>
#include <functional>

#include "framework/base/string_list.h"

namespace quor {

enum class FileTransfer { Copy, Move };

struct FileTransferOptions {
    /// Whether a file may take the place of another one.
    bool replaces = false;
    /// Hears now and then how many bytes are copied so far. The transfer ends when it answers false.
    std::function<bool(uint64_t bytes)> proceed = {};
};

/// Gives a file or a whole folder a copy of this path, or moves it there; links stay links. The target
/// appears once it is complete. Any thread may call this. Throws an Exception when it fails or is ended:
/// whatever was to be moved is then at the one place or the other, and nothing is at both.
void transferFile(FileTransfer kind, const String& source, const String& target,
                  const FileTransferOptions& options = {});

/// Gives a file or folder another name where it is. Answers its new path. Throws an Exception when that
/// fails, as when the name is taken.
String renameFile(const String& path, const String& newName);
/// Makes a folder in another one, and answers its path. One that is there already will do. Throws an
/// Exception when that fails.
String makeFolder(const String& parent, const String& name);

// The following functions answer whether it was done.

/// The user can fetch them back from there.
bool moveToWastebasket(const StringList& paths);
/// Deletes a file or a whole folder for good.
bool deleteWithContent(const String& path);

/// Opens a file in the program that the user prefers for it, or a folder in the file manager.
bool openOnDesktop(const String& path);
/// Shows a file in its folder.
bool revealOnDesktop(const String& path);

} // namespace quor
