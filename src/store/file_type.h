#pragma once

#include <cstdint>
#include <string_view>

namespace Velmora5 {

class FileLink;

/// The first bytes of a plain file, and of an enciphered one.
inline constexpr std::string_view storeMagic = "VELMORA v1.00 file\x1A";
inline constexpr std::string_view encipheredMagic = "VELMORA v1.00 encx\x1A";

/// Returns the VM5_FileType that the file's first bytes tell. Throws FileError if the file is too short.
uint16_t detectFileType(const FileLink& link);

} // namespace Velmora5
