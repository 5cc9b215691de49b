/*
 * Checks how ITLOG files are opened, searched by time, read and exported. Most inputs come either
 * from Python, which writes a regular log in both byte orders, or from header() with hand-made
 * records behind it, where the clock can be made to jump, run backwards or turn into noise. The
 * reader has to derive rising record times from that clock and to find the end of the log. The
 * exports are read back by numpy and by the reader itself, also where the target is the file being
 * read.
 */
#include "logdata/files/itlog_reader.h"

#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "framework/services/work_progress.h"
#include "logdata/files/itlog_exporter.h"
#include "logdata/files/itlog_file.h"
#include "support/damaged_input.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace qtr {

namespace {

// The clock counts 20'000 from one record to the next in units of 100 ns. That is 2 ms, given here
// in nanoseconds.
constexpr LogTime period = 2'000'000;

// Builds a little-endian header: the magic, the version with its lowest byte first, the number of
// names in four bytes, then the names, with a length byte before each. The closing zero is the
// length of an empty text, where the Python log has a 3 and "xyz". Records can be appended
// directly.
std::string header(uint32_t version, const std::vector<std::string>& names) {
    std::string bytes = "L-LE";
    for (int byte = 0; byte < 4; ++byte) bytes += char(version >> 8 * byte);
    bytes += {char(names.size()), 0, 0, 0};
    for (const std::string& name : names) bytes += char(name.size()) + name;
    return bytes + '\0';
}

// Returns the message with which the reader refuses the bytes, or an empty string if it opens
// them.
std::string refusalOf(const std::string& bytes) {
    const TemporaryFolder folder;
    const std::string path = folder.path / "log";
    // The stream is a temporary, so the file is flushed and closed before the reader opens it.
    std::ofstream(path) << bytes;
    try {
        const ITLogReader reader(path);
    } catch (const quor::Exception& error) {
        return error.message().toUtf8();
    }
    return {};
}

} // namespace

TEST(ITLogReaders, ReadBothByteOrders) {
    for (const bool isBigEndian : {false, true}) {
        const ITLogFile file(isBigEndian);
        const ITLogReader log(file.path);
        EXPECT_EQ(log.header().isBigEndian, isBigEndian);
        EXPECT_EQ(log.header().channels[0].name, "Speed");
        EXPECT_EQ(log.header().channels[0].unit, "km/h");
        ASSERT_EQ(log.recordCount(), 5000u);
        EXPECT_EQ(log.endTime(), 4999 * period);

        ITLogReader::Block block;
        SampleBlock samples{.layout = {.decodeType = quor::TaggedNumber::Float, .stride = 4}};
        samples.resize(3, true);
        // Three samples from record 1000 on; the second is record 1001, whose speed is 1001 / 2 =
        // 500.5.
        EXPECT_EQ(log.readSamples(0, samples, 1000, block), 3u);
        EXPECT_THAT(samples.times, ElementsAre(1000 * period, 1001 * period, 1002 * period));
        samples.fetchAll();
        EXPECT_EQ(realOfSample(samples.cells[1]), 500.5);
        // Two records are left for the three places. The second is record 4999, and 4999 % 10 = 9.
        EXPECT_EQ(log.readSamples(2, samples, 4998, block), 2u);
        samples.fetchAll();
        EXPECT_EQ(realOfSample(samples.cells[1]), 9);
        EXPECT_EQ(log.readSamples(0, samples, 5000, block), 0u);
    }
}

TEST(ITLogReaders, FindRecordsByTime) {
    const ITLogFile file(false);
    const ITLogReader log(file.path);
    // The record found is the last one that isn't later than the time. A time before the start
    // gives record 0, and one past the last record gives the record count, 5000.
    for (const auto& [time, record] : std::vector<std::pair<LogTime, uint64_t>>{{-5, 0},
                                                                                {0, 0},
                                                                                {period - 1, 0},
                                                                                {period, 1},
                                                                                {2500 * period + 7, 2500},
                                                                                {4999 * period, 4999},
                                                                                {4999 * period + 1, 5000}})
        EXPECT_EQ(log.findRecord(time), record) << time;
    // The time of a record past the end is that of the last record.
    EXPECT_EQ(log.timeOf(5000), log.endTime());
}

