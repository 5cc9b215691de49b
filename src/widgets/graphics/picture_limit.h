#pragma once

#include <string_view>

namespace qwx {

/// Whether the header of a PNG, JPEG, GIF, BMP, ICO or TIFF file asks for more pixels than any camera makes.
/// Decoders reserve that memory before they notice that a few bytes can't fill it, so ask first. False for
/// other formats, and for a header that is cut.
bool asksForTooManyPixels(std::string_view file);

} // namespace qwx
