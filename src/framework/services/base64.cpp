/*
 * Converts bytes to Base64 text and back, in memory or from stream to stream. Both directions work
 * on groups: three bytes form a 24-bit number, which is split into four characters of 6 bits.
 * Decoding looks characters up in a table that is built at compile time from the same alphabet
 * that encoding uses. The stream version cuts its input into pieces of whole groups and decodes
 * each by itself.
 */
#include "framework/services/base64.h"

#include <algorithm>
#include <array>
#include <cstdint>

#include "framework/base/exception.h"
#include "framework/serial/streams/stream.h"

namespace quor {

namespace {

constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr size_t bytesInGroup = 3, charactersInGroup = 4;
// Lies just above the 6-bit values 0 to 63, so it can't be mistaken for a character's value.
constexpr uint8_t noCharacter = 64;

constexpr std::array<uint8_t, 256> valuesByCharacter() {
    std::array<uint8_t, 256> values{};
    values.fill(noCharacter);
    for (uint8_t value = 0; value < alphabet.size(); ++value)
        values[static_cast<uint8_t>(alphabet[value])] = value;
    return values;
}

constexpr auto values = valuesByCharacter();

[[noreturn]] void failDecoding() {
    throw Exception("bad Base64 sequence");
}

uint32_t valueOf(char character) {
    // A plain char may be negative, so it is cast before it serves as an index.
    const uint8_t value = values[static_cast<uint8_t>(character)];
    if (value == noCharacter) failDecoding();
    return value;
}

/// Returns how many "=" the first group of the text has.
size_t paddingOf(std::string_view group) {
    // A "=" in any other position isn't counted here. In "TW=E" or "T=E=" it reaches valueOf,
    // which throws.
    if (group[3] != '=') return 0;
    return group[2] == '=' ? 2 : 1;
}

} // namespace

std::string base64Encode(std::string_view bytes) {
    std::string text;
    text.reserve((bytes.size() + bytesInGroup - 1) / bytesInGroup * charactersInGroup);
    for (; !bytes.empty(); bytes.remove_prefix(std::min(bytesInGroup, bytes.size()))) {
        // Bytes past the end count as 0. "Ma" gives the group 0x4D6100, hence the values 19, 22, 4
        // and 0; the last is written as "=", so the text is "TWE=".
        const auto byteAt = [&](size_t at) -> uint32_t {
            return at < bytes.size() ? static_cast<uint8_t>(bytes[at]) : 0;
        };
        const uint32_t group = byteAt(0) << 16 | byteAt(1) << 8 | byteAt(2);
        text += alphabet[group >> 18];
        text += alphabet[group >> 12 & 63];
        text += bytes.size() > 1 ? alphabet[group >> 6 & 63] : '=';
        text += bytes.size() > 2 ? alphabet[group & 63] : '=';
    }
    return text;
}

std::string base64Decode(std::string_view text) {
    if (text.size() % charactersInGroup != 0) failDecoding();
    std::string bytes;
    bytes.reserve(text.size() / charactersInGroup * bytesInGroup);
    for (; !text.empty(); text.remove_prefix(charactersInGroup)) {
        // Padding is looked for in every group and not just the last, which lets joined texts such
        // as "TQ==TWE=" decode to "MMa". The length check above ensures that four characters are
        // there to read.
        const size_t padding = paddingOf(text);
        uint32_t group = valueOf(text[0]) << 18 | valueOf(text[1]) << 12;
        if (padding < 2) group |= valueOf(text[2]) << 6;
        if (padding < 1) group |= valueOf(text[3]);
        bytes += static_cast<char>(group >> 16);
        if (padding < 2) bytes += static_cast<char>(group >> 8);
        if (padding < 1) bytes += static_cast<char>(group);
    }
    return bytes;
}

void base64DecodeStream(Stream& text, Stream& bytes) {
    constexpr int64_t longestPiece = 64 * 1024; // whole groups
    // If a later piece is invalid, the bytes of the earlier pieces have already been written when
    // the exception leaves.
    while (text.tell() < text.size()) {
        const int64_t length = std::min(longestPiece, text.size() - text.tell());
        bytes.write(base64Decode(text.readSizedString(static_cast<uint32_t>(length))));
    }
}

} // namespace quor
