/*
 * Rewrites a version expression as text for users.
 */
#include "setup/displaytypes/readable_versions.h"

#include <algorithm>

std::string readableVersions(std::string expression) {
    constexpr size_t longestShortened = 7;
    // Longer expressions keep their operator; only their wildcards change.
    if (expression.starts_with(">=") && expression.size() <= longestShortened)
        expression = expression.substr(2) + "+";
    std::ranges::replace(expression, '?', 'x');
    return expression;
}
