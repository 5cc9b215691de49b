#pragma once

#include <string_view>

namespace qwx {

/// True if the header of a PNG, JPEG, GIF, BMP, ICO or TIFF file asks for more than 128 million pixels. Call
/// it before decoding, as decoders reserve the memory first. False for other formats.
bool asksForTooManyPixels(std::string_view file);

} // namespace qwx
