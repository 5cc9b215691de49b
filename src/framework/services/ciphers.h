#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include <nettle/blowfish.h>

struct nettle_cipher;

namespace quor {

/// AES in CBC mode. Use one object for each message. A message may be passed in pieces of whole blocks. Other
/// lengths throw `std::length_error`.
class Aes {
  public:
    static constexpr size_t blockSize = 16;
    using Block = std::array<uint8_t, blockSize>;

    /// The key has 16 or 32 bytes.
    Aes(std::span<const uint8_t> key, const Block& start);

    void encryptCbc(std::span<uint8_t> bytes);
    void decryptCbc(std::span<uint8_t> bytes);

  private:
    const nettle_cipher& cipher;
    std::vector<uint64_t> encryption;
    std::vector<uint64_t> decryption;
    Block chain;
};

/// Blowfish in ECB mode, which protects the ECU's calibration in a log. The functions throw
/// `std::length_error` if the length isn't a positive multiple of 8 bytes.
class Blowfish {
  public:
    static constexpr size_t keySize = 38;

    explicit Blowfish(std::span<const uint8_t, keySize> key);

    void encryptBuffer(std::span<uint8_t> bytes) const;
    void decryptBuffer(std::span<uint8_t> bytes) const;

  private:
    blowfish_ctx context;
};

} // namespace quor
