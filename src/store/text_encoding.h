#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace Velmora5 {

/// A text's content is its characters, a NUL and, if they are UTF-8, this mark. Without it they are
/// Windows-1252.
inline constexpr char utf8Mark = 3;

/// The characters of a stored text.
struct StoredText {
    std::string_view characters; ///< up to the first NUL or the end
    bool isUtf8;                 ///< the mark follows the first NUL
};

/// Leaves out half a character at the end of an UTF-8 text: former versions cut between bytes.
StoredText readStoredText(std::string_view content);

/// Whether hashes and comparisons leave out the content's last byte: the mark, unless the value holds binary
/// data.
bool endsWithMark(uint16_t vid, std::string_view content);

/// What of an UTF-8 text fits into a text value beside its NUL and mark, in whole characters.
std::string_view fittingText(uint16_t textVid, std::string_view utf8);

/// The longest beginning of an UTF-8 text that has at most so many bytes and ends with a whole character.
std::string_view cutUtf8(std::string_view utf8, size_t longest);

/// The bytes that Windows-1252 leaves open are control characters.
std::string utf8FromWindows1252(std::string_view text);
std::u16string utf16FromWindows1252(std::string_view text);
/// What is no character becomes U+FFFD.
std::u16string utf16FromUtf8(std::string_view utf8);
std::string utf8FromUtf16(std::u16string_view text);

} // namespace Velmora5
