#pragma once

#include <optional>
#include <string_view>
#include <vector>

namespace quor {

/// Returns the content of a file that is compiled into the program, by its name under `resources/`, such as
/// "icons/undo.svg". It stays valid as long as the program runs.
std::optional<std::string_view> loadResource(std::string_view name);

/// Returns the names of all resources in a folder such as "icons/", and in the folders in it.
std::vector<std::string_view> resourceNames(std::string_view folder);

} // namespace quor
