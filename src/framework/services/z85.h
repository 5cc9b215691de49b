#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace quor {

/// Encodes bytes as Z85 (RFC 32 of ZeroMQ), a text with five characters for each four bytes. The number of
/// bytes must be a multiple of four.
std::string z85Encode(std::span<const uint8_t> bytes);

} // namespace quor
