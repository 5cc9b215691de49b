/*
 * Checks ITLOG files as a log source: opening, the channels and their values, export over the open
 * file, and reading while the source closes. The fixture writes a big-endian log and creates a
 * source that the tests open themselves. Closing must leave channels and readers that still exist
 * harmless: they get no samples.
 */
#include "logdata/files/log_data_source_itlog.h"

#include <thread>

#include <gmock/gmock.h>

#include "framework/services/work_progress.h"
#include "logdata/files/itlog_file.h"
#include "logdata/memory_log.h"

namespace qtr {

namespace {

class LogDataSourceITLogs : public testing::Test {
  protected:
    LogDataSourceITLogs() { host.file = file.path; }
    ~LogDataSourceITLogs() override { source->close(); }

    const ITLogFile file{true};
    CountingHost host;
    // Declared after the host it points to, so it is created later and destroyed earlier.
    const quor::RCPtr<LogDataSourceITLog> source = new LogDataSourceITLog(&host);
};

} // namespace

TEST_F(LogDataSourceITLogs, ShowTheChannelsOfTheFile) {
    EXPECT_EQ(source->fileExtension(), ".itlog");
    source->open(file.path);
    // 5000 records 2 ms apart span 4999 * 2 = 9998 ms.
    EXPECT_EQ(source->getSummary().duration, 9'998 * millisecond);
    EXPECT_EQ(source->getSummary().lapBeacon, 32);

    const quor::RCPtr<LogChannel> speed = source->findChannel("Speed"), low = source->findChannel("TimeLow");
    ASSERT_TRUE(speed && low);
    EXPECT_EQ(speed->info()->sourceUnits.quantity, "speed");
    const std::vector<double> values = valuesOf(speed);
    ASSERT_EQ(values.size(), 5000u);
    EXPECT_EQ(values[4999], 2499.5);
    EXPECT_EQ(valuesOf(low)[1], 0xFF000000 + 20000.0);
    MathChannelReader reader(speed);
    EXPECT_TRUE(reader.seekTime(9'998 * millisecond));
    EXPECT_EQ(realOfSample(reader.valueAtCursor()), 2499.5);
    // 1 ms after the last record there is nothing to seek.
    EXPECT_FALSE(reader.seekTime(9'999 * millisecond));

    EXPECT_THROW(source->save(file.path), quor::Exception);
    source->close();
    EXPECT_TRUE(valuesOf(speed).empty());
    EXPECT_EQ(source->getSummary().channelCount, 0u);
}

TEST_F(LogDataSourceITLogs, StayReadableWhenTheyExportOverThemselves) {
    source->open(file.path);
    quor::WorkProgress progress;
    // 0 to 1 s are records 0 to 500, so 501 are written. Until it is reopened, the source goes on
    // reading the 5000 old ones.
    source->exportChannels({.path = file.path, .channels = {"Gear"}, .range = {0, second}}, progress);
    EXPECT_EQ(valuesOf(source->findChannel("Speed")).size(), 5000u);
    source->close();
    source->open(file.path);
    EXPECT_FALSE(source->findChannel("Speed"));
    EXPECT_EQ(valuesOf(source->findChannel("Gear")).size(), 501u);
}

TEST_F(LogDataSourceITLogs, AreReadByManyThreadsWhileTheyClose) {
    std::atomic<bool> ends = false;
    std::atomic<int> wrong = 0;
    source->open(file.path);
    // Taken once before the threads start. It serves both channels, since Speed and Gear are
    // stored as 4-byte floats.
    const RawSampleLayout layout = source->findChannel("Speed")->info()->rawSampleLayout();
    const auto read = [&](size_t position) {
        SampleBlock block{.layout = layout};
        // 997 and 5000 have no common factor, so the steps come to each record before they repeat.
        for (uint64_t first = position; !ends; first = (first + 997) % 5000) {
            block.resize(16, true);
            block.truncate(source->readSamples(position, block, first));
            block.fetchAll();
            const double expected = position == 0 ? double(first) / 2 : double(first % 10);
            // A read that meets a closed source gets no samples, which is allowed; a wrong value
            // isn't. Speed is half the record's number, Gear its last digit.
            if (block.size() != 0 && realOfSample(block.cells[0]) != expected) ++wrong;
        }
    };
    std::thread speed(read, 0), gear(read, 2);
    for (int round = 0; round < 20; ++round) {
        source->close();
        source->open(file.path);
    }
    ends = true;
    speed.join();
    gear.join();
    EXPECT_EQ(wrong, 0);
}

} // namespace qtr
