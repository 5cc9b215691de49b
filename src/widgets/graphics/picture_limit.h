#pragma once

#include <string_view>

namespace qwx {

/// True if the header of a PNG, JPEG, GIF, BMP, ICO or TIFF file asks for more than 128 million pixels. Call
/// it before decoding: decoders reserve the memory before they notice that the file is too short. False for
/// other formats, and for incomplete headers.
bool asksForTooManyPixels(std::string_view file);

} // namespace qwx
