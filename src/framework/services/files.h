#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "framework/base/string.h"
#include "framework/base/string_list.h"
#include "platform/file.h"

namespace quor {

// Functions that return a bool return false if they fail. Times are given in steps of 100 nanoseconds since
// 1601-01-01 UTC, as in `DateTime::fromFileTime`.

struct FileInfo {
    bool isDirectory = false;
    bool isReadOnly = false;
    uint64_t size = 0;
    uint64_t created = 0;
    uint64_t modified = 0;
    uint64_t accessed = 0;
};

/// Returns nothing if there is no file or folder at this path.
std::optional<FileInfo> getFileInfo(const String& path);
bool pathExists(const String& path);
bool isDirectory(const String& path);
bool isRegularFile(const String& path);
/// True if this is a file that the user may not change.
bool isReadOnlyFile(const String& path);
/// Forbids everybody to write a file, or allows its owner to do so.
bool setReadOnly(const String& path, bool readOnly);
/// True if both paths lead to the same file or folder.
bool isSameFile(const String& left, const String& right);
/// True if the path is the folder itself, or lies anywhere inside it.
bool isSameOrAncestorPath(const String& folder, const String& path);

/// Returns the path from the root on. A relative path starts at the current folder.
String absolutePath(const String& path);
/// Returns the path itself if it is a folder, otherwise the folder in which it lies.
String directoryOf(const String& path);
/// Creates the folder, and all missing folders above it. Throws a SystemException if that fails.
void createDirectories(const String& path);
/// True if files can be created in the folder.
bool isFolderWritable(const String& folder);
/// True if the path lies on a built-in disk.
bool isOnFixedDrive(const String& path);
/// Returns the space on the folder's medium, in bytes.
std::optional<std::filesystem::space_info> getDiskSpace(const String& folder);

/// Returns 0 for a missing file.
uint64_t getFileSize(const String& path);
/// Returns 0 for a missing file.
uint64_t getFileModifiedTime(const String& path);
/// Like `getFileModifiedTime`, but throws for a missing file.
uint64_t readFileModifiedTime(const String& path);
/// Returns the whole days since the last change; 0 for a missing file.
uint64_t fileAgeDays(const String& path);
/// Sets the time of the last change to the present.
bool touchFile(const String& path);
/// Returns a file's time as local time, in the short form of the user's locale.
String fileTimeText(uint64_t fileTime);
/// Returns a size in "MB", or from 1000 MB on in "GB", with two decimals.
String sizeText(uint64_t bytes);

/// Throws when the file can't be opened or read.
std::string readFileBytes(const String& path);
/// Returns the text of a file, with "\n" for each "\r\n". A missing file counts as empty.
std::string readTextFile(const String& path);
String readTextFileUtf8(const String& path);
StringList readLinesUtf8(const String& path);
/// Writes a whole file. If that fails, throws, and the old file stays.
void writeFileBytes(const String& path, std::string_view bytes,
                    platform::Links links = platform::Links::Follow);
/// True if both files have the same content. Throws if one of them can't be opened.
bool filesEqual(const String& left, const String& right);

/// Deletes a file, never a folder.
bool deleteFile(const String& path);
/// Copies a file with its time of change and its permissions. An existing target keeps its own permissions.
bool copyFile(const String& from, const String& to, bool overwrite,
              platform::Links links = platform::Links::Follow);

/// Calls `read` for a file that the program can do without. Does nothing if the file is missing. If reading
/// throws, the error is logged, and the file is renamed to "NAME.damaged". Returns true if the file was read.
bool readOptionalFile(const String& path, const std::function<void()>& read);

enum class MovedFile { KeepsPermissions, InheritsPermissions };
/// Moves a file or folder, and replaces the target. A folder can't be moved to another medium.
bool moveFile(const String& from, const String& to, MovedFile permissions = MovedFile::KeepsPermissions);

/// Returns a free name for a copy: "a (1).txt" for "a.txt", and "a (6).txt" for "a (5).txt".
String makeUniqueFileName(const String& path);
/// Returns a free name for the next version: "a000.txt" for "a.txt", "a006.txt" for "a005.txt", and
/// "a5_000.txt" for "a5.txt".
String makeNumberedName(const String& path);

} // namespace quor
