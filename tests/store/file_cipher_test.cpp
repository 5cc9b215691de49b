/*
 * Pins down the bytes of the file cipher, and checks how enciphered files are opened, saved again
 * and refused. Options carries the name, password and wish to encipher into the store's C
 * interface. Most tests save a session, open the result in another, and compare both as plain
 * files.
 */
#include "store/file_cipher.h"

#include <gtest/gtest.h>

#include "store/files.h"
#include "support/temporary_folder.h"

namespace {

using namespace std::string_literals;
using Velmora5::FileCipher;

constexpr uint16_t VID_NAME = 1002, VID_NOTES = 4000;

/// Options for a file: a name, a password, and whether to encipher.
struct Options {
    // The entries point into the strings given, which must outlive the options. For the last entry
    // the size field carries the flag.
    Options(const std::string& name, const std::string& password, bool enciphers)
        : entries{{VM5_OPTION_NAME, uint32_t(name.size()), name.data()},
                  {VM5_OPTION_PASSWORD, uint32_t(password.size()), password.data()},
                  {VM5_OPTION_ENCIPHER, enciphers, nullptr}} {}
    operator const VM5_FileOptions*() const { return &list; }

    VM5_FileOption entries[3];
    // Points to the entries of this very object, so a copy would refer to the original.
    VM5_FileOptions list{3, entries};
};

// The strings stand before the options that point to them, as they are initialized in this order.
const std::string password = "Boxengasse 7", noPassword, wrongPassword = "Boxengasse 8", setupName = "Team A";
const Options enciphered(setupName, password, true), deciphered(setupName, password, false),
    wrong(setupName, wrongPassword, true), withoutPassword(setupName, noPassword, false);

std::string enciphers(const FileCipher& cipher, uint64_t offset, std::string bytes) {
    cipher.apply(offset, bytes.data(), bytes.size());
    return bytes;
}

} // namespace

// Never change the expected bytes: existing enciphered files couldn't be read any more.
TEST(FileCipher, NeverChanges) {
    const FileCipher cipher("password", "salt");
    // Zeros bring out the bytes that the cipher mixes in.
    const std::string zeros(12, '\0');
    EXPECT_EQ(enciphers(cipher, 0, zeros), "\xDF\xF0\x37\x62\x33\x31\x58\x0A\x37\x1B\x99\x31"s);
    // An offset of 2^32 gives the same bytes as 0. Within that range the bytes depend on the
    // position alone, so a part can be enciphered by itself, and doing it twice restores the text.
    EXPECT_EQ(enciphers(cipher, 0x1'0000'0000, zeros), enciphers(cipher, 0, zeros));
    EXPECT_EQ(enciphers(cipher, 5, zeros.substr(5)), enciphers(cipher, 0, zeros).substr(5));
    EXPECT_EQ(enciphers(cipher, 3, enciphers(cipher, 3, "some text")), "some text");

    const std::string file =
        "VELMORA v1.00 encx\x1A\0\0\0\0\x04\0Name\x10\0"
        "0123456789abcdef"
        "\x40\xBC\x0D\x16\x37\x95\x4E\xBF\x5A\x59\x8D\x7D\xF3\x4E\x18\x82\x47\x21\xD1\x25\x6F\x9E\x8E\x6C\xB4"s;
    const std::string word = "password";
    TestSession session;
    ASSERT_EQ(open(session, inMemory(file, 0, Options("", word, true))), 0u);
    EXPECT_EQ(saved(session, nullptr, 0, Options("", word, false)),
              "VELMORA v1.00 file\x1A\x09\0\0\0\xEA\x03\x04"
              "ab\0\3\0\0"s);
    // Without options the session repeats the file exactly, so it has kept what it needs from
    // opening it. The plain copy saved before has not changed that.
    EXPECT_EQ(saved(session), file);
}

