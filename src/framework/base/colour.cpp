#include "framework/base/colour.h"

#include <charconv>
#include <string>
#include <string_view>
#include <vector>

namespace quor {

namespace {

constexpr std::string_view blanks = " \t\r\n\v\f";

std::optional<int> readNumber(std::string_view text, int base) {
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
    int number = 0;
    const auto end = std::from_chars(text.data(), text.data() + text.size(), number, base);
    if (end.ec != std::errc()) return std::nullopt;
    return number;
}

bool isHexDigit(char character) {
    return std::string_view("0123456789ABCDEFabcdef").find(character) != std::string_view::npos;
}

std::vector<std::string> splitAtCommas(const std::string& text) {
    std::vector<std::string> parts;
    size_t begin = 0;
    while (begin < text.size()) {
        const size_t end = std::min(text.find(',', begin), text.size());
        if (end > begin) parts.push_back(text.substr(begin, end - begin));
        begin = end + 1;
    }
    return parts;
}

} // namespace

String colourToString(ColourRgba colour) {
    if (colour.alpha == 255) return "#" + formatInteger(colour.argb() & 0xFFFFFF, 6, 16, '0');
    return "#" + formatInteger(colour.argb(), 8, 16, '0');
}

String colourToText(ColourRgba colour) {
    const String text = String("%1, %2, %3").arg(colour.red).arg(colour.green).arg(colour.blue);
    return colour.alpha == 255 ? text : text + ", " + toString(colour.alpha);
}

std::optional<ColourRgba> colourFromString(const String& text) {
    const std::string digits = text.toUtf8();
    if (digits.empty() || digits[0] != '#') return std::nullopt;
    uint32_t number = 0;
    int pairs = 0;
    for (size_t at = 1; pairs < 4 && at + 1 < digits.size(); at += 2, ++pairs) {
        if (!isHexDigit(digits[at]) || !isHexDigit(digits[at + 1])) break;
        number = number << 8 | *readNumber(digits.substr(at, 2), 16);
    }
    if (pairs < 3) return std::nullopt;
    return ColourRgba::fromArgb(pairs == 3 ? number | 0xFF000000 : number);
}

std::optional<ColourRgba> colourFromText(const String& text, uint8_t alpha) {
    if (text.StartsWith(wxS("#"))) return colourFromString(text);
    const std::vector<std::string> parts = splitAtCommas(text.toUtf8());
    if (parts.size() < 3) return std::nullopt;
    uint8_t bytes[4] = {0, 0, 0, alpha};
    for (size_t part = 0; part < std::min<size_t>(4, parts.size()); ++part) {
        const std::optional<int> number = readNumber(parts[part], 10);
        if (!number) return std::nullopt;
        bytes[part] = static_cast<uint8_t>(*number);
    }
    return ColourRgba{bytes[0], bytes[1], bytes[2], bytes[3]};
}

} // namespace quor
