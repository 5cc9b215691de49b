#pragma once

#include "framework/base/string_list.h"

namespace quor {

// What users do with files on their desktop. All functions answer whether it was done.

enum class FileTransfer { Copy, Move };

/// Copies or moves files and whole folders. With one target, that is the folder to put them in, or the
/// new name of a single source; else each source has a target of its own. Nothing is replaced: when something
/// of a target's name is there already, nothing is done at all.
bool transferFiles(FileTransfer kind, const StringList& sources, const StringList& targets);

/// The user can fetch them back from there.
bool moveToWastebasket(const StringList& paths);
/// Deletes a file or a whole folder for good.
bool deleteWithContent(const String& path);

/// Opens a file in the program that the user prefers for it, or a folder in the file manager.
bool openOnDesktop(const String& path);
/// Shows a file in its folder.
bool revealOnDesktop(const String& path);

} // namespace quor
