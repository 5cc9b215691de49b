#pragma once

#include <vector>

#include "framework/base/string_list.h"

namespace quor {

// In a pattern, "*" stands for any run of characters and "?" for one. The case of letters A to Z doesn't
// matter. Lists of patterns are written with ";" between them.

bool wildcardMatch(const String& name, const String& pattern);
/// False for an empty list.
bool matchesAnyWildcard(const StringList& patterns, const String& name);

/// One line in the type choice of a file dialog.
struct FileTypeFilter {
    String description;
    String patterns;

    bool operator==(const FileTypeFilter&) const = default;
};
/// Takes descriptions and patterns in turn, with "|" between all of them.
std::vector<FileTypeFilter> parseFileTypeFilter(const String& filter);
/// The first extension without "*" in a list of patterns; empty when there is none.
String defaultExtension(const String& patterns);
/// The path with the whole extension, of which it may have a part: "race", "race.jw24" and "race.qvn" become
/// "race.jw24.qvn". What else follows a dot, as in "Spa 1.5", belongs to the name.
String withWholeExtension(const String& path, const String& extension);

} // namespace quor
