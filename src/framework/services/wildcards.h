#pragma once

#include <vector>

#include "framework/base/string_list.h"

namespace quor {

// In a pattern, "*" stands for any number of characters, and "?" for one. For the letters A to Z, case is
// ignored. Several patterns in one text are separated by ";".

bool wildcardMatch(const String& name, const String& pattern);
/// Returns false for an empty list.
bool matchesAnyWildcard(const StringList& patterns, const String& name);

/// One line in the type choice of a file dialog.
struct FileTypeFilter {
    String description;
    String patterns;

    bool operator==(const FileTypeFilter&) const = default;
};
/// Reads descriptions and patterns in turn, separated by "|".
std::vector<FileTypeFilter> parseFileTypeFilter(const String& filter);
/// Returns the first extension without "*" in a list of patterns. Empty if there is none.
String defaultExtension(const String& patterns);
/// Returns the path with the whole extension, even if the path already has a part of it: "race", "race.jw24"
/// and "race.qvn" become "race.jw24.qvn". Any other text after a dot, as in "Spa 1.5", belongs to the name.
String withWholeExtension(const String& path, const String& extension);

} // namespace quor
