#pragma once

#include <filesystem>

#include "framework/base/string.h"

namespace quor {

// Paths are texts. They may also come from files of other systems. There, "\" separates like "/", and a path
// may begin with a drive ("C:\") or a server ("\\server\"). In a path that begins at this system's root, "\"
// is part of a name. No function here accesses the disk.

/// Returns the path for the system. Restores bytes that aren't UTF-8, which `fromSystemPath` has replaced by
/// private characters.
std::filesystem::path toSystemPath(const String& path);
/// Returns the text for a path of the system. Every file can be opened again with it.
String fromSystemPath(const std::filesystem::path& path);

/// Returns the text after the last separator.
String fileName(const String& path);
/// Returns the file name without its last extension. An extension begins at the last dot, unless that is the
/// first character.
String fileStem(const String& path);
/// Returns the file name without any extensions. An extension has a letter and no blank, so the result for
/// "Spa 1.5.jw6.qvn" is "Spa 1.5".
String fileStemAll(const String& path);
/// Returns the last extension with its dot; empty if there is none.
String fileExtension(const String& path);
String fileExtensionNoDot(const String& path);
String lowerExtensionNoDot(const String& path);
/// True if the path's last extension is this one, which is given without a dot. Case is ignored.
bool hasExtension(const String& path, const String& extension);
/// Returns the path without its last extension.
String removeExtension(const String& path);

/// Returns the path without its last component. The parent of a root is the root itself, and that of a single
/// name is empty.
String parentPath(const String& path);
/// Returns the path joined to the folder, or the path alone if it begins at a root.
String appendPath(const String& folder, const String& path);
/// Returns the path of an item in a folder of this system, even if the item's name looks like a root.
String pathInFolder(const String& folder, const String& fileName);

bool isAbsolutePath(const String& path);
/// Returns the root of an absolute path, such as "/" or "C:\"; otherwise empty.
String rootPath(const String& path);
bool isRootPath(const String& path);
/// True if the path begins with a server, as in "\\server\share".
bool isUncPath(const String& path);
/// True if the path names a server, and nothing on it.
bool isUncServerPath(const String& path);

bool isFileUrl(const String& text);
/// Returns an empty path if the URL names no file of this machine.
String pathFromFileUrl(const String& url);
/// Returns the path for a text that a user has typed or pasted. Blanks around it are removed, a file's URL
/// becomes its path, and a relative path gets this system's separators.
String localPathFromText(const String& text);

} // namespace quor
