/*
 * Encrypts and decrypts buffers in place with Nettle: AES in CBC mode and Blowfish block by block.
 * Lengths are checked before Nettle is called, because it expects whole blocks. An AES object
 * carries its chaining block from call to call, whereas a Blowfish object keeps nothing but its
 * key schedule.
 */
#include "framework/services/ciphers.h"

#include <nettle/cbc.h>
#include <nettle/nettle-meta.h>

#include <stdexcept>

namespace quor {

namespace {

const nettle_cipher& aesFor(size_t keySize) {
    if (keySize == nettle_aes128.key_size) return nettle_aes128;
    if (keySize == nettle_aes256.key_size) return nettle_aes256;
    throw std::length_error("Incorrect key length");
}

// Nettle states the context size in bytes. It is rounded up to whole 64-bit words, which also
// gives the context the alignment it needs: 20 bytes would take 3 words.
std::vector<uint64_t> contextOf(const nettle_cipher& cipher) {
    return std::vector<uint64_t>((cipher.context_size + sizeof(uint64_t) - 1) / sizeof(uint64_t));
}

[[noreturn]] void refuseLength() {
    throw std::length_error("Incorrect buffer length");
}

void expectWholeBlocks(size_t length, size_t blockSize) {
    if (length % blockSize != 0) refuseLength();
}

// Zero is a multiple of the block size, so it needs its own check. AES accepts an empty piece,
// which leaves the chain as it is.
void expectBlowfishBlocks(size_t length) {
    if (length == 0) refuseLength();
    expectWholeBlocks(length, BLOWFISH_BLOCK_SIZE);
}

} // namespace

Aes::Aes(std::span<const uint8_t> key, const Block& start)
    : cipher(aesFor(key.size())), encryption(contextOf(cipher)), decryption(contextOf(cipher)), chain(start) {
    cipher.set_encrypt_key(encryption.data(), key.data());
    cipher.set_decrypt_key(decryption.data(), key.data());
}

void Aes::encryptCbc(std::span<uint8_t> bytes) {
    expectWholeBlocks(bytes.size(), blockSize);
    // Nettle leaves the last encrypted block in `chain`, where the next piece continues.
    // Decrypting advances the same chain, so one object can't serve both directions of a message.
    cbc_encrypt(encryption.data(), cipher.encrypt, blockSize, chain.data(), bytes.size(), bytes.data(),
                bytes.data());
}

void Aes::decryptCbc(std::span<uint8_t> bytes) {
    expectWholeBlocks(bytes.size(), blockSize);
    cbc_decrypt(decryption.data(), cipher.decrypt, blockSize, chain.data(), bytes.size(), bytes.data(),
                bytes.data());
}

Blowfish::Blowfish(std::span<const uint8_t, keySize> key) {
    blowfish_set_key(&context, key.size(), key.data());
}

void Blowfish::encryptBuffer(std::span<uint8_t> bytes) const {
    expectBlowfishBlocks(bytes.size());
    blowfish_encrypt(&context, bytes.size(), bytes.data(), bytes.data());
}

void Blowfish::decryptBuffer(std::span<uint8_t> bytes) const {
    expectBlowfishBlocks(bytes.size());
    blowfish_decrypt(&context, bytes.size(), bytes.data(), bytes.data());
}

} // namespace quor
