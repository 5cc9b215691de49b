#pragma once

#include <string>

namespace platform {

/// Names the calling thread for debuggers and system monitors, which show the first 15 bytes.
void setCurrentThreadName(const std::string& name);

} // namespace platform
