#pragma once

#include <cerrno>
#include <system_error>

namespace platform {

/// How this folder reports a failed call of the system.
[[noreturn]] inline void throwSystemError(int code = errno) {
    throw std::system_error(code, std::generic_category());
}

} // namespace platform
