/*
 * Creates identifiers and converts them between memory, dashed text and packed digits. Dashed text
 * passes through `textOrder`, which reverses the bytes within each of the first three groups,
 * while packed digits keep the order of memory. `inTextOrder` serves both the text and the
 * comparison, so the two agree.
 */
#include "framework/base/uuid.h"

#include <cstring>
#include <random>

#include "framework/base/exception.h"
#include "framework/base/hex.h"

namespace quor {

namespace {

// The place in memory for each byte of the text. The same list converts back.
constexpr uint8_t textOrder[] = {3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15};

constexpr size_t textLength = 36;

bool isDashAt(size_t position) {
    return position == 8 || position == 13 || position == 18 || position == 23;
}

} // namespace

Uuid Uuid::create() {
    std::random_device random;
    Uuid uuid;
    // Four random numbers of 32 bits fill the 16 bytes.
    for (size_t at = 0; at < uuid.content.size(); at += sizeof(uint32_t)) {
        const uint32_t number = random();
        std::memcpy(&uuid.content[at], &number, sizeof number);
    }
    // Version 4, variant 1: made of random bits.
    uuid.content[7] = (uuid.content[7] & 0x0F) | 0x40;
    // Byte 7 is the seventh in the text, so the third group begins with 4. Here the top bits
    // become 10, so the fourth group begins with 8, 9, a or b.
    uuid.content[8] = (uuid.content[8] & 0x3F) | 0x80;
    return uuid;
}

std::optional<Uuid> Uuid::tryFromString(std::string_view text) {
    if (text.size() != textLength) return std::nullopt;
    Uuid uuid;
    size_t byte = 0;
    for (size_t at = 0; at < textLength;) {
        if (isDashAt(at)) {
            if (text[at++] != '-') return std::nullopt;
            continue;
        }
        // Reading two characters is within bounds: each group has an even length, so a pair never
        // meets a dash, and the last one is at 34 and 35.
        const std::optional<uint8_t> value = hexPairToByte(text[at], text[at + 1]);
        if (!value) return std::nullopt;
        uuid.content[textOrder[byte++]] = *value;
        at += 2;
    }
    return uuid;
}

Uuid Uuid::fromString(std::string_view text) {
    const std::optional<Uuid> uuid = tryFromString(text);
    if (!uuid) throw Exception("Could not create UUID");
    return *uuid;
}

Uuid Uuid::fromPacked(std::string_view digits) {
    Uuid uuid;
    if (digits.size() != 2 * uuid.content.size()) throw Exception("Invalid packed uuid string");
    // A character that isn't a hexadecimal digit counts as 0; only a wrong length throws.
    const auto value = [&](size_t at) { return hexDigitValue(static_cast<uint8_t>(digits[at])).value_or(0); };
    for (size_t byte = 0; byte < uuid.content.size(); ++byte)
        uuid.content[byte] = static_cast<uint8_t>(16 * value(2 * byte) + value(2 * byte + 1));
    return uuid;
}

std::string Uuid::toStdString() const {
    std::string text = toHex(inTextOrder());
    // The positions count the dashes already inserted, so they must be inserted from left to
    // right.
    for (size_t at = 0; at < textLength; ++at)
        if (isDashAt(at)) text.insert(at, 1, '-');
    return text;
}

std::string Uuid::toPacked() const {
    return toHexUpper(content);
}

Uuid::Bytes Uuid::inTextOrder() const {
    Bytes ordered;
    for (size_t at = 0; at < ordered.size(); ++at) ordered[at] = content[textOrder[at]];
    return ordered;
}

} // namespace quor
