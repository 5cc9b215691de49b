#include "ecu/model/access_control_list.h"

#include <cstdlib>
#include <fstream>

#include <gtest/gtest.h>

#include "ecu/archive/qin_archive.h"
#include "framework/models/settings.h"
#include "framework/serial/archive/archive_errors.h"
#include "support/damaged_input.h"
#include "support/temporary_folder.h"

using namespace quorcom;
using namespace std::string_literals;

namespace {

std::string stored(AccessControlList list) {
    QinArchive archive(QinVersion::Newest);
    serializeAccessControlList(archive, list);
    return std::string(archive.contents());
}

AccessControlList loaded(const std::string& bytes) {
    QinArchive archive(bytes);
    AccessControlList list;
    serializeAccessControlList(archive, list);
    return list;
}

/// Loads a list from a text that isn't enciphered. This works because its size isn't a multiple of the
/// cipher's block size.
AccessControlList loadedPlain(std::string text) {
    if (text.size() % 16 == 0) text += ' ';
    return loaded("\1\0\0\0\0\0\0\0"s + char(text.size()) + "\0\0\0"s + text);
}

} // namespace

TEST(AccessLists, AreEncipheredAsOpensslDoesIt) {
    const AccessControlList list{{UINT64_MAX, -2000000042, true, "Ä\"1"}};
    const std::string bytes = stored(list);
    EXPECT_EQ(loaded(bytes), list);
    EXPECT_NE(stored(list), bytes);

    const TemporaryFolder folder;
    std::ofstream(folder.path / "record", std::ios::binary) << bytes.substr(44);
    const std::string command =
        "openssl enc -d -aes-128-cbc -nopad -K e4a1073bc95d28f6814b6ad02f7c93e5 -iv " + bytes.substr(8, 32) +
        " -in '" + (folder.path / "record").string() +
        R"(' | grep -aq '^{"ts":"18446744073709551615","cid":')";
    EXPECT_EQ(std::system(command.c_str()), 0);

    quor::appSettings().setValue(accessListKeySetting, quor::String(std::string(32, '1')));
    EXPECT_THROW(loaded(bytes), quor::ArchiveException);
    quor::appSettings().removeValue(accessListKeySetting);
    EXPECT_TRUE(survivesDamage(bytes, loaded));
}

TEST(AccessLists, NeedAllMembers) {
    EXPECT_EQ(loadedPlain(R"({"lk":"A","more":1,"staff":false,"cid":7.9,"ts":"0x10"})"),
              (AccessControlList{{16, 7, false, "A"}}));
    for (const char* text :
         {R"({"ts":1,"cid":7,"staff":true,"lk":""})", R"({"ts":"x","cid":7,"staff":true,"lk":""})",
          R"({"ts":"1","cid":7,"lk":""})", "[]"})
        EXPECT_THROW(loadedPlain(text), quor::ArchiveException) << text;
    EXPECT_THROW(loaded("\1\0\x10\0"s), quor::ArchiveException);
}
