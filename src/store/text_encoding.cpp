#include "store/text_encoding.h"

#include "framework/base/text_encoding.h"
#include "store/value_types.h"

namespace Velmora5 {

namespace {

// 0x80 to 0x9F; everything else is as in Unicode.
constexpr char16_t windows1252[] = {
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178,
};

bool continues(char byte) {
    return (static_cast<uint8_t>(byte) & 0xC0) == 0x80;
}

// How many bytes the character takes that begins with this one.
size_t characterLength(char first) {
    const auto lead = static_cast<uint8_t>(first);
    return lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : lead >= 0xC0 ? 2 : 1;
}

std::string_view withoutHalfCharacter(std::string_view utf8) {
    size_t start = utf8.size();
    while (start > 0 && utf8.size() - start < 4) {
        if (continues(utf8[--start])) continue;
        return start + characterLength(utf8[start]) > utf8.size() ? utf8.substr(0, start) : utf8;
    }
    return utf8;
}

} // namespace

StoredText readStoredText(std::string_view content) {
    const size_t end = content.find('\0');
    const std::string_view characters = content.substr(0, end);
    if (end == std::string_view::npos || end + 1 == content.size() || content[end + 1] != utf8Mark)
        return {characters, false};
    return {withoutHalfCharacter(characters), true};
}

bool endsWithMark(uint16_t vid, std::string_view content) {
    return isText(vid) && vid != VID_RAW_MD5 && vid != VID_SHA_DIGEST &&
           content.ends_with(std::string_view("\0\3", 2));
}

std::string_view fittingText(uint16_t textVid, std::string_view utf8) {
    return cutUtf8(utf8, longestContent(textVid) - 2);
}

std::string_view cutUtf8(std::string_view utf8, size_t longest) {
    if (utf8.size() <= longest) return utf8;
    size_t end = longest;
    while (end > 0 && longest - end < 4 && continues(utf8[end])) --end;
    return utf8.substr(0, continues(utf8[end]) ? longest : end);
}

std::u16string utf16FromWindows1252(std::string_view text) {
    std::u16string utf16;
    utf16.reserve(text.size());
    for (const char character : text) {
        const auto byte = static_cast<uint8_t>(character);
        utf16 += byte >= 0x80 && byte < 0xA0 ? windows1252[byte - 0x80] : char16_t(byte);
    }
    return utf16;
}

std::string utf8FromWindows1252(std::string_view text) {
    return utf8FromUtf16(utf16FromWindows1252(text));
}

std::u16string utf16FromUtf8(std::string_view utf8) {
    std::u16string utf16;
    utf16.reserve(utf8.size());
    for (const wchar_t wide : quor::decodeUtf8(utf8)) {
        const auto code = static_cast<char32_t>(wide);
        if (code >= 0x10000) {
            utf16 += static_cast<char16_t>(0xD7C0 + (code >> 10));
            utf16 += static_cast<char16_t>(0xDC00 | (code & 0x3FF));
        } else {
            utf16 += static_cast<char16_t>(code);
        }
    }
    return utf16;
}

std::string utf8FromUtf16(std::u16string_view text) {
    std::wstring characters;
    characters.reserve(text.size());
    for (size_t at = 0; at < text.size(); ++at) {
        const bool isPair =
            (text[at] & 0xFC00) == 0xD800 && at + 1 < text.size() && (text[at + 1] & 0xFC00) == 0xDC00;
        if (!isPair) {
            characters += static_cast<wchar_t>(text[at]);
            continue;
        }
        characters += static_cast<wchar_t>(0x10000 + ((text[at] & 0x3FF) << 10) + (text[at + 1] & 0x3FF));
        ++at;
    }
    return quor::encodeUtf8(characters);
}

} // namespace Velmora5
