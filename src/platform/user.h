#pragma once

#include <cstdint>

namespace platform {

/// The number by which the system knows the user who runs this process.
std::uint32_t userId();

} // namespace platform
