#pragma once

#include <cstdint>

namespace platform {

/// Returns the system's number for the user who runs this process.
std::uint32_t userId();

} // namespace platform
