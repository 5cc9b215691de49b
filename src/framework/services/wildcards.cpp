#include "framework/services/wildcards.h"

#include <algorithm>

namespace quor {

bool wildcardMatch(const String& name, const String& pattern) {
    return name.upper().Matches(pattern.upper());
}

bool matchesAnyWildcard(const StringList& patterns, const String& name) {
    return std::any_of(patterns.begin(), patterns.end(),
                       [&](const String& pattern) { return wildcardMatch(name, pattern); });
}

std::vector<FileTypeFilter> parseFileTypeFilter(const String& filter) {
    const StringList parts = split(filter, "|", EmptyParts::Keep);
    std::vector<FileTypeFilter> filters;
    for (size_t at = 0; at < parts.size(); at += 2)
        filters.push_back({parts[at], at + 1 < parts.size() ? parts[at + 1] : String()});
    return filters;
}

String defaultExtension(const String& patterns) {
    for (const String& pattern : split(patterns, ";")) {
        const size_t dot = pattern.find('.');
        if (dot == String::npos) continue;
        const String extension = pattern.substr(dot + 1);
        if (extension.find('*') == String::npos) return extension;
    }
    return {};
}

} // namespace quor
