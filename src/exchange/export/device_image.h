#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Velmora5 {
class Session;
}

// The format of the image that a display receives. All numbers are little-endian:
//
//      0  "QVNIMAGE"
//      8  the display's type, 16 bits
//     10  the length of the whole image, 32 bits
//     14  the CRC-32 of all that follows
//     18  the file of the exported store, as a zlib stream

/// Returns the image. The length stored in it is 0 until `patchImageLength` is called.
std::string writeDeviceImage(uint16_t displayType, const Velmora5::Session& store);
/// Writes the image's length into it.
void patchImageLength(std::string& image);
/// Returns the display type of an image; nothing if the bytes aren't an image.
std::optional<uint16_t> deviceImageType(std::string_view bytes);
/// Returns the store of an image. Throws a quor::Exception if the bytes aren't an image.
Velmora5::Session openDeviceImage(std::string_view image);
