#pragma once

#include <filesystem>

#include "framework/base/string.h"

namespace quor {

// Paths are texts. Those of this system stand beside those that files bring along from others: "\" separates
// like "/", and a path may begin with a drive ("C:\") or a server ("\\server\"). Only in a path that starts
// at this system's root is "\" part of a name. No function here looks at the disk.

/// What the system calls this path. A name whose bytes are no UTF-8 gets them back.
std::filesystem::path toSystemPath(const String& path);
/// The text of a path that the system gave. Every file can be opened again by it.
String fromSystemPath(const std::filesystem::path& path);

/// What follows the last separator.
String fileName(const String& path);
/// The file name without its last extension. An extension begins at the last dot, but not at the first
/// character.
String fileStem(const String& path);
/// The file name without all its extensions, of which each has a letter and no blank: "Spa 1.5" for
/// "Spa 1.5.jw6.qvn".
String fileStemAll(const String& path);
/// The last extension with its dot; empty when there is none.
String fileExtension(const String& path);
String fileExtensionNoDot(const String& path);
String lowerExtensionNoDot(const String& path);
/// Whether the last extension is this one, whatever the case. It is given without a dot.
bool hasExtension(const String& path, const String& extension);
/// The path without its last extension.
String removeExtension(const String& path);

/// The path without its last component. A root is its own parent, and a single name has an empty one.
String parentPath(const String& path);
/// The second path within the first, or the second alone when it starts at a root.
String appendPath(const String& folder, const String& path);
/// The path of something in a folder of this system, even if its name looks like a root.
String pathInFolder(const String& folder, const String& fileName);

bool isAbsolutePath(const String& path);
/// The root that an absolute path starts from, such as "/" or "C:\"; else empty.
String rootPath(const String& path);
bool isRootPath(const String& path);
/// Whether the path begins with a server, as in "\\server\share".
bool isUncPath(const String& path);
/// Whether it names a server and nothing on it.
bool isUncServerPath(const String& path);

bool isFileUrl(const String& text);
/// Empty when the URL names no file of this machine.
String pathFromFileUrl(const String& url);
/// The path that a user typed or pasted: blanks around it are dropped, a file's URL becomes its path, and a
/// relative path gets this system's separators.
String localPathFromText(const String& text);

} // namespace quor
