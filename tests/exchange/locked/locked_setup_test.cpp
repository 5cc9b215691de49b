/*
 * Checks that a source setup kept in an item, packed and encrypted, comes out with its password,
 * that a wrong password gives an empty result, and that damaged data throws. A fixed sample from
 * other tools pins the stored format, and one test builds the same format by hand: LZMA, filling
 * up to whole blocks, then AES in CBC mode. The tests share one item, which the fixture creates in
 * an undo scope that stays open until the test ends.
 */
#include "exchange/locked/locked_setup.h"

#include <gtest/gtest.h>

#include "framework/base/hex.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/services/ciphers.h"
#include "framework/services/compression.h"
#include "framework/services/digests.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_undo_scope.h"

namespace {

class EmbeddedSources : public testing::Test, protected OpenSetup {
  protected:
    /// The sample was made with Python's lzma and hashlib, and `openssl enc -aes-256-cbc -nopad`.
    void embedSample() {
        // The 160 digits are 80 bytes, or five AES blocks. The size stored below is 76, so the
        // last 4 bytes only fill the block.
        constexpr std::string_view digits =
            "2a262bfc5b9b2f1935f47d24bda0c0cede79a832073a5186eded09ef4736ee3b72f5c061a73f0ad1de6d8a29f36ca4f0"
            "94473b8ed2172a7c95455efe56eb1b45fc51fa155194f8ccff0d91947756fcbe";
        // The bytes are appended, so data has to be empty before a second call.
        for (size_t at = 0; at < digits.size(); at += 2)
            data += char(*quor::hexPairToByte(digits[at], digits[at + 1]));
        source->insertData(data);
        source->setRawString(VID_UUID_STR, "000102030405060708090a0b0c0d0e0f");
        source->insertValueT<uint64_t>(VID_SIZE_64, 76);
        source->setUtf8(VID_VARSTR, "8f67750d27d94941c233211b339cd2931c6a31c8");
        source->setUtf8(VID_SHA_DIGEST, "28EE8F43BB0F67B7CD5862033C2E1B14F4A2EF38");
    }

    // Declared before the item, as members are initialised in this order and the item is to be
    // appended within the scope.
    const SetupUndoScope scope{*setup, "Embed"};
    const quor::RCPtr<SetupItem> source = info->appendItem(TID_EXPORT_TEMPLATE);
    std::string data;
};

} // namespace

TEST_F(EmbeddedSources, ThatOtherToolsMadeComeOutWithTheirPassword) {
    EXPECT_THROW(extractSourceSetup(*source, "Öl 7"), quor::Exception) << "there is no source yet";
    embedSample();
    EXPECT_EQ(extractSourceSetup(*source, "Öl 7"), "The setup of car 7\n");
    EXPECT_FALSE(extractSourceSetup(*source, "Ol 7"));
    EXPECT_FALSE(extractSourceSetup(*source, ""));
}

TEST_F(EmbeddedSources, TellDamageFromAWrongPassword) {
    // Each case spoils one thing and keeps the right password. Byte 40 lies in the third block, 79
    // bytes are no longer whole blocks, and a size of 2^60 goes far beyond the data.
    const std::function<void()> damages[] = {
        [&] { source->insertData(data.replace(40, 1, "?")); },
        [&] { source->insertData(data.substr(1)); },
        [&] { source->insertValueT<uint64_t>(VID_SIZE_64, uint64_t(1) << 60); },
        [&] { source->setRawString(VID_UUID_STR, "07"); },
        [&] { source->setUtf8(VID_SHA_DIGEST, "00"); },
    };
    for (const auto& damage : damages) {
        data.clear();
        embedSample();
        damage();
        // The difference of the pointers is the index of the case, which names it when the check
        // fails.
        EXPECT_THROW(extractSourceSetup(*source, "Öl 7"), quor::Exception) << &damage - damages;
    }
}

TEST_F(EmbeddedSources, HoldNoMoreThanADisplay) {
    const std::string large((64 << 20) + 1, '\0');
    EXPECT_THROW(embedSourceSetup(*source, large, ""), quor::Exception);

    // Embedding refuses the source, so the item is filled by hand to show that extracting has a
    // limit too. Zeros pack into very few bytes, so the stored length doesn't reveal how large the
    // result gets.
    quor::ConstMemRefStream plain(large.data(), int64_t(large.size()));
    quor::StdStringStream packed;
    quor::lzmaCompress(plain, packed, 0);
    std::string bytes = packed.take();
    // Digest and size belong to the packed bytes alone and have to be taken before these are
    // filled up.
    source->setUtf8(VID_VARSTR, quor::toHex(quor::Sha1::of(bytes)));
    source->insertValueT<uint64_t>(VID_SIZE_64, bytes.size());
    source->setRawString(VID_UUID_STR, "000102030405060708090a0b0c0d0e0f");
    // Rounds up to a multiple of 16, as CBC takes whole blocks: 76 becomes 80, and 80 stays 80.
    bytes.resize((bytes.size() + 15) / 16 * 16);
    const quor::Aes::Block identifier = *quor::fromHex16("000102030405060708090a0b0c0d0e0f");
    // The key is the SHA-256 of the identifier's text in hex digits, while its 16 bytes start the
    // chain. The bytes are encrypted in place.
    quor::Aes(quor::Sha256::of(quor::toHex16(identifier)), identifier)
        .encryptCbc({reinterpret_cast<uint8_t*>(bytes.data()), bytes.size()});
    source->insertData(bytes);
    EXPECT_THROW(extractSourceSetup(*source, ""), quor::Exception);
}

TEST_F(EmbeddedSources, ComeBackWholeAndNeverLookAlike) {
    std::string file;
    // The product wraps at 32 bits, which is well defined for unsigned numbers. The top byte is
    // used because the low bits of such a generator repeat after a few steps.
    for (uint32_t noise = 1; file.size() < 300000; noise = noise * 1664525 + 1013904223)
        file += char(noise >> 24);
    embedSourceSetup(*source, file, "");
    const auto first = source->getBytes(VID_DATA);
    // File and password are the same as before, so only something chosen anew in each call can
    // make the stored bytes differ.
    embedSourceSetup(*source, file, "");
    EXPECT_FALSE(source->getBytes(VID_DATA) == first);
    EXPECT_TRUE(extractSourceSetup(*source, "") == file);
}
