#pragma once

#include <cstdint>
#include <string_view>

namespace Velmora5 {

class FileLink;

/// The first bytes of a plain file, and of an enciphered one.
inline constexpr std::string_view storeMagic = "VELMORA v1.00 file\x1A";
inline constexpr std::string_view encipheredMagic = "VELMORA v1.00 encx\x1A";

/// Finds a file's VM5_FileType by its first bytes. Throws FileError if the file is too short.
uint16_t detectFileType(const FileLink& link);

} // namespace Velmora5
