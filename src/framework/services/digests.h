#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include <nettle/gosthash94.h>
#include <nettle/md5.h>
#include <nettle/sha1.h>
#include <nettle/sha2.h>

namespace quor {

/// Computes a digest of bytes that are added in any number of pieces. `start`, `add` and `end` are functions
/// of Nettle.
template <class Context, size_t length, auto start, auto add, auto end>
class Digest {
  public:
    using Value = std::array<uint8_t, length>;

    Digest() { start(&context); }

    void update(std::string_view bytes) {
        add(&context, bytes.size(), reinterpret_cast<const uint8_t*>(bytes.data()));
    }
    /// Returns the digest of all bytes so far. The next piece begins a new message.
    Value finish() {
        Value value;
        end(&context, value.size(), value.data());
        return value;
    }

    static Value of(std::string_view bytes) {
        Digest digest;
        digest.update(bytes);
        return digest.finish();
    }

  private:
    Context context;
};

using Md5 = Digest<md5_ctx, MD5_DIGEST_SIZE, md5_init, md5_update, md5_digest>;
using Sha1 = Digest<sha1_ctx, SHA1_DIGEST_SIZE, sha1_init, sha1_update, sha1_digest>;
using Sha256 = Digest<sha256_ctx, SHA256_DIGEST_SIZE, sha256_init, sha256_update, sha256_digest>;
/// GOST R 34.11-94 with its test parameters.
using Gost94 =
    Digest<gosthash94_ctx, GOSTHASH94_DIGEST_SIZE, gosthash94_init, gosthash94_update, gosthash94_digest>;

/// Returns the HMAC of a message by RFC 2104, which shows that the sender knows the key.
Sha256::Value hmacSha256(std::string_view key, std::string_view message);

/// Returns eight hexadecimal numbers with blanks between them. Caches of log channels use this text.
std::string gost94Text(const Gost94::Value& digest);

/// Returns the CRC of ECU messages and data. To continue a CRC, pass the CRC of the earlier bytes as `start`.
uint16_t crc16(std::string_view bytes, uint16_t start = 0xffff);

} // namespace quor
