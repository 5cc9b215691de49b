/*
 * Tells the two encodings of stored texts apart, cuts UTF-8 between characters, and converts
 * texts. Reading checks the two bytes after the characters, and fittingText leaves room for them.
 * Each conversion decodes its input first, then encodes the result.
 */
#include "store/text_encoding.h"

#include "framework/base/text_encoding.h"
#include "store/value_types.h"

namespace Velmora5 {

namespace {

bool continues(char byte) {
    return (static_cast<uint8_t>(byte) & 0xC0) == 0x80;
}

// Returns how many bytes a UTF-8 character has that begins with this byte.
size_t characterLength(char first) {
    const auto lead = static_cast<uint8_t>(first);
    return lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : lead >= 0xC0 ? 2 : 1;
}

// Steps back over at most four bytes to the last lead byte. In 61 E2 82 that is E2 at 1; 1 + 3
// exceeds 3, so only 61 stays.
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
    // The test for npos comes first, as npos + 1 would wrap to 0.
    if (end == std::string_view::npos || end + 1 == content.size() || content[end + 1] != utf8Mark)
        return {characters, false};
    return {withoutHalfCharacter(characters), true};
}

bool endsWithMark(uint16_t vid, std::string_view content) {
    // Both digests have VIDs of type text, but their binary content may happen to end in 0 and 3.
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
    // With 61 C3 A9 and a limit of 2, `end` moves back from A9 to C3, so 61 remains. If no lead
    // byte is found, the cut falls at the limit.
    return utf8.substr(0, continues(utf8[end]) ? longest : end);
}

std::string utf8FromWindows1252(std::string_view text) {
    return quor::encodeUtf8(quor::fromAnsi(text));
}

std::u16string utf16FromWindows1252(std::string_view text) {
    return quor::encodeUtf16(quor::fromAnsi(text));
}

std::u16string utf16FromUtf8(std::string_view utf8) {
    return quor::encodeUtf16(quor::decodeUtf8(utf8));
}

std::string utf8FromUtf16(std::u16string_view text) {
    return quor::encodeUtf8(quor::decodeUtf16(text));
}

} // namespace Velmora5
