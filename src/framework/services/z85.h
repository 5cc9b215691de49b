#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace quor {

/// Encodes bytes as text that can stand in source code: five characters for each four bytes, as RFC 32 of
/// ZeroMQ defines it. Throws an InternalException if the number of bytes isn't a multiple of four.
std::string z85Encode(std::span<const uint8_t> bytes);

} // namespace quor
