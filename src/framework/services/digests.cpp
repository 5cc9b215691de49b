/*
 * Adds to the digest templates of the header a keyed digest, a text form for GOST digests and a
 * CRC. Each function is complete in itself and keeps no state between calls.
 */
#include "framework/services/digests.h"

#include <boost/crc.hpp>
#include <boost/endian/conversion.hpp>
#include <charconv>

#include <nettle/hmac.h>

namespace quor {

Sha256::Value hmacSha256(std::string_view key, std::string_view message) {
    hmac_sha256_ctx context;
    hmac_sha256_set_key(&context, key.size(), reinterpret_cast<const uint8_t*>(key.data()));
    hmac_sha256_update(&context, message.size(), reinterpret_cast<const uint8_t*>(message.data()));
    Sha256::Value value;
    hmac_sha256_digest(&context, value.size(), value.data());
    return value;
}

std::string gost94Text(const Gost94::Value& digest) {
    std::string text;
    for (size_t position = 0; position < digest.size(); position += 4) {
        char digits[8];
        // Four bytes are read as one little-endian number and written without leading zeros: 1A 00
        // 00 00 becomes "1A", not "0000001A". Eight digits hold any 32-bit number, so the
        // conversion can't run out of room.
        const uint32_t word = boost::endian::load_little_u32(&digest[position]);
        const char* const end = std::to_chars(digits, digits + sizeof digits, word, 16).ptr;
        if (position > 0) text += ' ';
        for (const char* digit = digits; digit != end; ++digit)
            text += *digit >= 'a' ? char(*digit - 'a' + 'A') : *digit;
    }
    return text;
}

uint16_t crc16(std::string_view bytes, uint16_t start) {
    // Neither reflects bits nor inverts the result. The checksum is thus the bare remainder, which
    // can be passed as `start` to go on.
    boost::crc_optimal<16, 0x1021> crc(start);
    crc.process_bytes(bytes.data(), bytes.size());
    return uint16_t(crc.checksum());
}

} // namespace quor
