#include "framework/base/text_encoding.h"

#include <cstdint>

namespace quor {

namespace {

constexpr char32_t replacement = 0xFFFD;

bool isCharacter(char32_t code) {
    return code < 0x110000 && (code < 0xD800 || code > 0xDFFF);
}

// The character at the beginning of the text, and how many bytes it takes; 0 when none begins there.
std::pair<char32_t, size_t> firstCharacter(std::string_view utf8) {
    const auto lead = static_cast<uint8_t>(utf8[0]);
    if (lead < 0x80) return {lead, 1};
    const size_t length = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
    if (lead < 0xC2 || lead > 0xF4 || utf8.size() < length) return {0, 0};
    char32_t code = lead & (0x7F >> length);
    for (size_t at = 1; at < length; ++at) {
        const auto next = static_cast<uint8_t>(utf8[at]);
        if ((next & 0xC0) != 0x80) return {0, 0};
        code = code << 6 | (next & 0x3F);
    }
    constexpr char32_t shortest[] = {0, 0, 0x80, 0x800, 0x10000};
    if (code < shortest[length] || !isCharacter(code)) return {0, 0};
    return {code, length};
}

void append(std::string& utf8, char32_t code) {
    if (code < 0x80) {
        utf8 += static_cast<char>(code);
        return;
    }
    const int following = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    constexpr uint8_t leads[] = {0, 0xC0, 0xE0, 0xF0};
    utf8 += static_cast<char>(leads[following] | code >> (6 * following));
    for (int shift = 6 * (following - 1); shift >= 0; shift -= 6)
        utf8 += static_cast<char>(0x80 | (code >> shift & 0x3F));
}

} // namespace

std::wstring decodeUtf8(std::string_view utf8) {
    std::wstring text;
    text.reserve(utf8.size());
    while (!utf8.empty()) {
        const auto [code, length] = firstCharacter(utf8);
        text += static_cast<wchar_t>(length ? code : replacement);
        utf8.remove_prefix(length ? length : 1);
    }
    return text;
}

std::string encodeUtf8(std::wstring_view text) {
    std::string utf8;
    utf8.reserve(text.size());
    for (const wchar_t character : text) {
        const auto code = static_cast<char32_t>(character);
        append(utf8, isCharacter(code) ? code : replacement);
    }
    return utf8;
}

} // namespace quor
