/*
 * Finds the encoding of a document from its first bytes, and turns such bytes into UTF-8. One
 * function compares the start of a stream with a table of marks and leaves the stream behind the
 * mark it finds. The other takes a code page of the same numbering, which selects the conversion.
 */
#include "framework/serial/streams/byte_order_mark.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>

#include "framework/base/text_encoding.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive_errors.h"
#include "framework/serial/streams/stream.h"

namespace quor {

namespace {

using namespace std::string_view_literals;

struct Mark {
    // Made with the sv suffix, so that zero bytes count; a view of a plain literal would end at
    // the first one.
    std::string_view bytes;
    unsigned codePage;
};

/// The longer marks come first, since one begins like a shorter one.
constexpr Mark marks[] = {{"\xFF\xFE\0\0"sv, 12000},
                          {"\0\0\xFE\xFF"sv, 12001},
                          {"\xEF\xBB\xBF"sv, 65001},
                          {"\xFF\xFE"sv, 1200},
                          {"\xFE\xFF"sv, 1201}};
constexpr std::int64_t longestMark = 4;
constexpr unsigned withoutMark = 28591;

} // namespace

unsigned readByteOrderMark(Stream& stream) {
    if (stream.tell() != 0)
        throw ArchiveException(
            translate("Byte order mark may only be read when stream is at start position"));
    std::string start;
    try {
        start = stream.readSizedString(std::uint32_t(std::min(stream.size(), longestMark)));
    } catch (const EStreamError&) {
        // Whoever reads on meets the failure again.
    }
    const auto mark =
        std::ranges::find_if(marks, [&](const Mark& mark) { return start.starts_with(mark.bytes); });
    const bool found = mark != std::end(marks);
    // Up to four bytes were read, but FF FE 41 00 has a mark of two, so the stream goes back to 2.
    // After a failed read, start is empty and matches no mark.
    stream.seek(found ? std::int64_t(mark->bytes.size()) : 0);
    return found ? mark->codePage : withoutMark;
}

namespace {

std::string decodeUtf16Bytes(std::string bytes, bool isBigEndian) {
    // Drops an odd last byte, which also keeps i + 1 within range below.
    bytes.resize(bytes.size() / 2 * 2);
    if (isBigEndian)
        for (std::size_t i = 0; i < bytes.size(); i += 2) std::swap(bytes[i], bytes[i + 1]);
    return encodeUtf8(decodeCodePage(codepage::utf16, bytes));
}

/// Large documents are nearly always right, and then nothing is converted.
std::string repairUtf8(std::string bytes) {
    std::string_view rest = bytes;
    while (!rest.empty()) {
        const auto [code, length] = firstCharacter(rest);
        // A genuine U+FFFD takes three bytes in UTF-8, so a length of 1 can only mean an invalid
        // byte.
        if (code == 0xFFFD && length == 1) return encodeUtf8(decodeUtf8(bytes));
        rest.remove_prefix(length);
    }
    return bytes;
}

std::string decode(const std::string& bytes, unsigned codePage) {
    switch (codePage) {
        case 1200:
        case 1201:
            return decodeUtf16Bytes(bytes, codePage == 1201);
        case 65001:
            return repairUtf8(bytes.substr(0, bytes.find('\0')));
        case 28591:
            return encodeUtf8(decodeCodePage(codepage::windowsWestern, bytes));
        default:
            // The UTF-32 code pages 12000 and 12001 end here.
            throw ArchiveException(translate("Unhandled codepage"));
    }
}

} // namespace

std::string decodeArchiveText(const std::string& bytes, unsigned codePage) {
    const std::string text = decode(bytes, codePage);
    // One case is a UTF-8 document that begins with a zero byte, which decode cuts to nothing.
    return text.empty() ? encodeUtf8(decodeCodePage(codepage::windowsWestern, bytes)) : text;
}

} // namespace quor
