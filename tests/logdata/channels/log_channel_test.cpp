/*
 * Runs channels of several kinds against an in-memory log: fixed-rate, timed, computed, derived
 * and proxy channels. The fixture supplies the source, a host that counts notifications, and
 * helpers that create channels and read their values. Many tests follow one pattern: compile,
 * read, change a script or an info, compile again, and expect the new values without remnants of
 * the old. Others cover locking, the lifetime of the source and references that lead back to
 * themselves.
 */
#include "logdata/channels/log_channel.h"

#include "logdata/channels/null_channel.h"
#include "logdata/files/derived_math_channel.h"
#include "logdata/files/internal_channels.h"
#include "logdata/files/log_channel_proxy.h"
#include "logdata/script_test.h"

using namespace qtr;

using LogChannels = ScriptTest;

TEST_F(LogChannels, OfAFixedRateComputeTheirTimes) {
    const Channel speed = fixed("Speed", 10, {1, 2, 3});
    // Samples lie at 0, 10 and 20, and the last one lasts until 30. That end is exclusive, so 29
    // finds sample 2 and 30 finds nothing.
    EXPECT_EQ(speed->findSample(29), 2u);
    EXPECT_EQ(speed->findSample(30), std::nullopt);
    EXPECT_EQ(speed->endTime(), 30);

    // A period of 0 gives no usable times, so the channel counts as empty although it holds three
    // values.
    const Channel timeless = fixed("Timeless", 0, {1, 2, 3});
    EXPECT_FALSE(timeless->hasData() || timeless->findSample(0));
    EXPECT_TRUE(valuesOf(timeless).empty());
    EXPECT_FALSE(InternalChannelTime(*source, 0).hasData());

    const Channel irregular = timed("Irregular", {0, 5}, {1, 2});
    // Both classes derive times from a fixed period and therefore refuse an info with irregular
    // times.
    EXPECT_THROW(LogDataChannelFixedRate(*source, irregular->info(), 0), quor::Exception);
    EXPECT_THROW(NullChannel(irregular->info()), quor::Exception);
    SampleBlock block;
    block.resize(4, true);
    // A valid value is put in first, so that the check below shows the read replacing it with an
    // invalid one.
    block.cells[0] = 1.0;
    // Reading from sample 1 leaves two samples, at 10 and 20. The other two places of the block
    // are not filled.
    EXPECT_EQ(NullChannel(speed->info()).readSamples(block, 1), 2u);
    EXPECT_EQ(block.times, (std::vector<LogTime>{10, 20, 0, 0}));
    EXPECT_TRUE(block.cells[0].isInvalid());
}

TEST_F(LogChannels, TellTimeAndLaps) {
    source->duration = 5 * second;
    const Channel time = new InternalChannelTime(*source, second),
                  lapTime = new InternalChannelLapTime(*source, second),
                  lap = new InternalChannelLap(*source, second);
    EXPECT_THAT(valuesOf(time), areNear({0, 1, 2, 3, 4}));
    // Without laps, the lap time runs from the start of the log and the lap number is -1
    // throughout.
    EXPECT_EQ(valuesOf(lapTime), valuesOf(time));
    EXPECT_THAT(valuesOf(lap), testing::Each(-1));
    // Laps begin at 1 s and 2.5 s. The sample at 3 s is thus 0.5 s into lap 1, while the one at 0
    // s comes before the first lap and gives lap time 0 and lap -1.
    setLaps({second, 2500 * millisecond, 5 * second});
    EXPECT_THAT(valuesOf(lapTime), areNear({0, 0, 1, 0.5, 1.5}));
    EXPECT_THAT(valuesOf(lap), areNear({-1, 0, 0, 1, 1}));
    EXPECT_EQ(lap->name() + " " + lap->info()->formatter->format(1), ":Lap Lap 1");
}

