#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Velmora5 {
class Session;
}

// What a display gets, with all numbers little-endian:
//
//      0  "QVNIMAGE"
//      8  the display's type, 16 bits
//     10  the length of the whole image, 32 bits
//     14  the CRC-32 of all that follows
//     18  the file of the exported store, as a zlib stream

/// Its length is 0 until it is patched.
std::string writeDeviceImage(uint16_t displayType, const Velmora5::Session& store);
/// Leaves alone what has no more than 14 bytes. Throws quor::narrow_cast_error from 4 GiB on.
void patchImageLength(std::string& image);
/// The display type of an image; nothing for other bytes.
std::optional<uint16_t> deviceImageType(std::string_view bytes);
/// The exported store. Throws a quor::Exception for other bytes.
Velmora5::Session openDeviceImage(std::string_view image);
