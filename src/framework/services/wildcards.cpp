/*
 * Matches names against wildcards, and handles the filters and extensions of file dialogs.
 * `matchesAnyWildcard` tries `wildcardMatch` with one pattern after another until one fits. The
 * other functions split a filter into its pairs, pick a default extension from patterns, and
 * complete a path without doubling an ending that is already there.
 */
#include "framework/services/wildcards.h"

#include <algorithm>
#include <optional>

#include "framework/base/paths.h"

namespace quor {

bool wildcardMatch(const String& name, const String& pattern) {
    const String upperName = name.upper(), upperPattern = pattern.upper();
    std::wstring_view rest = upperName.view(), wanted = upperPattern.view();
    // If a character doesn't match, the last "*" so far takes one character more.
    std::optional<std::wstring_view> afterStar;
    std::wstring_view untaken;
    while (!rest.empty()) {
        if (wanted.starts_with(L'*')) {
            wanted.remove_prefix(1);
            afterStar = wanted;
            untaken = rest;
        } else if (wanted.starts_with(L'?') || wanted.starts_with(rest.front())) {
            wanted.remove_prefix(1);
            rest.remove_prefix(1);
        } else if (afterStar) {
            // With "aab" and "*ab", the star takes nothing at first, and "b" then fails against
            // the second "a". Now the star takes the first "a", and the comparison starts again
            // with "ab", which matches.
            untaken.remove_prefix(1);
            wanted = *afterStar;
            rest = untaken;
        } else {
            return false;
        }
    }
    // The name is used up, so only stars may be left: "ab" matches "ab**", but not "ab?". An empty
    // pattern matches only an empty name.
    return wanted.find_first_not_of(L'*') == std::wstring_view::npos;
}

bool matchesAnyWildcard(const StringList& patterns, const String& name) {
    return std::any_of(patterns.begin(), patterns.end(),
                       [&](const String& pattern) { return wildcardMatch(name, pattern); });
}

std::vector<FileTypeFilter> parseFileTypeFilter(const String& filter) {
    const StringList parts = split(filter, "|", EmptyParts::Keep);
    if (parts.size() == 1) return {{filter, filter}}; // the toolkit treats a single pattern in the same way
    std::vector<FileTypeFilter> filters;
    // A last description without patterns is kept with empty ones: "A|*.a|B" gives two filters.
    for (size_t at = 0; at < parts.size(); at += 2)
        filters.push_back({parts[at], at + 1 < parts.size() ? parts[at + 1] : String()});
    return filters;
}

String defaultExtension(const String& patterns) {
    for (const String& pattern : split(patterns, ";")) {
        // Cuts at the first dot, so that "*.jw24.qvn" gives "jw24.qvn". For "*.*", the rest is
        // "*", and the next pattern is tried.
        const size_t dot = pattern.find('.');
        if (dot == String::npos) continue;
        const String extension = pattern.substr(dot + 1);
        if (extension.find('*') == String::npos) return extension;
    }
    return {};
}

String withWholeExtension(const String& path, const String& extension) {
    if (extension.empty()) return path;
    const auto endsWith = [&path](const String& text) { return path.lower().EndsWith("." + text.lower()); };
    if (endsWith(extension)) return path;
    // For "jw24.qvn", these are "jw24" and "qvn". A path that ends with the first part only gets
    // the remainder; one that ends with the last part loses it before the whole extension is
    // added.
    const String first = extension.BeforeFirst('.'), last = extension.AfterLast('.');
    if (first != last && endsWith(first)) return path + "." + extension.AfterFirst('.');
    return (endsWith(last) ? removeExtension(path) : path) + "." + extension;
}

} // namespace quor
