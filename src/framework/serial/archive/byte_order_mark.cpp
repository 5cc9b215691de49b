/*
 * Detects the encoding of a file by comparing its first bytes with a table of known marks, and
 * places the stream right behind the mark, or back at 0 if there is none.
 */
#include "framework/serial/archive/byte_order_mark.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "framework/base/text_encoding.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive_errors.h"
#include "framework/serial/streams/stream.h"

namespace quor {

namespace {

using namespace std::string_view_literals;

struct Mark {
    // The `sv` literals keep their zero bytes; made from a plain literal, a string_view would end
    // at the first zero.
    std::string_view bytes;
    unsigned codePage;
};

/// The marks of UTF-32 come before those of UTF-16, since `FF FE 00 00` begins with `FF FE`.
constexpr Mark marks[] = {{"\xFF\xFE\0\0"sv, codepage::utf32},
                          {"\0\0\xFE\xFF"sv, codepage::utf32BigEndian},
                          {"\xEF\xBB\xBF"sv, codepage::utf8},
                          {"\xFF\xFE"sv, codepage::utf16},
                          {"\xFE\xFF"sv, codepage::utf16BigEndian}};
constexpr std::int64_t longestMark = 4;

} // namespace

unsigned readByteOrderMark(Stream& stream) {
    if (stream.tell() != 0)
        throw ArchiveException(
            translate("Byte order mark may only be read when stream is at start position"));
    std::string start;
    try {
        // A file may be shorter than the longest mark, so only 2 bytes are requested from a file
        // of 2 bytes.
        start = stream.readSizedString(std::uint32_t(std::min(stream.size(), longestMark)));
    } catch (const EStreamError&) {
        // The caller's next read fails, too, and throws.
    }
    const auto mark =
        std::ranges::find_if(marks, [&](const Mark& mark) { return start.starts_with(mark.bytes); });
    const bool found = mark != std::end(marks);
    // Up to 4 bytes were read, but the mark of UTF-8 has 3, so the stream then goes back to
    // position 3.
    stream.seek(found ? std::int64_t(mark->bytes.size()) : 0);
    return found ? mark->codePage : codepage::latin1;
}

} // namespace quor
