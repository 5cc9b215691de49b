#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace Velmora5 {

/// The last byte of a text in UTF-8, after the characters and a NUL. The characters of a text without this
/// mark are Windows-1252.
inline constexpr char utf8Mark = 3;

/// The characters of a stored text.
struct StoredText {
    std::string_view characters; ///< up to the first NUL or the end
    bool isUtf8;                 ///< true if the mark follows the first NUL
};

/// Returns the characters of a stored text. Drops half a character at the end, which older versions stored.
StoredText readStoredText(std::string_view content);

/// True if the content's last byte is the UTF-8 mark. Binary data has no mark.
bool endsWithMark(uint16_t vid, std::string_view content);

/// Returns the longest beginning of a UTF-8 text that fits into a value of this VID, with its NUL and mark.
std::string_view fittingText(uint16_t textVid, std::string_view utf8);

/// Cuts a UTF-8 text to at most `longest` bytes, but not within a character.
std::string_view cutUtf8(std::string_view utf8, size_t longest);

std::string utf8FromWindows1252(std::string_view text);
std::u16string utf16FromWindows1252(std::string_view text);
/// Converts a text. Bytes that are no valid UTF-8 become U+FFFD.
std::u16string utf16FromUtf8(std::string_view utf8);
std::string utf8FromUtf16(std::u16string_view text);

} // namespace Velmora5
