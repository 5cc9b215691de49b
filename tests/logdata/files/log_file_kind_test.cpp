/*
 * Checks how the kind of a log is told, first from the bytes of files written to a temporary
 * folder, then from the items of a store in memory, and last from an enciphered store on disk. The
 * helpers build the smallest file or store that shows one rule, and each test compares the kind
 * that comes back.
 */
#include "logdata/files/log_file_kind.h"

#include <fstream>

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"
#include "support/temporary_folder.h"

namespace qtr {

namespace {

// The stream is a temporary that closes at the end of its statement, so the content is on disk
// before detection starts.
LogFileKind kindOf(const std::string& content, const std::string& name = "log") {
    const TemporaryFolder folder;
    const std::string path = folder.path / name;
    std::ofstream(path) << content;
    return detectLogFileKind(path);
}

std::string repeated(const std::string& text, int count) {
    std::string whole;
    while (count-- > 0) whole += text;
    return whole;
}

/// Returns the info of a store with items of these types at its root.
LogFileKindInfo infoOf(const std::vector<uint16_t>& types, bool hasData = true,
                       const std::string& vendor = {}) {
    const Velmora5::Session session;
    for (const uint16_t type : types) {
        const Velmora5::ItemHandle item = Velmora5::appendItem(session.root(), type);
        // The data item is what turns a store file into a store log.
        if (hasData) Velmora5::appendItem(item, TID_DATA);
        if (!vendor.empty()) Velmora5::setUtf8(item, VID_VENDOR, vendor);
    }
    return LogFileKindInfo(session);
}

} // namespace

TEST(LogFileKinds, AreToldByTheContent) {
    // The padding brings a four-letter signature to 64 bytes, the least that detection accepts:
    // one byte less throws below. The compound signature begins at offset 36.
    const std::string rest(60, ' '), compound = std::string(36, '\0') + "QUOR COMPOUND FILE" + rest;
    const std::string row = "1.5,2\r\n", line = "no\tcomma\n";
    // Content decides first, so a signature beats the name log.csv, and the extension tells
    // compound logs apart. Text needs more than 128 complete lines, most of them with commas: 65
    // of 129 pass, while 65 of 130 do not. A form feed or a non-ASCII letter rules text out.
    const struct {
        std::string content, name;
        LogFileKind kind;
    } cases[] = {
        {"EL-L" + rest, "log", LogFileKind::ITLog},
        {"L-LE" + rest, "log.csv", LogFileKind::ITLog},
        {compound, "a.KLXVLOG", LogFileKind::CompoundLogKlx},
        {compound, "a.zrnpclog", LogFileKind::CompoundLogZrn},
        {compound, "a", LogFileKind::CompoundLog},
        {repeated(row, 128) + "1,2", "a.csv", LogFileKind::Unknown},
        {repeated(row, 65) + repeated(line, 64), "a", LogFileKind::Csv},
        {repeated(row, 65) + repeated(line, 65), "a", LogFileKind::Unknown},
        {repeated(row, 200) + "\f", "a", LogFileKind::Unknown},
        {repeated(row, 200) + "é", "a", LogFileKind::Unknown},
        {"VELMORA" + rest, "a", LogFileKind::Unknown},
    };
    for (const auto& file : cases)
        EXPECT_EQ(kindOf(file.content, file.name), file.kind)
            << file.name << ": " << file.content.substr(0, 60);
    EXPECT_THROW(kindOf("EL-L" + rest.substr(1)), quor::Exception);
    EXPECT_THROW(detectLogFileKind("/nowhere/log"), quor::Exception);
}

TEST(LogFileKinds, TellLogsInStores) {
    EXPECT_EQ(infoOf({}).kind, LogFileKind::Unknown);
    // Types 9 and 30 are passed over, and 33 wins over the 7 that follows it.
    EXPECT_EQ(infoOf({9, 30, 7}).loggerType, 7);
    EXPECT_EQ(infoOf({30, 33, 7}).loggerType, 33);
    EXPECT_EQ(infoOf({30, 33, 7}).kind, LogFileKind::Unknown);
    EXPECT_EQ(infoOf({25}, true, "quor").kind, LogFileKind::StoreLog);
    // The vendor is matched in either case, here and two lines below.
    EXPECT_EQ(infoOf({25}, true, "KLX").kind, LogFileKind::StoreLogKlx);
    EXPECT_EQ(infoOf({25}, false).kind, LogFileKind::StoreFile);
    EXPECT_EQ(infoOf({25}, false, "klx").kind, LogFileKind::StoreFileKlx);

    const Velmora5::Session session;
    Velmora5::appendItem(session.root(), 25);
    const Velmora5::ItemHandle program = Velmora5::appendItem(session.root(), TID_APP_ACCESS);
    Velmora5::setUtf8(program, VID_UUID_STR, "6f0c2b7e4d9a4e61b35d81c7f2a90e34");
    EXPECT_EQ(LogFileKindInfo(session).kind, LogFileKind::StoreFileKlx);
    // Just the last digit differs, so the whole identifier must match for the special kind.
    Velmora5::setUtf8(program, VID_UUID_STR, "6f0c2b7e4d9a4e61b35d81c7f2a90e35");
    EXPECT_EQ(LogFileKindInfo(session).kind, LogFileKind::StoreFile);
}

TEST(LogFileKinds, TellEncipheredLogs) {
    const TemporaryFolder folder;
    const std::string path = folder.path / "log", password = "FB81161FCF7E196B6620080054A4E54E27B9A9E2";
    const Velmora5::Session session;
    Velmora5::appendItem(Velmora5::appendItem(session.root(), 25), TID_DATA);
    const VM5_FileOption options[] = {{VM5_OPTION_PASSWORD, uint32_t(password.size()), password.data()},
                                      {VM5_OPTION_ENCIPHER, 1, nullptr}};
    const VM5_FileOptions all{2, options};
    ASSERT_EQ(session.save({.flags = VM5_FILE_NAME, .source = path.c_str(), .options = &all}), 0u);
    // Detection gets the path alone, without the password, and still has to tell the kind.
    EXPECT_EQ(detectLogFileKind(path), LogFileKind::StoreLog);
}

} // namespace qtr
