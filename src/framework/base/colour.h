#pragma once

#include <cstdint>
#include <optional>

#include "framework/base/string.h"

namespace quor {

/// A colour of four bytes. An alpha of 255 is opaque. The default is opaque black.
struct ColourRgba {
    uint8_t red = 0;
    uint8_t green = 0;
    uint8_t blue = 0;
    uint8_t alpha = 255;

    /// These convert from and to 0xAABBGGRR, as setups and the toolkit store colours.
    static constexpr ColourRgba fromAbgr(uint32_t number) {
        return {uint8_t(number), uint8_t(number >> 8), uint8_t(number >> 16), uint8_t(number >> 24)};
    }
    constexpr uint32_t abgr() const { return pack(alpha, blue, green, red); }

    /// These convert from and to 0xAARRGGBB, the order of hexadecimal texts.
    static constexpr ColourRgba fromArgb(uint32_t number) {
        return {uint8_t(number >> 16), uint8_t(number >> 8), uint8_t(number), uint8_t(number >> 24)};
    }
    constexpr uint32_t argb() const { return pack(alpha, red, green, blue); }

    constexpr bool operator==(const ColourRgba&) const = default;

  private:
    static constexpr uint32_t pack(uint32_t first, uint32_t second, uint32_t third, uint32_t fourth) {
        return first << 24 | second << 16 | third << 8 | fourth;
    }
};

/// Returns "#RRGGBB" for an opaque colour, and "#AARRGGBB" for others.
String colourToString(ColourRgba colour);
/// Returns a text such as "255, 128, 0". If the colour isn't opaque, its alpha follows.
String colourToText(ColourRgba colour);

/// Reads a text that `colourToString` has written.
std::optional<ColourRgba> colourFromString(const String& text);
/// Reads a text that `colourToString` or `colourToText` has written. A list of three numbers gets the given
/// alpha.
std::optional<ColourRgba> colourFromText(const String& text, uint8_t alpha = 255);

} // namespace quor
