#include "framework/base/colour.h"

#include <algorithm>
#include <string>

#include "framework/base/hex.h"
#include "framework/base/numbers.h"
#include "framework/base/string_list.h"

namespace quor {

String colourToString(ColourRgba colour) {
    if (colour.alpha == 255) return "#" + formatInteger(colour.argb() & 0xFFFFFF, 6, 16, '0');
    return "#" + formatInteger(colour.argb(), 8, 16, '0');
}

String colourToText(ColourRgba colour) {
    const String text = String("%1, %2, %3").arg(colour.red).arg(colour.green).arg(colour.blue);
    return colour.alpha == 255 ? text : text + ", " + formatInteger(colour.alpha);
}

std::optional<ColourRgba> colourFromString(const String& text) {
    const std::string digits = text.toUtf8();
    if (!digits.starts_with('#')) return std::nullopt;
    uint32_t number = 0;
    int pairs = 0;
    for (size_t at = 1; pairs < 4 && at + 1 < digits.size(); at += 2, ++pairs) {
        const std::optional<uint8_t> byte = hexPairToByte(digits[at], digits[at + 1]);
        if (!byte) break;
        number = number << 8 | *byte;
    }
    if (pairs < 3) return std::nullopt;
    return ColourRgba::fromArgb(pairs == 3 ? number | 0xFF000000 : number);
}

std::optional<ColourRgba> colourFromText(const String& text, uint8_t alpha) {
    if (text.StartsWith(wxS("#"))) return colourFromString(text);
    const StringList parts = split(text, ",");
    if (parts.size() < 3) return std::nullopt;
    uint8_t bytes[4] = {0, 0, 0, alpha};
    for (size_t part = 0; part < std::min<size_t>(4, parts.size()); ++part) {
        const std::optional<int> number = stringToInt(parts[part]);
        if (!number) return std::nullopt;
        bytes[part] = static_cast<uint8_t>(*number);
    }
    return ColourRgba{bytes[0], bytes[1], bytes[2], bytes[3]};
}

} // namespace quor
