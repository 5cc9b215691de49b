#pragma once

#include <string>
#include <string_view>

namespace quor {

// Texts in memory are whole characters in a `std::wstring`, or UTF-8. These functions read and write what
// files, devices and other programs hold. They never fail: what is no character becomes U+FFFD, and what a
// code page cannot hold becomes '?'. Zero characters are characters like any other.

/// The numbers by which files name the encodings of their texts.
namespace codepage {
constexpr unsigned ansi = 0; ///< "the system's own": Windows-1252 everywhere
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

/// The text of bytes in a code page; empty when the code page is none of the above.
std::wstring decodeCodePage(unsigned codePage, std::string_view bytes);
/// A text as bytes of a code page; empty when the code page is none of the above, or UTF-32 or big-endian.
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

/// Whole characters out of UTF-8. Each byte that belongs to no character becomes U+FFFD.
std::wstring decodeUtf8(std::string_view utf8);
/// The same into a buffer with room for as many characters as there are bytes; returns the end of the text.
wchar_t* decodeUtf8(std::string_view utf8, wchar_t* to);
std::string encodeUtf8(std::wstring_view text);
void appendUtf8(std::string& utf8, char32_t character);
bool isUtf8(std::string_view bytes);
/// A file's text as UTF-8. Bytes that should be UTF-8 and aren't are taken for Windows-1252, as older
/// programs wrote it.
std::string toUtf8(unsigned codePage, std::string bytes);

struct Utf8Character {
    char32_t code;
    size_t length; ///< in bytes
};
/// The character at the beginning of a text that isn't empty; U+FFFD and one byte when none begins there.
Utf8Character firstCharacter(std::string_view utf8);

/// Whole characters out of UTF-16, and back. A surrogate without its partner becomes U+FFFD.
std::wstring decodeUtf16(std::u16string_view units);
std::u16string encodeUtf16(std::wstring_view text);

} // namespace quor