TEST(ITLogReaders, EndBeforeWhatWasNeverWritten) {
    for (const char unwritten : {'\0', '\xFF'}) {
        const ITLogFile file(false);
        // Python ended the file with 3 stray bytes. With these 1597 they make 1600, which is 100
        // whole records of 16 bytes, so the reader can't drop them as a partial record.
        std::ofstream(file.path, std::ios::app) << std::string(100 * 16 - 3, unwritten);
        const ITLogReader log(file.path);
        EXPECT_EQ(log.recordCount(), 5000u);
        EXPECT_EQ(log.endTime(), 4999 * period);
    }
}

TEST(ITLogReaders, GoOnWhenTheClockIsSet) {
    constexpr uint64_t hour = 36'000'000'000, year = 24 * 365 * hour;
    const TemporaryFolder folder;
    const std::string path = folder.path / "log";
    std::string bytes = header(516, {"TimeLow [t]", "TimeHigh [t]"});
    // The low half of the stamp comes first in memory on a little-endian machine, which is why
    // TimeLow is named first in the header.
    const auto add = [&](uint64_t stamp) { bytes.append(reinterpret_cast<const char*>(&stamp), 8); };
    for (uint64_t record = 0; record < 400; ++record) {
        const uint64_t clock = 50 * year + 20'000 * record;
        // Records 50 and 70 are single wrong stamps. From 100 on the clock is an hour slow, from
        // 200 on ten years fast, and from 300 on it gains another hour that counts as real time.
        add(record == 50   ? clock << 7
            : record == 70 ? clock + hour
            : record < 100 ? clock
            : record < 200 ? clock - hour
            : record < 300 ? clock + 10 * year
                           : clock + 10 * year + hour); // a pause
    }
    std::ofstream(path) << bytes;
    const ITLogReader log(path);
    ASSERT_EQ(log.recordCount(), 400u);
    for (uint64_t record = 0; record < 400; ++record) {
        // Up to record 299 the jumps leave no trace and a record lasts 2 ms. From 300 on the hour
        // is added, times 100 to get from clock units to nanoseconds: record 300 lies at 3600.6 s.
        const LogTime time = LogTime(record) * period + (record < 300 ? 0 : LogTime(hour) * 100);
        ASSERT_EQ(log.timeOf(record), time) << record;
        ASSERT_EQ(log.findRecord(time), record);
    }

    // The products wrap around and scatter over the whole range of 64 bits. Such stamps behind the
    // good records must not count as records.
    for (uint64_t noise = 1; noise < 50; ++noise) add(noise * 0x9E3779B97F4A7C15);
    std::ofstream(path) << bytes;
    EXPECT_EQ(ITLogReader(path).recordCount(), 400u);
}

TEST(ITLogReaders, KeepAllRecordsOfAClockThatNeverWorked) {
    const TemporaryFolder folder;
    const std::string path = folder.path / "log";
    std::string bytes = header(516, {"TimeLow [t]", "TimeHigh [t]"});
    for (uint64_t record = 0; record < 100; ++record) {
        // The clock runs backwards by 2 ms a record. No record may be dropped for it, and the
        // times must still rise strictly.
        const uint64_t stamp = (uint64_t(1) << 50) - 20'000 * record;
        bytes.append(reinterpret_cast<const char*>(&stamp), 8);
    }
    std::ofstream(path) << bytes;
    const ITLogReader log(path);
    ASSERT_EQ(log.recordCount(), 100u);
    for (uint64_t record = 1; record < 100; ++record) EXPECT_LT(log.timeOf(record - 1), log.timeOf(record));
}

TEST(ITLogReaders, RefuseWhatIsNoLog) {
    const std::vector<std::string> names = {"TimeHigh [t]", "TimeLow [t]"};
    const std::string record(8, '\1');
    // The 4 bytes of "part" are less than a record of 8 and are ignored; the empty string says
    // that the log was opened.
    EXPECT_EQ(refusalOf(header(516, names) + record + "part"), "");
    EXPECT_EQ(refusalOf("LE-L" + record), "unrecognised file type");
    EXPECT_EQ(refusalOf(header(517, names) + record), "Unrecognised ITLOG version");
    // Without a unit in brackets the names don't count as time channels.
    EXPECT_EQ(refusalOf(header(516, {"TimeHigh", "TimeLow"}) + record), "Failed to find time channels");
    EXPECT_EQ(refusalOf(header(516, {}) + record), "Failed to find time channels");
    // Seven bytes are one short of a record.
    EXPECT_EQ(refusalOf(header(516, names) + "1234567"), "file has no data");
    // The first 12 bytes are the fixed part and the first name runs from 13 to 24, so the cut at
    // 20 falls within it.
    EXPECT_THAT(refusalOf(header(516, names).substr(0, 20)), HasSubstr("End of stream"));

    const TemporaryFolder folder;
    const std::string path = folder.path / "log";
    // The callback goes through header, clock search and sample reading, and asks for 5 samples
    // where the undamaged log has 2 records.
    EXPECT_TRUE(survivesDamage(header(516, names) + record + record, [&](const std::string& bytes) {
        std::ofstream(path) << bytes;
        const ITLogReader log(path);
        ITLogReader::Block block;
        SampleBlock samples;
        samples.resize(5, true);
        log.readSamples(log.header().channels.size() - 1, samples, log.findRecord(1), block);
    }));
}

