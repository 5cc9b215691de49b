/*
 * Checks stored logs as a log source, from sample types, byte order and sample times to saving,
 * access rights, logger setups and use by several threads. A test records channels into a log in
 * memory, and open() saves it to a temporary folder and opens it there with a new source. What is
 * changed in memory afterwards needs a new file name to be seen. The last test is about the
 * limited memory for copies of samples.
 */
#include "logdata/files/log_data_source_stf.h"

#include <thread>

#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "framework/services/files.h"
#include "framework/services/work_progress.h"
#include "logdata/files/sample_memory.h"
#include "logdata/logger/logger_setup_stu.h"
#include "logdata/memory_log.h"
#include "logdata/stf/stored_log.h"
#include "support/temporary_folder.h"
#include "support/thrown_message.h"

using namespace qtr;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class StoredLogSources : public testing::Test {
  protected:
    ~StoredLogSources() override { source->close(); }

    quor::String path(const char* name) const { return (folder.path / name).string(); }
    void open(const char* name = "log.stf") {
        // A file that exists is opened as it is. So a test can reopen what the source has saved,
        // but changes to stored don't reach a name used before.
        if (!quor::pathExists(path(name))) ASSERT_EQ(stored.session.saveFile(path(name)), 0u);
        if (source->isOpen()) source->close();
        host.file = path(name);
        source = new LogDataSourceStf(&host);
        source->open(path(name));
    }
    quor::RCPtr<LogChannel> channel(const quor::String& name) const { return source->findChannel(name); }
    const TemporaryFolder folder;
    // The log lasts 10'000 ms. The periods given to record() below are in microseconds, so 100'000
    // is 100 ms.
    StoredLog stored{EQUIP_XQ1, 10'000};
    CountingHost host;
    quor::RCPtr<LogDataSourceStf> source = new LogDataSourceStf(&host);
};

} // namespace

