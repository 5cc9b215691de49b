#pragma once

#include <string>
#include <string_view>

namespace quor {

// In memory, texts are whole characters in a `std::wstring`, or UTF-8. These functions read and write the
// texts of files, devices and other programs. They never fail: invalid bytes become U+FFFD, and characters
// that a code page lacks become '?'.

/// The numbers that files use for the encodings of their texts.
namespace codepage {
constexpr unsigned ansi = 0; ///< always Windows-1252 here
constexpr unsigned oem = 437;
constexpr unsigned utf16 = 1200; ///< little-endian, without a byte-order mark
constexpr unsigned utf16BigEndian = 1201;
constexpr unsigned utf32 = 12000;
constexpr unsigned utf32BigEndian = 12001;
constexpr unsigned windowsCentralEurope = 1250;
constexpr unsigned windowsCyrillic = 1251;
constexpr unsigned windowsWestern = 1252;
constexpr unsigned latin1 = 28591;
constexpr unsigned utf8 = 65001;
} // namespace codepage

/// Returns the text for bytes in a code page. Empty if the code page isn't supported.
std::wstring decodeCodePage(unsigned codePage, std::string_view bytes);
/// Returns a text as bytes in a code page. Empty if the code page isn't supported. UTF-32 and big-endian
/// UTF-16 can only be read.
std::string encodeCodePage(unsigned codePage, std::wstring_view text);

inline std::wstring fromAnsi(std::string_view bytes) {
    return decodeCodePage(codepage::ansi, bytes);
}
inline std::string toAnsi(std::wstring_view text) {
    return encodeCodePage(codepage::ansi, text);
}
inline std::wstring fromOem(std::string_view bytes) {
    return decodeCodePage(codepage::oem, bytes);
}
inline std::string toOem(std::wstring_view text) {
    return encodeCodePage(codepage::oem, text);
}
inline std::string toLatin1(std::wstring_view text) {
    return encodeCodePage(codepage::latin1, text);
}

std::wstring decodeUtf8(std::string_view utf8);
/// Decodes UTF-8 into a buffer, which must have room for as many characters as there are bytes. Returns the
/// end of the text.
wchar_t* decodeUtf8(std::string_view utf8, wchar_t* to);
std::string encodeUtf8(std::wstring_view text);
void appendUtf8(std::string& utf8, char32_t character);
bool isUtf8(std::string_view bytes);
/// Returns a file's text as UTF-8. Invalid UTF-8 is read as Windows-1252, which older programs wrote.
std::string toUtf8(unsigned codePage, std::string bytes);

struct Utf8Character {
    char32_t code;
    size_t length; ///< in bytes
};
/// Returns the first character of a text that isn't empty. If the bytes are invalid, returns U+FFFD and a
/// length of one.
Utf8Character firstCharacter(std::string_view utf8);

/// These convert UTF-16 into whole characters, and back.
std::wstring decodeUtf16(std::u16string_view units);
std::u16string encodeUtf16(std::wstring_view text);

} // namespace quor
