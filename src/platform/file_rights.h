#pragma once

#include <filesystem>

namespace platform {

/// Gives a file the rights that another file has: its owner and group as far as the system lets us, its
/// mode and its access list. Owners that can't be kept stay in the list, with what they could do. Where the
/// medium keeps no lists, nobody gets more than before. A file that is gone has no rights to give.
void copyRights(const std::filesystem::path& from, const std::filesystem::path& to);

} // namespace platform
