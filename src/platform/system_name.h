#pragma once

#include <string>

namespace platform {

/// The kernel, its release and the processor, such as "Linux 6.1.0 x86_64". Starts no other program.
std::string systemName();

} // namespace platform
