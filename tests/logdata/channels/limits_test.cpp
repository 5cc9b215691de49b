
/*
 * Checks how the limits and peak data of channels are found, cached and scheduled. Queued channels
 * are read on the threads of a LimitsScheduler, and a log that is opened again takes the results
 * from cache files. Several tests watch the reads through the source's onRead callback. It runs on
 * those threads, so what it shares needs a lock and must outlive the reads.
 */
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "logdata/channels/channel_cache_names.h"
#include "logdata/channels/channel_statistics.h"
#include "logdata/files/log_channel_proxy.h"
#include "logdata/python_output.h"
#include "logdata/script_test.h"
#include "support/damaged_input.h"

using namespace qtr;

namespace {

class ChannelLimitsTest : public ScriptTest {
  protected:
    ChannelLimitsTest() { quor::writeFileBytes(file, "log"); }

    /// Finds the channels' limits. Returns the positions of those whose samples were read.
    static std::set<size_t> findLimits(MemoryLog& log) {
        std::mutex mutex;
        std::set<size_t> read;
        log.source->onRead = [&](size_t position) {
            const std::lock_guard lock(mutex);
            read.insert(position);
        };
        log.source->findsLimits = true;
        for (const Channel& channel : log.source->channels()) {
            channel->compile();
            channel->queueLimits();
        }
        LimitsScheduler::instance().waitUntilIdle();
        // The callback refers to locals of this function, so it is removed before the return, but
        // not until the scheduler is idle.
        log.source->onRead = {};
        return read;
    }
    // Opens the same log anew: the samples 0 to 8999 at position 0, and a small channel at
    // position 1 that the edit can change.
    std::unique_ptr<MemoryLog> open(const Edit& editOfSecond = {}) const {
        auto log = std::make_unique<MemoryLog>();
        log->host.file = file;
        log->fixed("Oil P/T: 1", 1, valuesBy(9000, std::identity()));
        log->fixed("Water", 1, {3, 4.5}, editOfSecond);
        return log;
    }

    const TemporaryFolder folder;
    const quor::String file = quor::fromSystemPath(folder.path / "race.log");
};

/// Blocks all threads that read a channel, until `letGo` is called for it.
class HeldReads {
  public:
    // The callback keeps a pointer to this object, which therefore has to outlive the reads. It
    // notes a position before it blocks, so that awaitBegun sees reads that are still held.
    explicit HeldReads(MemorySource& source) {
        source.onRead = [this](size_t position) {
            std::unique_lock lock(mutex);
            begun.push_back(position);
            changed.notify_all();
            changed.wait(lock, [&] { return freed.contains(position); });
        };
    }
    // Waits for at least count reads. With 0 it returns at once with those begun so far, in their
    // order.
    std::vector<size_t> awaitBegun(size_t count) {
        std::unique_lock lock(mutex);
        changed.wait(lock, [&] { return begun.size() >= count; });
        return begun;
    }
    void letGo(std::set<size_t> positions) {
        const std::lock_guard lock(mutex);
        freed.merge(positions);
        changed.notify_all();
    }

  private:
    std::mutex mutex;
    std::condition_variable changed;
    std::vector<size_t> begun;
    std::set<size_t> freed;
};

} // namespace

TEST_F(ChannelLimitsTest, AgreeWithNumpyAndEncloseEverySample) {
    // Python prints the bits of the doubles as integers, so no digit is lost in the text. The
    // first four numbers are the expected minimum, maximum, mean and deviation, and the 20001
    // samples follow.
    auto numbers = pythonOutput(R"(
import numpy
values = numpy.random.default_rng(1).normal(1e6, 3, 20001)
values[100:120] = 1e6 + 0.1
values[200:240] = values[999] = numpy.nan
print(*numpy.array([f(values) for f in (numpy.nanmin, numpy.nanmax, numpy.nanmean, numpy.nanstd)] + list(values)).view("u8"))
)");
    std::vector<double> values;
    for (uint64_t bits = 0; numbers >> bits;) values.push_back(std::bit_cast<double>(bits));
    const std::vector<double> expected(values.begin(), values.begin() + 4);
    values.erase(values.begin(), values.begin() + 4);
    const Channel scanned = fixed("Scanned", 1, values), queued = fixed("Queued", 1, values);
    scanned->computeLimitsNow();
    LimitThreadTask(*queued).run();
    for (const Channel& channel : {scanned, queued}) {
        const ChannelLimits limits = channel->info()->limits;
        EXPECT_THAT((std::vector{limits.range.minimum, limits.range.maximum, limits.mean, limits.deviation}),
                    areNear(expected, 1e-7));
        EXPECT_EQ(channel->info()->dataRange, limits.range);
    }

    const auto peaks = queued->peakData();
    // 20001 samples in groups of 16 make 1250 full records and one with the last sample. Record 13
    // covers samples 208 to 223, which lie within the NaN values from 200 to 239.
    std::vector<PeakRecord> records(1251);
    ASSERT_EQ(peaks->samplesPerRecord, 16u);
    ASSERT_EQ(peaks->records.read(0, records), peaks->recordCount());
    EXPECT_TRUE(std::isnan(records[13].mid));
    for (size_t index = 0; index < values.size(); ++index) {
        const PeakRecord& record = records[index / 16];
        ASSERT_TRUE(std::isnan(values[index]) ||
                    (record.minimum() <= values[index] && values[index] <= record.maximum()))
            << index;
        // Keeps records from enclosing their samples by being far too wide. The negated form lets
        // a half range of NaN pass.
        ASSERT_FALSE(record.halfRange > 15);
    }
    for (const auto& [low, high] :
         {std::pair(-1e300, 1e300), {1e300, 1e300}, {0.0, 1e-300}, {0.1, 0.1}, {1e-30, 1e30}}) {
        const PeakRecord record = PeakRecord::enclosing(low, high);
        EXPECT_TRUE(record.minimum() <= low && record.maximum() >= high) << low;
    }
}

