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

// Functions that answer with a truth value say false for every failure, those that save throw. Times are
// steps of 100 nanoseconds since 1601-01-01 UTC, as in `DateTime::fromFileTime`.

struct FileInfo {
    bool isDirectory = false;
    bool isReadOnly = false;
    uint64_t size = 0;
    uint64_t created = 0;
    uint64_t modified = 0;
    uint64_t accessed = 0;
};

/// Nothing when there is no file or folder of this path.
std::optional<FileInfo> getFileInfo(const String& path);
bool pathExists(const String& path);
bool isDirectory(const String& path);
bool isRegularFile(const String& path);
/// Whether this is a file that the user may not change.
bool isReadOnlyFile(const String& path);
/// Takes the right to write a file from everybody, or gives it to its owner.
bool setReadOnly(const String& path, bool readOnly);
/// Whether both paths lead to one file or folder.
bool isSameFile(const String& left, const String& right);
/// Whether the path is the folder itself or lies somewhere in it.
bool isSameOrAncestorPath(const String& folder, const String& path);

/// The path from the root on; a relative one starts at the current folder.
String absolutePath(const String& path);
/// The path itself when it is a folder, else the folder that it lies in.
String directoryOf(const String& path);
/// Makes the folder and those that it lies in. Throws a SystemException.
void createDirectories(const String& path);
/// Whether files can be made there.
bool isFolderWritable(const String& folder);
/// Whether the path lies on a disk that is built in, not on another machine, in memory or on what can be
/// unplugged.
bool isOnFixedDrive(const String& path);
/// The space on the folder's medium, in bytes.
std::optional<std::filesystem::space_info> getDiskSpace(const String& folder);

/// 0 for a missing file.
uint64_t getFileSize(const String& path);
/// 0 for a missing file.
uint64_t getFileModifiedTime(const String& path);
/// The same, but a missing file throws.
uint64_t readFileModifiedTime(const String& path);
/// Whole days since the last change; 0 for a missing file, and when that lies in the future.
uint64_t fileAgeDays(const String& path);
/// Makes the present the time of the last change.
bool touchFile(const String& path);
/// A file's time on the local clock, as short as the user's locale writes date and time.
String fileTimeText(uint64_t fileTime);
/// A size in "MB", from 1000 on in "GB", with two decimals.
String sizeText(uint64_t bytes);

/// Throws when the file can't be opened or read.
std::string readFileBytes(const String& path);
/// A text with "\n" at the end of each line, whatever the file has. A missing file is an empty text.
std::string readTextFile(const String& path);
String readTextFileUtf8(const String& path);
StringList readLinesUtf8(const String& path);
/// Replaces the file once the new one is complete. Throws when that fails, and the old one stays.
void writeFileBytes(const String& path, std::string_view bytes,
                    platform::Links links = platform::Links::Follow);
/// Throws when one of them can't be opened.
bool filesEqual(const String& left, const String& right);

/// Deletes a file, never a folder.
bool deleteFile(const String& path);
/// The copy has the original's rights and time of change. An existing target stays whole until the copy is.
bool copyFile(const String& from, const String& to, bool overwrite,
              platform::Links links = platform::Links::Follow);

/// Calls the function that reads a file which the program can do without. Nothing happens when it is missing.
/// When reading throws, the file is kept as "NAME.damaged", and the log tells. Answers whether it was read.
bool readOptionalFile(const String& path, const std::function<void()>& read);

enum class MovedFile { KeepsPermissions, InheritsPermissions };
/// Replaces the target, also when that is a link. A file can move to another medium, a folder can't.
bool moveFile(const String& from, const String& to, MovedFile permissions = MovedFile::KeepsPermissions);

/// A free name for a copy: "a (1).txt" for "a.txt", and "a (6).txt" for "a (5).txt".
String makeUniqueFileName(const String& path);
/// A free name for the next version: "a000.txt" for "a.txt", and "a006.txt" for "a005.txt". Digits are those
/// of a version when there are three and "a.txt" or "a000.txt" exists. Any others belong to the name:
/// "a5_000.txt" follows "a5.txt".
String makeNumberedName(const String& path);

} // namespace quor