TEST_F(StoredLogSources, DeliverSamplesOfEveryType) {
    stored.record<uint8_t>("byte", 100'000, {1, 255});
    stored.record<int16_t>("short", 100'000, {-1, 300});
    // 0x89ABCDEF has its top bit set and would turn negative if it were read as signed.
    stored.record<uint32_t>("long", 100'000, {7, 0x89ABCDEF});
    stored.record<float>("float", 100'000, {0.5f, -2});
    stored.record<double>("double", 100'000, {1e300, -0.25});
    for (const bool isMapped : {true, false}) {
        open();
        // The samples must be the same whether the file stays mapped or not.
        source->setKeepFileMapped(isMapped);
        EXPECT_EQ(source->isStreamed(), isMapped);
        EXPECT_THAT(valuesOf(channel("byte")), ElementsAre(1, 255));
        EXPECT_THAT(valuesOf(channel("short")), ElementsAre(-1, 300));
        EXPECT_THAT(valuesOf(channel("long")), ElementsAre(7, 0x89ABCDEF));
        EXPECT_THAT(valuesOf(channel("float")), ElementsAre(0.5, -2));
        EXPECT_THAT(valuesOf(channel("double")), ElementsAre(1e300, -0.25));
    }
}

TEST_F(StoredLogSources, TurnBigEndianSamplesRound) {
    const auto record = [this](const char* name, uint8_t typeCode, const std::vector<uint8_t>& bytes) {
        // Stores plain bytes and then sets the type code that says how they are to be read.
        stored.record(name, 100'000, bytes).insertValueT<uint8_t>(VID_DATA_TYPE, typeCode);
    };
    record("usual", 255, {1, 2, 3, 4});
    record("three bytes", 23, {1, 2, 3, 4, 5, 6});
    record("signed", 4, {0xFF, 0xFF, 0xFF, 0xFE});
    // 0x4009 followed by zeros is 1.5625 * 2 = 3.125.
    record("double", 33, {0x40, 0x09, 0, 0, 0, 0, 0, 0});
    open();
    EXPECT_THAT(valuesOf(channel("usual")), ElementsAre(0x0102, 0x0304));
    EXPECT_THAT(valuesOf(channel("three bytes")), ElementsAre(0x010203, 0x040506));
    EXPECT_THAT(valuesOf(channel("signed")), ElementsAre(-2));
    EXPECT_THAT(valuesOf(channel("double")), ElementsAre(3.125));
}

TEST_F(StoredLogSources, FindSamplesByTheirTimes) {
    stored.stamp({stored.record<uint8_t>("event", StoredLog::variable, {1, 2, 3})}, {10, 20, 30});
    stored.record<uint8_t>("late", 10'000, countTo<uint8_t>(100));
    // Item 1 is "late", the second channel recorded. Its first sample moves to 2000 ms.
    stored.log.getItem(TID_DATA, 1).insertValueT<int64_t>(VID_RATE_OFFSET_64, 2000);
    stored.record<uint8_t>("once", StoredLog::constant, {9});
    open();
    const quor::RCPtr<LogChannel> event = channel("event"), late = channel("late"), once = channel("once");
    // A time before the first stamp finds sample 0 here and one after the last finds the last,
    // while "late" has no sample before its start.
    for (const auto& [time, index] : {std::pair(5, 0), {20, 1}, {25, 1}, {99, 2}})
        EXPECT_EQ(event->findSample(time * millisecond), index) << time;
    EXPECT_EQ(event->sampleTime(7), 30 * millisecond);
    EXPECT_EQ(late->findSample(1500 * millisecond), std::nullopt);
    // (2025 - 2000) / 10 = 2.5, so sample 2 is the last one begun.
    EXPECT_EQ(late->findSample(2025 * millisecond), 2u);
    EXPECT_EQ(late->sampleTime(2), 2020 * millisecond);
    EXPECT_EQ(once->findSample(7 * second), 0u);
    // The samples stop at 2990 ms, but the channel lasts as long as the log.
    EXPECT_EQ(late->endTime(), 10 * second);

    MathChannelReader reader(late, MathChannelReader::Leading::Omitted);
    // The recorded values count from 0, so the value is also the sample's index.
    EXPECT_EQ(reader.valueAtTime(2025 * millisecond).toInt64(), 2);
}

TEST_F(StoredLogSources, ReadNoMoreThanThereIs) {
    stored.record<uint8_t>("byte", 100'000, {1, 2, 3});
    open();
    SampleBlock block{.layout = channel("byte")->info()->rawSampleLayout()};
    block.resize(10, true);
    // Of three samples two are left from index 1 on. Only the first two times of the block are
    // compared, since the rest aren't filled.
    EXPECT_EQ(source->readSamples(0, block, 1), 2u);
    EXPECT_THAT(std::vector(block.times.begin(), block.times.begin() + 2),
                ElementsAre(100 * millisecond, 200 * millisecond));
    EXPECT_EQ(source->readSamples(0, block, 3), 0u);
    EXPECT_EQ(source->readSamples(1, block, 0), 0u);
    // The channel stores one byte a sample. A layout of two must be refused before bytes are taken
    // for the wrong samples.
    block.layout.declaredType = block.layout.decodeType = quor::TaggedNumber::UInt16;
    EXPECT_THAT(messageThrownBy([&] { source->readSamples(0, block, 0); }), HasSubstr("raw size mismatch"));
    source->close();
    // Once closed, the source returns nothing and doesn't throw.
    EXPECT_EQ(source->readSamples(0, block, 0), 0u);
    EXPECT_EQ(source->findSample(0, 0), std::nullopt);
}

TEST_F(StoredLogSources, SaveLapsAndNotes) {
    stored.record<uint16_t>("Speed", 10'000, countTo<uint16_t>(1000));
    open();
    source->selectLapBeacon(60);
    // Two markers of the selected beacon cut the log into three laps: 0 to 2 s, 2 to 7 s, and the
    // rest.
    source->setMarkers(
        {{.kind = 255, .time = 2 * second, .beacon = 60}, {.kind = 255, .time = 7 * second, .beacon = 60}});
    source->setNotesText("Rain");
    source->setLoggerSerial("4711");
    // This text isn't XML, yet the serial set before must still be in the notes that are saved.
    source->setNotesXml("no notes");
    // An empty name saves to the log's own file. The text changes before each of the three saves,
    // so every file shows which of them wrote it.
    source->save("");
    source->setNotesText("Sun");
    source->save(path("again.stf"));
    source->setNotesText("Snow");
    source->saveNotes(path("notes.stf"));

    open();
    EXPECT_EQ(source->notesText(), "Rain");
    EXPECT_EQ(source->getSummary().lapBeacon, 60);
    EXPECT_EQ(source->markerInfo()->size(), 2u);
    EXPECT_EQ(source->ownLapInfo()->laps.size(), 3u);
    EXPECT_THAT(source->notesXml().toUtf8(), HasSubstr("4711"));
    EXPECT_EQ(valuesOf(channel("Speed")).size(), 1000u);
    open("again.stf");
    EXPECT_EQ(source->notesText(), "Sun");
    open("notes.stf");
    EXPECT_EQ(source->notesText(), "Snow");
}

TEST_F(StoredLogSources, TellWhyTheyCantBeSaved) {
    stored.record<uint16_t>("Speed", 10'000, {1});
    // The source has not been opened yet, so it has no file name of its own to save to.
    EXPECT_EQ(messageThrownBy([&] { source->save(""); }), "Invalid filename");
    EXPECT_EQ(messageThrownBy([&] { source->saveNotes(path("new.stf")); }), "Log file is not open.");
    EXPECT_EQ(messageThrownBy([&] { source->loadCalibration(); }), "Log file does not appear to be open.");
    open();
    quor::WorkProgress progress;
    const auto exportOver = [&] { source->exportChannels({.path = path("log.stf")}, progress); };
    quor::setReadOnly(path("log.stf"), true);
    // The three ways of writing must fail with the same message. The lambdas are wrapped because
    // the list needs a single type.
    for (const std::function<void()>& write :
         {std::function([&] { source->save(""); }), std::function([&] { source->saveNotes(""); }),
          std::function(exportOver)})
        EXPECT_EQ(messageThrownBy(write), "'" + path("log.stf").toUtf8() + "' is read only.");
    // Without this the attempts below would end at the read-only check again.
    quor::setReadOnly(path("log.stf"), false);
    // The folder "no" doesn't exist.
    EXPECT_THAT(messageThrownBy([&] { source->save(path("no/log.stf")); }), HasSubstr("Failed to save '"));
    EXPECT_THAT(messageThrownBy([&] { source->loadCalibration(); }),
                HasSubstr("does not specify the ECU type"));

    // A closed log must not replace files by empty ones.
    source->close();
    EXPECT_EQ(messageThrownBy([&] { source->save(path("log.stf")); }), "Log file is not open.");
    EXPECT_EQ(messageThrownBy(exportOver), "Log file is not open.");
    // Reads the file again to show that the refused writes left its sample in place.
    open();
    EXPECT_EQ(valuesOf(channel("Speed")).size(), 1u);
}

TEST_F(StoredLogSources, AskForTheDefinitionOfTheirEcuOnlyOnce) {
    stored.record<uint16_t>("Speed", 10'000, {1, 2});
    // Gives the log an ECU name, for which the source asks the host while it opens.
    stored.log.appendItem(TID_ECU_NAME).setUtf8(VID_LONG_VARSTR, R"({"Name": "ECU"})");
    open();
    EXPECT_EQ(host.definitionsAsked, 1);
    quor::WorkProgress progress;
    source->exportChannels({.path = path("part.stf"), .channels = {"Speed"}, .range = {0, second}}, progress);
    EXPECT_EQ(host.definitionsAsked, 1) << "asking during the export could hang";
}

TEST_F(StoredLogSources, GiveTheirSetupOnlyToThoseWithTheRight) {
    stored.record<uint16_t>("Speed", 10'000, {1});
    stf::File setup;
    open();
    source->extractSetupInto(setup);
    EXPECT_EQ(setup.sources.size(), 1u);
    // An access list is added with a group that has a name and nothing else set. The log is then
    // saved under a new name, because open() would not write log.stf again.
    SetupItemAdaptor acl = Velmora5::appendItem(stored.session.root(), TID_ACL);
    acl.appendItem(TID_GROUP).setString(VID_NAME, "Everyone");
    ASSERT_EQ(stored.session.saveFile(path("closed.stf")), 0u);
    open("closed.stf");
    stf::File nothing;
    // The refusal must come before anything is put into the target.
    EXPECT_NE(messageThrownBy([&] { source->extractSetupInto(nothing); }), "");
    EXPECT_TRUE(nothing.sources.empty());
}

TEST_F(StoredLogSources, BecomeEditableSetups) {
    stored.record<uint16_t>("Speed", 100'000, {1, 2, 3});
    open();
    const auto setup = source->createLoggerSetup();
    EXPECT_EQ(setup->channels.rowCount(), 2);
    EXPECT_EQ(setup->channels.getText({0, 0}), "Speed");
    // The setup takes over the channels but not the samples.
    EXPECT_FALSE(setup->file().hasData);

    // With an access list in the log, createLoggerSetup doesn't throw but returns a setup without
    // the log's channels. Its 28 rows end with row 27, "Serial 28".
    Velmora5::appendItem(stored.session.root(), TID_ACL);
    ASSERT_EQ(stored.session.saveFile(path("closed.stf")), 0u);
    open("closed.stf");
    const auto anew = source->createLoggerSetup();
    EXPECT_EQ(anew->channels.rowCount(), 28);
    EXPECT_EQ(anew->channels.getText({27, 0}), "Serial 28");

    const LogStore display(EQUIP_FZ10);
    ASSERT_EQ(display.session.saveFile(path("display.stf")), 0u);
    open("display.stf");
    // The setup has another logger type than the log it was made from.
    EXPECT_EQ(source->createLoggerSetup()->file().loggerType, EQUIP_JW24);
}

TEST_F(StoredLogSources, AreReadWhileTheyAreSavedMovedAndClosed) {
    // In both channels sample n has the value n and the time n ms, so the readers can check any
    // block without knowing the channel.
    stored.record<uint16_t>("Speed", 1000, countTo<uint16_t>(10'000));
    stored.stamp({stored.record<double>("event", StoredLog::variable, countTo<double>(1000))},
                 countTo<uint32_t>(1000));
    open();
    std::atomic<bool> isOver = false;
    std::atomic<int> reads = 0, wrongValues = 0;
    const auto read = [&](size_t position) {
        SampleBlock block{.layout = source->channelInfo(position)->rawSampleLayout()};
        // Starts stay below 990, so ten samples fit into the 1000 of "event". Steps of 7 share no
        // factor with 990 and reach each start.
        for (uint64_t first = 0; !isOver; first = (first + 7) % 990) {
            block.resize(10, true);
            const size_t found = source->readSamples(position, block, first);
            block.convertGeneric();
            // Only what was found is checked; a closed source finds nothing.
            for (size_t index = 0; index < found; ++index)
                wrongValues += realOfSample(block.cells[index]) != double(first + index) ||
                               block.times[index] != LogTime(first + index) * millisecond;
            source->findSample(position, LogTime(first) * millisecond);
            ++reads;
        }
    };
    std::vector<std::thread> readers;
    for (const size_t position : {0, 1, 0, 1}) readers.emplace_back(read, position);
    // Waits for 100 more reads so that each change below happens while the threads are busy. Reads
    // that find nothing count too, so this also ends after close().
    const auto waitForReaders = [&] {
        for (const int before = reads; reads < before + 100;) std::this_thread::yield();
    };
    for (int run = 0; run < 10; ++run) {
        waitForReaders();
        // Even runs save over the file that is being read and then suspend the source; odd runs
        // save elsewhere and resume it.
        source->save(run % 2 ? path("other.stf") : quor::String());
        source->setSuspended(run % 2 == 0);
        source->updateActive();
    }
    source->setKeepFileMapped(false);
    waitForReaders();
    source->close();
    waitForReaders();
    // The readers loop until this is set, so it must come before the joins.
    isOver = true;
    for (std::thread& reader : readers) reader.join();
    EXPECT_EQ(wrongValues, 0);
}

TEST(SampleMemoryTest, RoomComesBackWithItsCopy) {
    const Velmora5::Session session;
    ASSERT_EQ(VM5_allocData(session.root(), 60), 0u);
    const auto bytes = stf::SampleBytes::ofItem(session.root());
    // There is room for 100 bytes. One copy of 60 fits, and a second would need 120 and comes back
    // null.
    SampleMemory memory(100);
    for (int run = 0; run < 3; ++run) {
        // The copy is released at the end of each run. If its room didn't come back, the second
        // run would already fail here.
        const stf::SampleBytes::Copy first = memory.copy(*bytes);
        ASSERT_TRUE(first);
        EXPECT_EQ(first->size(), 60u);
        EXPECT_FALSE(memory.copy(*bytes));
    }
}
