#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include <wx/image.h>

// The display's pixels: five bits of red, six of green and five of blue in a word, row by row from the top.

/// Spreads the rounding errors after Floyd and Steinberg; alpha is ignored. The words never begin like a PNG
/// file. There are none for an invalid image.
std::vector<uint16_t> ditherToRgb565(const wxImage& image);
/// The same with each pixel by itself.
std::vector<uint16_t> roundToRgb565(const wxImage& image);
/// As files hold the words: the low byte first.
std::string rgb565Bytes(std::span<const uint16_t> words);
/// An invalid image when there are too few bytes for the size.
wxImage imageFromRgb565(std::string_view bytes, wxSize size);