TEST_F(ChannelLimitsTest, GroupSamplesAndCountDecimals) {
    // The size steps up at 1023 full records: 8 * 1023 = 8184 and 256 * 1023 = 261,888. One sample
    // fewer gives 0 and 128 instead.
    for (const auto& [count, size] : {std::pair(8183, 0u), {8184, 8}, {261'887, 128}, {261'888, 256}})
        EXPECT_EQ(PeakDataBuilder(count).finish().samplesPerRecord, size);
    // The value with the most decimals decides. -1 stands for values that need too many, such as
    // the eight of 0.00390625.
    const std::pair<std::vector<double>, int> cases[] = {
        {{1.5, 2.25}, 2}, {{1, -7, 1e300}, 0}, {{1.2, 0.3}, 1}, {{0.00390625}, -1}, {{5e-10}, -1}};
    for (const auto& [values, decimals] : cases) {
        DecimalsTracker tracker;
        for (const double value : values) tracker.add(value);
        EXPECT_EQ(tracker.decimals(), decimals) << values[0];
    }
}

TEST_F(ChannelLimitsTest, GrowEverySixSeconds) {
    const Channel ramp = fixed("Ramp", 1, valuesBy(512 * 10, std::identity()));
    std::vector<double> maxima;
    host.onLimitsChanged = [&] { maxima.push_back(ramp->info()->limits.range.maximum); };
    LimitThreadTask task(*ramp);
    EXPECT_EQ(TaskProgressHandler::instance().tasks().back()->title, "Calculate Limits: Ramp");
    // The clock moves two seconds with each read. The maxima show blocks of 512 samples: limits
    // are announced after the first block, after the fifth and ninth, when more than six seconds
    // have passed again, and at the end of the tenth.
    task.run([&] { return std::chrono::steady_clock::time_point(std::chrono::seconds(2 * source->reads)); });
    EXPECT_EQ(maxima, (std::vector<double>{511, 5 * 512 - 1, 9 * 512 - 1, 10 * 512 - 1}));
    EXPECT_EQ(TaskProgressHandler::instance().tasks().back()->progress(), 1000);
}

TEST_F(ChannelLimitsTest, AreNotFoundAgainWhenTheLogIsOpenedAgain) {
    EXPECT_EQ(findLimits(*open()), (std::set<size_t>{0, 1}));
    const quor::String cache = cacheFileFor(file, "Oil P/T: 1");
    EXPECT_EQ(quor::fileName(cache), "Oil P_T_ 1");
    const auto again = open();
    const Channel oil = again->source->channels()[0], proxy = new LogChannelProxy(oil);
    again->source->addChannel(proxy);
    EXPECT_EQ(findLimits(*again), std::set<size_t>());
    for (const Channel& channel : {oil, proxy}) {
        EXPECT_EQ(channel->info()->dataRange, (ChannelRange{0, 8999}));
        EXPECT_EQ(channel->peakData()->recordCount(), 1125u);
    }
    // The changed comment makes the cache of the second channel stale, while the first keeps its
    // own.
    EXPECT_EQ(findLimits(*open([](LogChannelInfo& info) { info.comment = "new"; })), std::set<size_t>{1});

    const std::string sound = quor::readFileBytes(cache);
    // Damage goes into the first 400 bytes, and the rest is written back as it was. What loadCache
    // returns is not looked at.
    EXPECT_TRUE(survivesDamage(
        sound.substr(0, 400),
        [&](const std::string& start) {
            std::ofstream(quor::toSystemPath(cache)) << start << sound.substr(400);
            oil->loadCache();
        },
        200));
    quor::writeFileBytes(cache, sound.substr(0, sound.size() - 1));
    EXPECT_FALSE(oil->loadCache());
    quor::writeFileBytes(cache, sound);
    std::filesystem::last_write_time(folder.path / "race.log",
                                     std::chrono::file_clock::now() + std::chrono::hours(1));
    EXPECT_FALSE(oil->loadCache());
    EXPECT_TRUE(quor::pathExists(cache));
    quor::deleteFile(file);
    // A cache that no longer fits its changed log stays, but one whose log is gone is deleted by
    // loadCache, so the call must come before the check.
    EXPECT_FALSE(oil->loadCache() || quor::pathExists(cache));
}

