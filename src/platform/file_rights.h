#pragma once

#include <filesystem>

namespace platform {

/// Gives an open file the rights of another file: owner and group if the system allows that, permissions, and
/// the access list. If the group can't be copied, the other file's owner and group get their permissions by
/// the access list. If the medium has no access lists, nobody gets more rights than before. Does nothing if
/// `from` is a link or doesn't exist.
void copyRights(const std::filesystem::path& from, int to);

} // namespace platform