TEST_F(LogChannels, AreLockedBeforeTheirSourceAndTellNewsAfterwards) {
    const Channel speed = fixed("Speed", 10, {1, 2, 3});
    {
        // A channel has to be locked before its source. Holding the source's mutex first makes the
        // channel throw at once instead of risking a deadlock.
        const quor::RwMutex::ExclusiveLock lock(source->mutex());
        EXPECT_THAT([&] { speed->markAsDistanceChannel(); },
                    testing::ThrowsMessage<quor::Exception>("Lock ordering violation"));
    }
    const auto computed = maths("Computed", "1");
    // The callback of changeInfo may not call releaseEvaluation on the same channel.
    EXPECT_THROW(computed->changeInfo([&](LogChannelInfo&) { computed->releaseEvaluation(); }),
                 quor::Exception);

    // The host changes the channel from another thread and waits for it. If setLimits still held
    // the channel's lock while telling the host, this would never return.
    host.onLimitsChanged = [&] { std::thread([&] { speed->markAsDistanceChannel(); }).join(); };
    const LogChannelInfoPtr before = speed->info();
    EXPECT_TRUE(speed->setLimits({{1, 2}}, true));
    // Equal limits are no change: the call returns false and the host is not told, hence two
    // notifications for three calls.
    EXPECT_FALSE(speed->setLimits({{1, 2}}, true));
    EXPECT_TRUE(speed->setLimits({{1, 3}}, false));
    EXPECT_EQ(host.limitChanges, 2);
    EXPECT_TRUE(speed->info()->isDistance && speed->info()->dataRange.isEmpty());
    // An info handed out earlier is a snapshot; changes go into a new one, so readers can keep
    // theirs without a lock.
    EXPECT_FALSE(before->isDistance);

    EXPECT_TRUE(speed->setDefaultUnits({"m", "distance"}));
    // Defaults do not replace units that are already set, not even by others of the same quantity.
    EXPECT_FALSE(speed->setDefaultUnits({"km", "distance"}));
    EXPECT_EQ(host.unitChanges, 1);
}

TEST_F(LogChannels, OutliveTheirSource) {
    Channel kept, computed;
    {
        MemoryLog other;
        kept = other.timed("Speed", {0, 5}, {1, 2});
        computed = other.maths("Twice", "'Speed' * 2");
        // Compiled while the log still exists, so that the channel has something prepared from it
        // when the log goes away.
        computed->compile();
    }
    // With the log gone, reading gives no values, and notifyChanged and endTime must still be
    // callable.
    EXPECT_TRUE(valuesOf(kept).empty() && valuesOf(computed).empty());
    kept->notifyChanged();
    EXPECT_EQ(computed->endTime(), 0);
}