TEST(EncipheredFiles, OpenWithTheirPasswordAlone) {
    TestSession session;
    VM5_setUtf8(session.root(), VID_NOTES, "Nobody else reads this");
    const std::string plain = saved(session);
    const std::string file = saved(session, nullptr, 0, enciphered);
    EXPECT_TRUE(file.starts_with("VELMORA v1.00 encx\x1A\0\0\0\0\x06\0Team A\x10\0"s));
    EXPECT_EQ(file.find("Nobody"), std::string::npos);
    EXPECT_EQ(VM5_fileType(session), VM5_FILE_TYPE_STORE);

    TestSession read;
    EXPECT_EQ(open(read, inMemory(file)), VM5_ERROR_INVALID_PARAMETER);
    EXPECT_EQ(open(read, inMemory(file, 0, wrong)), VM5_ERROR_WRONG_PASSWORD);
    // Byte 26 lies in the name, which is readable in the header. Damage there is noticed as well,
    // just as in the middle and in the last byte.
    for (const size_t damaged : {size_t(26), file.size() / 2, file.size() - 1}) {
        std::string changed = file;
        changed[damaged] ^= 1;
        EXPECT_EQ(open(read, inMemory(changed, 0, enciphered)), VM5_ERROR_WRONG_PASSWORD) << damaged;
    }
    // Cuts the file at every length, from nothing to one byte short. None of these may open.
    for (size_t length = 0; length < file.size(); ++length) {
        const uint32_t error = open(read, inMemory(file.substr(0, length), 0, enciphered));
        ASSERT_TRUE(error == VM5_ERROR_FILE_ACCESS || error == VM5_ERROR_WRONG_PASSWORD) << length;
    }
    // The same session must still open the sound file after all those failures.
    ASSERT_EQ(open(read, inMemory(file, 0, enciphered)), 0u);
    EXPECT_EQ(VM5_fileType(read), VM5_FILE_TYPE_ENCIPHERED);
    EXPECT_EQ(saved(read, nullptr, 0, deciphered), plain);
}

TEST(EncipheredFiles, StayEncipheredUntilToldOtherwise) {
    const TemporaryFolder folder;
    const std::string path = folder.path / "setup";
    TestSession made;
    VM5_setUtf8(made.root(), VID_NOTES, "Nobody else reads this");
    ASSERT_EQ(save(made, named(path, 0, enciphered)), 0u);

    TestSession session;
    ASSERT_EQ(open(session, named(path, VM5_FILE_KEEP_OPEN, enciphered)), 0u);
    // The name comes before the notes in the file and so shifts them. As the cipher depends on the
    // position, the notes must be deciphered at the old place and enciphered at the new one.
    VM5_setUtf8(session.root(), VID_NAME, "moves the notes");
    // Saved without options, the file must stay enciphered, so opening it without a password
    // fails.
    ASSERT_EQ(save(session, named(path)), 0u);
    TestSession read;
    EXPECT_EQ(open(read, named(path)), VM5_ERROR_INVALID_PARAMETER);
    ASSERT_EQ(open(read, named(path, 0, enciphered)), 0u);
    const std::string plain = saved(session, nullptr, 0, deciphered);
    EXPECT_EQ(saved(read, nullptr, 0, deciphered), plain);

    // Saves the open file with another password, and then as a plain file. Its long values are never loaded.
    ASSERT_EQ(save(session, named(path, 0, wrong)), 0u);
    EXPECT_EQ(open(read, named(path, 0, enciphered)), VM5_ERROR_WRONG_PASSWORD);
    EXPECT_EQ(open(read, named(path, 0, wrong)), 0u);
    // The session must go on reading its long values from the file under the new password.
    EXPECT_EQ(saved(session, nullptr, 0, deciphered), plain);
    ASSERT_EQ(save(session, named(path, 0, deciphered)), 0u);
    EXPECT_EQ(contentOf(path), plain);
    EXPECT_EQ(VM5_fileType(session), VM5_FILE_TYPE_STORE);
    EXPECT_EQ(saved(session), plain);
}

TEST(EncipheredFiles, AreRefusedWhereNobodyCouldOpenThem) {
    TestSession session;
    EXPECT_EQ(save(session, inMemory(std::string(200, 0), 0, withoutPassword)), VM5_ERROR_INVALID_PARAMETER);
    EXPECT_EQ(save(session, inMemory(std::string(200, 0), VM5_FILE_BODY_ONLY, enciphered)),
              VM5_ERROR_INVALID_PARAMETER);
    // A body alone can be saved if it is plain, so the refusal before is due to the enciphering.
    EXPECT_EQ(save(session, inMemory(std::string(200, 0), VM5_FILE_BODY_ONLY, deciphered)), 0u);
}
