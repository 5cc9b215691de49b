/*
 * Checks that log rates survive the trip through a setup file on disk. write() turns the channels
 * of the fixture's setup into bytes and stores them at path, and merge() opens that file and
 * applies it to the channels that the setup has at that moment. In between, tests change the rates
 * in memory, so rates(), in the order Oil, Water, Fuel, shows what the file brought back.
 * refusal() is a merge of which the error message is wanted.
 */
#include "logdata/logger/logger_setup_file.h"

#include <fstream>

#include <gmock/gmock.h>

#include "framework/services/files.h"
#include "logdata/logger/logging_setup.h"
#include "setup/store/setup_item_adaptor.h"
#include "support/damaged_input.h"
#include "support/printed_by.h"
#include "support/temporary_folder.h"
#include "support/thrown_message.h"

using testing::ElementsAre;

namespace {

class LoggerSetupFiles : public testing::Test, protected LoggingSetup {
  protected:
    void write() const {
        const std::vector<char> bytes = LoggerSetupFile::bytesFor(LoggerChannel::listAll(*setup));
        quor::writeFileBytes(path, {bytes.data(), bytes.size()});
    }
    void merge() const { LoggerSetupFile::open(path).apply(LoggerChannel::listAll(*setup)); }
    std::string refusal() const {
        return messageThrownBy([this] { merge(); });
    }

    const TemporaryFolder folder;
    // Has to stay below folder, since members are initialized in the order of their declaration.
    const std::string path = folder.path / "rates.dashlogsetup";
};

} // namespace

TEST_F(LoggerSetupFiles, AreReadByAnotherProgram) {
    logged("Oil").setRate(3);
    logged("Fuel").setRate(9);
    write();
    EXPECT_EQ(printedBy(LOG_SETUP_CLIENT " < " + path), "Fuel=9\nOil=3\n");

    // Water isn't in the file, so merging leaves its 0 alone instead of ending its logging.
    for (const char* name : {"Oil", "Water", "Fuel"}) logged(name).setRate(0);
    merge();
    EXPECT_THAT(rates(), ElementsAre(3, 0, 9));
}

TEST_F(LoggerSetupFiles, LetTheLaterEntryWin) {
    addDerived("Sum", TID_MATHS, {"Oil", "Water"});
    logged("Fuel").setRate(1);
    const Velmora5::Session file;
    SetupItemAdaptor list = Velmora5::appendItem(file.root(), TID_JWXX_LOGGER);
    // Entries act in file order: Oil gets 9, Sum then sets both of its sources to 4, Water becomes
    // 7 and the second Oil entry makes that channel 1. The lower-case name doesn't reach Oil.
    // Fuel's entry has no rate, which turns its 1 into 255, not logged.
    for (const auto& [name, rate] : {std::pair("Oil", 9),
                                     {"Sum", 4},
                                     {"Water", 7},
                                     {"Oil", 1},
                                     {"oil", 2},
                                     {"Fuel", -1},
                                     {"Nobody", 0}}) {
        SetupItemAdaptor entry = list.appendItem(TID_OUTPUT);
        entry.setUtf8(VID_NAME, name);
        if (rate >= 0) entry.insertValueT<uint8_t>(VID_ABS_RATE, uint8_t(rate));
    }
    ASSERT_EQ(file.saveFile(path), 0u);
    merge();
    EXPECT_THAT(rates(), ElementsAre(1, 7, 255));
}

TEST_F(LoggerSetupFiles, FindNumbersThatHadTextsElsewhere) {
    const Velmora5::Session file;
    SetupItemAdaptor list = Velmora5::appendItem(file.root(), TID_JWXX_LOGGER);
    // The first name still leads to Oil. The second finds no channel and is passed over without an
    // error.
    for (const char* name : {"Oil:Value", "Gear:Value"}) {
        SetupItemAdaptor entry = list.appendItem(TID_OUTPUT);
        entry.setUtf8(VID_NAME, name);
        entry.insertValueT<uint8_t>(VID_ABS_RATE, 5);
    }
    ASSERT_EQ(file.saveFile(path), 0u);
    merge();
    EXPECT_THAT(rates(), ElementsAre(5, 255, 255));
}

TEST_F(LoggerSetupFiles, GiveEveryChannelItsRateBack) {
    addDerived("Sum", TID_MATHS, {"Oil", "Water"});
    logged("Oil").setRate(3);
    logged("Water").setRate(9);
    write();
    clearLogRates(*setup);
    merge();
    EXPECT_THAT(rates(), ElementsAre(3, 9, 255));
}

TEST_F(LoggerSetupFiles, AreRefusedWithAReason) {
    EXPECT_NE(refusal(), "");
    write();
    EXPECT_EQ(refusal(), "File does not contain a logger setup.");
    setup->saveCopy(path);
    EXPECT_EQ(refusal(), "File does not contain a logger setup.");

    logged("Oil").setRate(3);
    write();
    const std::string sound = printedBy("cat " + path);
    // A rate other than the saved 3, so that a damaged file that is applied after all shows up as
    // a change.
    logged("Oil").setRate(5);
    for (const std::string& bytes : {std::string("Oil,100Hz"), sound.substr(0, sound.size() / 2)}) {
        // The temporary stream closes at the end of this statement, so the bytes are in the file
        // before merge() opens it.
        std::ofstream(path) << bytes;
        EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_NE(refusal(), ""); }));
    }
    EXPECT_TRUE(survivesDamage(sound, [&](const std::string& bytes) {
        std::ofstream(path) << bytes;
        merge();
    }));
}
