#pragma once

#include <cerrno>
#include <system_error>

namespace platform {

/// Throws the error of a system call that has failed.
[[noreturn]] inline void throwSystemError(int code = errno) {
    throw std::system_error(code, std::generic_category());
}

} // namespace platform
