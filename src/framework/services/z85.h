#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace quor {

/// Bytes as text that can stand in source code: five characters for each four bytes, as RFC 32 of ZeroMQ has
/// it. Throws an InternalException for a number of bytes that is no multiple of four.
std::string z85Encode(std::span<const uint8_t> bytes);

} // namespace quor
