#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include <wx/image.h>

// The display's pixels: five bits of red, six of green and five of blue in a word, row by row from the top.

/// Converts an image with Floyd-Steinberg dithering, and ignores its alpha channel. Returns no words for an
/// invalid image.
std::vector<uint16_t> ditherToRgb565(const wxImage& image);
/// Converts an image like `ditherToRgb565`, but without dithering.
std::vector<uint16_t> truncateToRgb565(const wxImage& image);
/// Returns the words as bytes in the order of files: the low byte first.
std::string rgb565Bytes(std::span<const uint16_t> words);
/// Returns an invalid image if there are too few bytes for the size.
wxImage imageFromRgb565(std::string_view bytes, wxSize size);