TEST(ITLogExports, AreReadByNumpy) {
    for (const bool isBigEndian : {false, true}) {
        const ITLogFile file(isBigEndian);
        const std::string target = file.folder.path / "cut.itlog";
        quor::WorkProgress progress;
        // Both ends of the range belong to it: records 100 to 4000 are 3901. The unknown name is
        // skipped without an error.
        exportITLog(ITLogReader(file.path), {"Gear", "Nobody", "Speed"}, {100 * period, 4000 * period},
                    target, progress);
        EXPECT_EQ(progress.fraction(), 1);

        std::string result;
        // Python skips 12 bytes, the names with their length bytes and the 4 bytes after them,
        // then cuts to whole records. The export puts TimeLow and TimeHigh first and the wanted
        // channels behind them in the order asked for. Both logs have four channels, so their
        // first 12 bytes must agree.
        std::getline(
            pythonOutput("import numpy\n"
                         "def load(name, names, record):\n"
                         "    log = open('" +
                         file.folder.path.string() +
                         "/' + name, 'rb').read()\n"
                         "    start = 12 + sum(len(n) + 1 for n in names) + 4\n"
                         "    assert log[start - 4:start] == b'\\x03xyz'\n"
                         "    size = (len(log) - start) // 16 * 16\n"
                         "    return log[:12], numpy.frombuffer(log[start:start + size], record)\n"
                         "o = '" +
                         (isBigEndian ? ">" : "<") +
                         "'\n"
                         "old = ['Speed [ km/h ]', 'TimeHigh [ticks]', 'Gear', 'TimeLow [ticks]']\n"
                         "new = [old[3], old[1], old[2], old[0]]\n"
                         "types = {old[0]: o + 'f4', old[1]: o + 'u4', old[2]: o + 'f4', old[3]: o + 'u4'}\n"
                         "head, before = load('stint.itlog', old, [(n, types[n]) for n in old])\n"
                         "copied, after = load('cut.itlog', new, [(n, types[n]) for n in new])\n"
                         "equal = all((before[n][100:4001] == after[n]).all() for n in old)\n"
                         "print(head == copied, len(after), equal)\n"),
            result);
        EXPECT_EQ(result, "True 3901 True");
    }
}

TEST(ITLogExports, LeaveTheTargetUntilTheyEnd) {
    const ITLogFile file(false);
    const ITLogReader log(file.path);
    // Opens the file anew at each call, so it sees what the path holds at that moment, unlike log.
    const auto channelNames = [&] {
        const ITLogReader present(file.path);
        std::vector<std::string> names;
        for (const auto& channel : present.header().channels) names.push_back(channel.name.toUtf8());
        return names;
    };
    quor::WorkProgress progress;
    progress.cancel();
    // The target is the source itself. A cancelled export must leave it with its four channels.
    EXPECT_THROW(exportITLog(log, {}, {0, 10 * period}, file.path, progress),
                 quor::OperationAbortedException);
    EXPECT_EQ(channelNames().size(), 4u);

    quor::WorkProgress again;
    // TimeHigh is asked for but is written anyway, so it must not appear twice. 0 to 10 periods
    // are 11 records.
    exportITLog(log, {"TimeHigh"}, {0, 10 * period}, file.path, again);
    EXPECT_THAT(channelNames(), ElementsAre("TimeLow", "TimeHigh"));
    EXPECT_EQ(ITLogReader(file.path).recordCount(), 11u);
    EXPECT_EQ(log.timeOf(4999), 4999 * period); // the old file is still open
}

} // namespace qtr