TEST_F(LogChannels, FindSamplesByTheirValues) {
    const auto indexOf = [&](size_t count, const std::function<double(double)>& valueOf) {
        return buildValueIndex(*fixed("Distance", 1, valuesBy(count, valueOf)));
    };
    // Fewer than 64 samples get no index. Longer channels get an entry every 64 samples, or
    // further apart when very long, as with 97 for 100,000 samples.
    EXPECT_TRUE(indexOf(63, std::identity()).entries.empty());
    EXPECT_EQ(indexOf(64, std::identity()).entries.size(), 1u);
    EXPECT_EQ(indexOf(100'000, std::identity()).entries.at(1).index, 97u);
    const Channel channel = source->channels().back();
    // Values rise from 1 to 200 and then drop to 0. Entries at samples 0, 64, 128 and 192 hold 1,
    // 65, 129 and 193, and the later zeros add nothing to the search. So 64 still leads to sample
    // 0, 65 to sample 64, and 9999 to the last rising entry, 192.
    channel->setValueIndex(indexOf(6400, [](double index) { return index < 200 ? index + 1 : 0; }));
    for (const auto& [value, index] : {std::pair(0, 0u), {64, 0}, {65, 64}, {9999, 192}})
        EXPECT_EQ(channel->lookupValue(value), index);
    // The index belongs to the old data, so a change discards it.
    channel->notifyChanged();
    EXPECT_FALSE(channel->lookupValue(0));
}

TEST_F(LogChannels, ThatAreDerivedFollowTheirMathsChannel) {
    fixed("Speed", second, {1, 2, 3});
    const auto definition = std::make_shared<LogChannelInfo>(), shown = std::make_shared<LogChannelInfo>();
    definition->name = "Computed";
    definition->script = "'Speed' * 2";
    definition->hasOwnData = true;
    definition->setDoubleLayout();
    shown->name = "Shown";
    shown->attachSource(definition);
    shown->ensureSensor().scaling = quorcom::RationalFunction::linear(10.0, 0.0);
    const Channel derived = new DerivedMathChannel(*source, shown);
    const quor::RCPtr computed = new MathChannel(*definition, source.get());
    source->addChannel(derived);
    // The infos are linked already, but there is no data until linkSource ties the derived channel
    // to the maths channel itself.
    EXPECT_FALSE(derived->hasData());

    source->addChannel(computed);
    derived->linkSource(*computed);
    computed->refreshMathsContext();
    derived->compile();
    // The script doubles the speed and the derived channel's scaling multiplies by 10, so 1
    // becomes 20.
    EXPECT_THAT(valuesOf(derived), areNear({20, 40, 60}));
    EXPECT_EQ(derived->endTime(), 3 * second);
    // The maths channel cannot in turn take its own derived channel as a source.
    EXPECT_THROW(computed->linkSource(*derived), quor::InternalException);
    // The loop closes through the derived channel, yet the error names the maths channel where
    // evaluation began.
    computed->setScript("'Shown'");
    EXPECT_EQ(failureOf(computed), "Recursive channel reference [Computed]");
}

TEST_F(LogChannels, AreZeroedThroughTheirProxy) {
    // The bytes are 16-bit little-endian values 1 to 4, scaled by 10 to 10 to 40.
    const Channel recorded =
        record("Driver's", {.raw = {1, 0, 2, 0, 3, 0, 4, 0}, .period = second}, [](LogChannelInfo& info) {
            info.zeroTriggerIndex = 0;
            info.ensureSensor().scaling = quorcom::RationalFunction::linear(10.0, 0.0);
        });
    const quor::RCPtr proxy = new LogChannelProxy(recorded);
    source->addProxy(proxy);
    proxy->compile();
    EXPECT_EQ(proxy->target(), recorded);
    EXPECT_THAT(valuesOf(proxy), areNear({10, 20, 30, 40}));
    const auto reader = maths("Reader", "'Driver\\'s'");
    reader->compile();
    // Laid out for the proxy's info before zeroing, to be tried again once the target has changed.
    SampleBlock outdated{proxy->info()->rawSampleLayout()};
    outdated.resize(4, false);

    // The prefix ~Z: marks the channel with the zeros for the name behind it. From 2 s on, 25 is
    // subtracted: 30 becomes 5 and 40 becomes 15, while earlier samples stay as they are.
    const Channel zero = timed("~Z:Driver's", {2 * second}, {25});
    proxy->compile();
    const Channel zeroed = proxy->target();
    EXPECT_THAT(valuesOf(proxy), areNear({10, 20, 5, 15}));
    // A block with the former layout gets no samples, since its raw bytes would be misread.
    EXPECT_EQ(proxy->readSamples(outdated, 0), 0u);
    // Returns whether the target was changed; right after compiling there is nothing to do.
    EXPECT_FALSE(proxy->refreshOverride());
    reader->compile();
    EXPECT_THAT(valuesOf(reader), areNear({10, 20, 5, 15}));

    proxy->changeInfo([](LogChannelInfo& info) { info.wantsZeroing = false; });
    EXPECT_TRUE(proxy->refreshOverride());
    // The replaced channel is closed, even though the test still holds a pointer to it.
    EXPECT_TRUE(zeroed->isClosing());
    EXPECT_THAT(valuesOf(proxy), areNear({10, 20, 30, 40}));

    // Turns zeroing off while the proxy is being compiled.
    proxy->changeInfo([](LogChannelInfo& info) { info.wantsZeroing = true; });
    source->removeChannel(zero);
    fixed("~Z:Driver's", second, {1});
    source->onRead = [&](size_t) {
        source->onRead = {};
        proxy->changeInfo([](LogChannelInfo& info) { info.wantsZeroing = false; });
        proxy->notifyChanged();
    };
    proxy->notifyChanged();
    proxy->compile();
    // The change made during compilation wins: the proxy must not end up on the zeroed channel it
    // had begun to prepare.
    EXPECT_EQ(proxy->target(), recorded);
}

TEST_F(LogChannels, ThatReadAProxyFollowItsZero) {
    const Channel recorded =
        fixed("Load", second, {10, 20}, [](LogChannelInfo& info) { info.zeroTriggerIndex = 0; });
    const quor::RCPtr proxy = new LogChannelProxy(recorded);
    source->addProxy(proxy);
    const auto zero = maths("~Z:Load", "1");
    const auto twice = maths("Twice", "'Load' * 2", [](LogChannelInfo& info) { info.isAlwaysCached = true; });
    twice->compile();
    // The zero of 1 is taken off before doubling: (10 - 1) * 2 = 18 and (20 - 1) * 2 = 38.
    EXPECT_THAT(valuesOf(twice), areNear({18, 38}));

    zero->setScript("5");
    // Only the reader is compiled explicitly. The new zero has to reach it through the proxy, and
    // its permanent cache must not keep the old values.
    twice->compile();
    EXPECT_THAT(valuesOf(twice), areNear({10, 30}));
    for (const Channel& channel : source->channels()) EXPECT_FALSE(channel->needsCompile());

    zero->setScript("'Load'"); // reads itself, yet compiling must end
    // Several rounds give a reference to itself the chance to mark channels as outdated again and
    // again. Afterwards they must have settled.
    for (int round = 0; round < 5; ++round)
        for (const Channel& channel : source->channels()) channel->compile();
    for (const Channel& channel : source->channels()) EXPECT_FALSE(channel->needsCompile());
}

TEST_F(LogChannels, ThatAreDerivedHaveTheLimitsOfThePresentScript) {
    fixed("Speed", second, {1, 2, 3});
    const auto computed = maths("Computed", "'Speed'");
    const auto shown = std::make_shared<LogChannelInfo>();
    shown->attachSource(computed->info());
    const Channel derived = new DerivedMathChannel(*source, shown);
    derived->linkSource(*computed);
    source->addChannel(derived);
    derived->compile();
    derived->computeLimitsNow();
    EXPECT_EQ(derived->info()->dataRange, (ChannelRange{1, 3}));

    computed->setScript("'Speed' * 2");
    derived->compile();
    // The range has to be found again from the doubled values; keeping 1 to 3 would describe the
    // former script.
    derived->computeLimitsNow();
    EXPECT_EQ(derived->info()->dataRange, (ChannelRange{2, 6}));

    source->findsLimits = true;
    computed->setScript("'Speed' * 3");
    derived->compile();
    // With findsLimits set, compiling leaves the search to the scheduler, so the result may be
    // read only once that is idle.
    LimitsScheduler::instance().waitUntilIdle();
    EXPECT_EQ(derived->info()->limits.range, (ChannelRange{3, 9}));
}

TEST_F(LogChannels, RefuseASourceThatFollowsThem) {
    const Channel word = fixed("Word", second, {1, 2});
    const Channel bit =
        fixed("Bit", second, {1, 0}, [&](LogChannelInfo& info) { info.attachSource(word->info()); });
    bit->linkSource(*word);
    // Bit already follows word, so this would close a loop. The attachment is dropped without an
    // exception and word keeps no source.
    word->changeInfo([&](LogChannelInfo& info) { info.attachSource(bit->info()); });
    EXPECT_FALSE(word->info()->source());
}
