#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace quor {

/// Encodes bytes as Z85 (RFC 32 of ZeroMQ), a text that can stand in source code, with five characters for
/// each four bytes. Throws an InternalException if the number of bytes isn't a multiple of four.
std::string z85Encode(std::span<const uint8_t> bytes);

} // namespace quor
