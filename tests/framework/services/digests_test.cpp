/*
 * Compares digests, checksums and ciphers with published values or with each other. hexDigest()
 * feeds every digest in two pieces, and the file hashes are checked against digests of the same
 * content in memory. The cipher tests encrypt in place, compare, and decrypt again to get back the
 * plain bytes. Wrong key or buffer lengths must throw.
 */
#include "framework/services/digests.h"

#include <fstream>

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/base/hex.h"
#include "framework/base/paths.h"
#include "framework/services/ciphers.h"
#include "framework/services/file_hash.h"
#include "support/temporary_folder.h"

using namespace quor;

namespace {

/// Computes a digest from two pieces.
template <class Digest>
std::string hexDigest(std::string_view bytes) {
    Digest digest;
    // The cut after a third falls inside a block, so the digest has to keep an incomplete block
    // between calls: "abc" arrives as "a" and "bc".
    digest.update(bytes.substr(0, bytes.size() / 3));
    digest.update(bytes.substr(bytes.size() / 3));
    return toHex(digest.finish());
}

// Needs an even number of valid digits, because pairs are read without a check and the result of
// hexPairToByte() is dereferenced directly.
std::vector<uint8_t> fromHex(std::string_view digits) {
    std::vector<uint8_t> bytes;
    for (size_t position = 0; position < digits.size(); position += 2)
        bytes.push_back(*hexPairToByte(digits[position], digits[position + 1]));
    return bytes;
}

} // namespace

// The values are those of RFC 1321, FIPS 180 and RFC 5831.
TEST(Digests, AgreeWithTheirStandards) {
    EXPECT_EQ(hexDigest<Md5>("message digest"), "f96b697d7cb7938d525a2f31aaf161d0");
    EXPECT_EQ(hexDigest<Sha1>("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(hexDigest<Sha256>("abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq"),
              "248d6a61d20638b8e5c026930c3e6039a33ce45964ff2167f6ecedd419db06c1");
    EXPECT_EQ(hexDigest<Gost94>("This is message, length=32 bytes"),
              "b1c466d37519b82e8319819ff32595e047a28cb6f83eff1c6916a815a637fffa");
}

TEST(Digests, GostTextHasNumbersWithoutLeadingZeros) {
    EXPECT_EQ(gost94Text({}), "0 0 0 0 0 0 0 0");
    // Every four bytes form one number with the lowest byte first: ab 0c 00 00 is 0xCAB, and the
    // fifth byte begins the second number, 1.
    EXPECT_EQ(gost94Text({0xab, 0x0c, 0, 0, 1}), "CAB 1 0 0 0 0 0 0");
}

TEST(Digests, CrcGoesOnFromEarlierBytes) {
    EXPECT_EQ(crc16("123456789"), 0x29b1);
    // The second argument is the checksum so far, so a text can be handled in parts. Without it
    // the start is 0xffff, which is also the result for an empty text.
    EXPECT_EQ(crc16("56789", crc16("1234")), 0x29b1);
    EXPECT_EQ(crc16("123456789", 0), 0x31c3);
    EXPECT_EQ(crc16(""), 0xffff);
}

TEST(Digests, FilesAreReadInPieces) {
    const TemporaryFolder folder;
    // One byte more than 262,144, so that reading in pieces of a power of two up to that size ends
    // with a piece of a single byte.
    const std::string content((1 << 18) + 1, 'x');
    // The unnamed stream closes at the end of the statement, so the file is complete before it is
    // hashed. The next line creates an empty file in the same way.
    std::ofstream(folder.path / "file", std::ios::binary) << content;
    std::ofstream(folder.path / "empty", std::ios::binary);
    const String file = fromSystemPath(folder.path / "file");
    EXPECT_EQ(FileHash::md5(file), Md5::of(content));
    EXPECT_EQ(FileHash::sha1(file), Sha1::of(content));
    EXPECT_EQ(FileHash::sha256(file), Sha256::of(content));
    EXPECT_EQ(FileHash::sha1(fromSystemPath(folder.path / "empty")), Sha1::of(""));
    EXPECT_THROW(FileHash::md5(fromSystemPath(folder.path / "missing")), Exception);
}

// The examples of NIST SP 800-38A for chained blocks.
TEST(Ciphers, AesChainsBlocksAcrossCalls) {
    const struct {
        const char* key;
        const char* enciphered;
    } cases[] = {
        {"2b7e151628aed2a6abf7158809cf4f3c",
         "7649abac8119b246cee98e9b12e9197d5086cb9b507219ee95db113a917678b2"},
        {"603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4",
         "f58c4c04d6e5f1ba779eabfb5f7bfbd69cfc4e967edb808d679f777bc6702c7d"},
    };
    const auto plain = fromHex("6bc1bee22e409f96e93d7e117393172aae2d8a571e03ac9c9eb76fac45af8e51");
    const Aes::Block start{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15};
    for (const auto& each : cases) {
        auto bytes = plain;
        Aes encryption(fromHex(each.key), start);
        encryption.encryptCbc(std::span(bytes).first(16));
        // The second block has to be chained to the last enciphered block of the previous call,
        // not to the start block again.
        encryption.encryptCbc(std::span(bytes).subspan(16));
        EXPECT_EQ(toHex(bytes), each.enciphered);
        // Decryption needs a fresh object, since the first one has moved on from the start block.
        Aes(fromHex(each.key), start).decryptCbc(bytes);
        EXPECT_EQ(bytes, plain);
    }
    EXPECT_THROW(Aes(fromHex("2b7e1516"), start), std::length_error);
    std::vector<uint8_t> partOfABlock(15);
    // Chained encryption takes whole blocks of 16 bytes and adds no padding, so 15 bytes are
    // refused.
    EXPECT_THROW(Aes(fromHex(cases[0].key), start).encryptCbc(partOfABlock), std::length_error);
}

TEST(Ciphers, BlowfishTakesEachBlockByItself) {
    std::array<uint8_t, Blowfish::keySize> key{};
    key[37] = 1;
    const Blowfish cipher(key);
    const std::vector<uint8_t> plain(16, 7);
    auto bytes = plain;
    cipher.encryptBuffer(bytes);
    EXPECT_NE(bytes, plain);
    // The two plain blocks of 8 bytes are equal and nothing links them, so their enciphered forms
    // are equal too.
    EXPECT_TRUE(std::equal(bytes.begin(), bytes.begin() + 8, bytes.begin() + 8));
    cipher.decryptBuffer(bytes);
    EXPECT_EQ(bytes, plain);
    // The length must be a multiple of 8 and not zero: both 9 bytes and an empty buffer throw.
    EXPECT_THROW(cipher.encryptBuffer(std::span(bytes).first(9)), std::length_error);
    EXPECT_THROW(cipher.decryptBuffer({}), std::length_error);
}
