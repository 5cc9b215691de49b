#pragma once

#include <filesystem>

#include "framework/base/string.h"

namespace quor {

// Paths are texts. They may also come from other systems: "\" separates like "/", and a path may begin with a
// drive ("C:\") or a server ("\\server\"). Only in a path that begins with "/", "\" is part of a name. No
// function here accesses the disk.

/// Returns the path for the system.
std::filesystem::path toSystemPath(const String& path);
/// Returns the text for a path of the system. Every file can be opened again with it.
String fromSystemPath(const std::filesystem::path& path);

/// Returns the text after the last separator.
String fileName(const String& path);
/// Returns the file name without its last extension. A name such as ".profile" has no extension.
String fileStem(const String& path);
/// Returns the file name without any extensions, such as "Spa 1.5" for "Spa 1.5.jw6.qvn".
String fileStemAll(const String& path);
/// Returns the last extension with its dot; empty if there is none.
String fileExtension(const String& path);
String fileExtensionNoDot(const String& path);
String lowerExtensionNoDot(const String& path);
/// True if the path has this extension, which is given without a dot. Case is ignored.
bool hasExtension(const String& path, const String& extension);
/// Returns the path without its last extension.
String removeExtension(const String& path);

/// Returns the path without its last component. A root is its own parent. The parent of a single name is
/// empty.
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
/// Returns the path for a text that a user has typed or pasted. The text may also be a file's URL.
String localPathFromText(const String& text);

} // namespace quor
