#pragma once

#include <vector>

#include "framework/base/string_list.h"

namespace quor {

// In a pattern, "*" stands for any number of characters, and "?" for one. For the letters A to Z, case is
// ignored. Several patterns in one text are separated by ";".

bool wildcardMatch(const String& name, const String& pattern);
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
/// Returns the path with the whole extension: "race", "race.jw24" and "race.qvn" become "race.jw24.qvn", but
/// "Spa 1.5" becomes "Spa 1.5.jw24.qvn".
String withWholeExtension(const String& path, const String& extension);

} // namespace quor
