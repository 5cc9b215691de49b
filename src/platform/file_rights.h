#pragma once

#include <filesystem>

namespace platform {

/// Gives an open file the rights that another file has: its owner and group as far as the system lets us, its
/// permissions and its access list. Owners that can't be kept stay in the list, with what they could do.
/// Where the medium keeps no lists, nobody gets more than before. A link, and a file that is gone, have no
/// rights to give.
void copyRights(const std::filesystem::path& from, int to);

} // namespace platform
