#pragma once

#include <string>

namespace platform {

/// Returns the kernel, its release and the processor, such as "Linux 6.1.0 x86_64".
std::string systemName();

} // namespace platform
