#pragma once

#include <filesystem>

namespace platform {

/// Gives an open file the rights of another file: owner and group if the system allows that, permissions, and
/// the access list. If the owner or the group can't be copied, the access list gets an entry with the
/// permissions that they had. If the medium has no access lists, nobody gets more rights than before. Does
/// nothing if `from` is a link or doesn't exist.
void copyRights(const std::filesystem::path& from, int to);

} // namespace platform