TEST_F(ChannelLimitsTest, OfTheUserStayWithOrWithoutTheCache) {
    for (const size_t reads : {1, 0}) {
        MemoryLog log;
        log.host.file = file;
        const Channel ramp = log.fixed("Ramp", 1, valuesBy(9000, std::identity()), [](LogChannelInfo& info) {
            info.autoRange = false;
            info.minimum = 50;
        });
        EXPECT_EQ(findLimits(log).size(), reads);
        EXPECT_EQ(ramp->info()->limits.range, (ChannelRange{0, 50}));
        EXPECT_EQ(ramp->peakData()->samplesPerRecord, 8u);
    }
}

TEST_F(ChannelLimitsTest, OfMathsChannelsAreFoundOrFailAlone) {
    // The sample 0 makes Sound infinite, which its range leaves out: 1 gives 1 + 0.5 = 1.5, and 2
    // gives 0.5 + 0.25 = 0.75. atanh fails at 1.
    fixed("A", 1, {0, 1, 2});
    const Channel sound = maths("Sound", "1 / 'A' + 1 / (2 * 'A')"), failing = maths("Failing", "atanh('A')"),
                  chained = maths("Chained", "'Sound' + 1");
    const Channel broken = fixed("Broken", 1, {1, 2});
    source->findsLimits = true;
    source->onRead = [](size_t position) {
        if (position == 1) throw std::runtime_error("unreadable");
    };
    broken->queueLimits();
    for (const Channel& channel : {failing, chained}) channel->compile();
    LimitsScheduler::instance().waitUntilIdle();
    EXPECT_EQ(sound->info()->dataRange, (ChannelRange{0.75, 1.5}));
    EXPECT_EQ(chained->info()->dataRange, (ChannelRange{1.75, 2.5}));
    EXPECT_EQ(failing->mathsState().message, "Overflow in atanh function");
}

TEST_F(ChannelLimitsTest, AreFoundInTheOrderOfTheQueue) {
    std::vector<Channel> channels;
    for (int count = 0; count < 7; ++count)
        channels.push_back(
            fixed("A", 1, {1, 2}, [&](LogChannelInfo& info) { info.wantsLimitsFirst = count == 6; }));
    HeldReads reads(*source);
    LimitsScheduler scheduler(1);
    scheduler.enqueue(*channels[0]);
    // Channel 0 must occupy the single thread before the others are queued, or the order would
    // depend on timing.
    reads.awaitBegun(1);
    for (const size_t position : {1, 2, 3, 4, 5, 1, 6}) scheduler.enqueue(*channels[position]);
    scheduler.withdraw(*channels[0]);
    scheduler.withdraw(*channels[2]);
    channels[3]->markClosing();
    scheduler.prioritise(*channels[5]);
    reads.letGo({0, 1, 2, 3, 4, 5, 6});
    scheduler.waitUntilIdle();
    // 5 was prioritised, and 6 wants to be first. 2 was withdrawn, 3 is closing, and 1 moved
    // behind 4 when it was queued again, without being read twice. 0 was withdrawn during its
    // read, so its result is dropped.
    EXPECT_EQ(reads.awaitBegun(0), (std::vector<size_t>{0, 5, 6, 4, 1}));
    EXPECT_EQ(channels[0]->info()->limits, ChannelLimits());
    EXPECT_EQ(channels[1]->info()->limits.mean, 1.5);
    EXPECT_TRUE(TaskProgressHandler::instance().tasks().empty());
}

TEST_F(ChannelLimitsTest, ThatAreWantedFirstHoldBackAllOthers) {
    const auto first = [](LogChannelInfo& info) { info.wantsLimitsFirst = true; };
    const Channel urgent = fixed("A", 1, {1, 2}, first), ordinary = fixed("B", 1, {1, 2}),
                  alsoUrgent = fixed("C", 1, {1, 2}, first);
    HeldReads reads(*source);
    LimitsScheduler scheduler(4);
    scheduler.enqueue(*urgent);
    reads.awaitBegun(1);
    scheduler.enqueue(*ordinary);
    scheduler.enqueue(*alsoUrgent);
    reads.awaitBegun(2);
    reads.letGo({1, 2});
    // Waits until C is done with. Three of the four threads are then free, yet B must not begin
    // while A is held.
    scheduler.withdrawAndWait(*alsoUrgent);
    EXPECT_EQ(reads.awaitBegun(0), (std::vector<size_t>{0, 2}));
    reads.letGo({0});
    scheduler.waitUntilIdle();
    EXPECT_EQ(ordinary->info()->limits.mean, 1.5);
}
