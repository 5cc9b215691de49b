#pragma once

#include <cstdint>
#include <string_view>

namespace Velmora5 {

class FileLink;

/// What a plain and an enciphered file begin with.
inline constexpr std::string_view storeMagic = "VELMORA v1.00 file\x1A";
inline constexpr std::string_view encipheredMagic = "VELMORA v1.00 encx\x1A";

/// Recognises a file by its first bytes: VM5_FileType. Throws FileError for one that has too few.
uint16_t detectFileType(const FileLink& link);

} // namespace Velmora5
