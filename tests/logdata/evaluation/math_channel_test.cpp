/*
 * Checks channels that are computed by a script from other channels. setScript() or a change in
 * something the script reads makes a channel stale, compile() brings it up to date and reports
 * errors, and readSamples() then fills blocks with the results. The tests change scripts, laps,
 * names and definitions between these steps, and in the last test during them, and check that
 * results match the current script and that unrelated channels are left alone.
 */
#include "logdata/evaluation/math_channel.h"

#include "logdata/script_test.h"

using namespace qtr;

using MathChannels = ScriptTest;

TEST_F(MathChannels, WaitForTheirContext) {
    host.context = nullptr;
    const auto channel = maths("Constant", "2i + 3i");
    EXPECT_TRUE(channel->needsCompile() && !channel->hasData());
    const MathParseResult status = channel->compile();
    EXPECT_EQ(std::pair(status.message, status.error.offset),
              std::pair(quor::String("Waiting for maths context..."), -1));
    // The attempt counts as done although it failed, so the channel is not compiled over and over;
    // setting a context makes the next compile() worthwhile.
    EXPECT_FALSE(channel->needsCompile());

    channel->setMathsContext(CountingHost::wholeLanguage());
    EXPECT_TRUE(channel->compile().ok);
    EXPECT_EQ(channel->info()->rate().kind, LogRateKind::Constant);
    SampleBlock block;
    block.resize(3, true);
    // A constant has exactly one sample, so reading from index 1 gives nothing, and reading from 0
    // gives one although the block has room for three.
    EXPECT_EQ(channel->readSamples(block, 1), 0u);
    ASSERT_EQ(channel->readSamples(block, 0), 1u);
    EXPECT_EQ(block.cells[0].tag, quor::TaggedNumber::Int64);
    // Setting the context again, or layers that are empty, does not make the channel stale.
    channel->setMathsContext(CountingHost::wholeLanguage());
    channel->setLayers({});
    EXPECT_FALSE(channel->needsCompile());
}

TEST_F(MathChannels, HaveNoSamplesWhileTheyAreWrong) {
    fixed("A", second, {1, 2});
    const auto channel = maths("Result", "'A'");
    channel->compile();
    channel->setScript("'A' + ");
    // The samples of the old script must be gone even before the new one is compiled.
    EXPECT_TRUE(valuesOf(channel).empty());
    // Offset 6 is the end of the text, where the second operand is missing.
    EXPECT_EQ(channel->compile().error.offset, 6);
    EXPECT_FALSE(channel->hasData());

    // The script parses, but its first value is acosh(0), outside the domain that starts at 1. The
    // error thus comes from evaluation, and compile() reports it afterwards.
    channel->setScript("acosh('A' - 1)");
    EXPECT_EQ(failureOf(channel), "Invalid value passed to acosh function");
    EXPECT_FALSE(channel->compile().ok);
    channel->setScript("acosh('A')");
    EXPECT_EQ(failureOf(channel), "");
    EXPECT_EQ(failureOf(maths("Other", "1", [](LogChannelInfo& info) { info.allowsMaths = false; })),
              "Maths is not allowed on this file");
}

TEST_F(MathChannels, FollowWhatTheyRead) {
    const auto top = maths("Top", "'Middle' + 1"), middle = maths("Middle", "integrate_sum('A') + lap()"),
               apart = maths("Apart", "sin(1)");
    // There is no channel A yet, so Top fails through Middle.
    EXPECT_FALSE(top->compile().ok);
    apart->compile();
    const Channel recorded = fixed("A", second, {1, 2, 3});
    // Tells the channels that failed for want of A to try again.
    recorded->notifyChanged();
    middle->compile();
    top->compile();
    // Channels are compiled from the bottom up, as Top takes its values from Middle.
    EXPECT_THAT(valuesOf(top), areNear({0, 2, 5}));

    setLaps({0, second, 3 * second});
    // Just the channel that uses lap() reacts directly; Top becomes stale when Middle is compiled
    // anew. The laps add 1, 2 and 2 to the three results.
    EXPECT_TRUE(middle->onLapsChanged() && !apart->onLapsChanged());
    middle->compile();
    EXPECT_TRUE(top->needsCompile() && !apart->needsCompile());
    top->compile();
    EXPECT_THAT(valuesOf(top), areNear({1, 4, 7}));

    recorded->changeInfo([](LogChannelInfo& info) { info.name = "B"; });
    recorded->notifyChanged();
    EXPECT_TRUE(middle->needsCompile() && top->needsCompile());
    EXPECT_FALSE(apart->onChannelNameChanged("cos"));
    // The name occurs in the script, if only as a function, and that is enough to make the channel
    // stale.
    EXPECT_TRUE(apart->onChannelNameChanged("sin") && apart->needsCompile());
}

TEST_F(MathChannels, RefuseToReadThemselves) {
    EXPECT_EQ(failureOf("'Result'"), "Recursive channel reference [Result]");
    const auto a = maths("A", "'B'"), b = maths("B", "'A'");
    EXPECT_EQ(a->compile().message, "Recursive channel reference [A]");
    EXPECT_FALSE(b->compile().ok);
    // Both channels of a ring count as compiled, or they would keep asking each other for a new
    // compile.
    EXPECT_FALSE(a->needsCompile() || b->needsCompile());

    // A script that reads nothing breaks the ring, after which A compiles again.
    b->setScript("7");
    b->compile();
    EXPECT_TRUE(a->compile().ok);
    b->setScript("'A'"); // A, which reads B, was up to date
    EXPECT_EQ(b->compile().message, "Recursive channel reference [B]");
    EXPECT_EQ(a->compile().message, "Recursive channel reference [A]");
}

TEST_F(MathChannels, TakeOverDefinitions) {
    fixed("A", second, {1, 2});
    const auto channel = maths("Result", "'A'");
    channel->compile();
    const auto definition = channel->info()->cloneBare();
    // updateDefinition() returns whether anything changed, so an identical copy gives false.
    EXPECT_FALSE(channel->updateDefinition(*definition));
    definition->format = "#.#";
    definition->maximum = 9;
    EXPECT_TRUE(channel->updateDefinition(*definition));
    // Format and limits affect how values are shown, not how they are computed, so no compile is
    // needed.
    EXPECT_FALSE(channel->needsCompile());
    EXPECT_EQ(channel->info()->formatter->format(1.0), "1.0");

    definition->isAdjustment = true;
    // The adjustment takes the place of the script and adds 0.001 to the samples of A.
    definition->adjustment = {.base = "A", .offset = 1e-3};
    EXPECT_TRUE(channel->updateDefinition(*definition));
    channel->compile();
    EXPECT_THAT(valuesOf(channel), areNear({1.001, 2.001}));
    EXPECT_FALSE(channel->updateDefinition(*definition));
    definition->name = "Renamed";
    EXPECT_TRUE(channel->updateDefinition(*definition));
    EXPECT_EQ(channel->name(), "Renamed");
}

TEST_F(MathChannels, DropWhatWasCompiledOfAnOldScript) {
    fixed("Constant", second, {1});
    const auto channel = maths("Result", "'Constant'");
    // Replaces the script at the moment its input is read. The result must then be 2, from the new
    // script, and not the 1 that was being read.
    source->onRead = [&](size_t) { channel->setScript("2"); };
    EXPECT_TRUE(channel->compile().ok);
    EXPECT_THAT(valuesOf(channel), areNear({2}));
}

TEST_F(MathChannels, HaveTheTimesOfAnIrregularChannel) {
    timed("A", {second, 2 * second, 4 * second}, {2, 2, 4});
    // Both scripts end at 8: 4 * 2 directly, and for the integral 2 * 1 s plus the mean of 2 and 4
    // over 2 s.
    for (const char* script : {"'A' * 2", "integrate('A')"}) {
        const auto channel = maths("Result", script);
        channel->compile();
        SampleBlock block;
        block.resize(9, true);
        // readSamples() returns how many samples it filled, here 2 of 9, so the unused rest is cut
        // off before comparing.
        block.truncate(channel->readSamples(block, 1));
        EXPECT_EQ(block.times, (std::vector{2 * second, 4 * second}));
        EXPECT_EQ(block.cells.back().toDouble(), 8);
        // Between two samples the earlier one is found.
        EXPECT_EQ(channel->findSample(3 * second), 1u);
        EXPECT_EQ(channel->sampleTime(0), second);
    }
}

TEST_F(MathChannels, ComputeWhatIsExpensiveOnce) {
    constexpr size_t count = 140'000; // more than a cache keeps in memory
    fixed("A", millisecond, valuesBy(count, std::identity()));
    // The sum of the differences gives A back, so sample n must be n.
    const auto channel = maths("Result", "integrate_sum(delta('A'))");
    channel->compile();
    MathChannelReader reader(channel);
    // The last value depends on all samples before it, so seeking there computes the whole
    // channel. Later reads have to come from the cache without touching the source.
    ASSERT_TRUE(reader.seekLast());
    EXPECT_EQ(reader.valueAtCursor().toDouble(), count - 1);
    EXPECT_EQ(valuesOf(channel), valuesBy(count, std::identity()));
    source->reads = 0;
    EXPECT_EQ(valuesOf(channel).size(), count);
    EXPECT_EQ(source->reads, 0);
    // Drops the computed samples, so the next value has to read the source again.
    channel->releaseEvaluation();
    EXPECT_EQ(MathChannelReader(channel).valueAtTime(second).toDouble(), 1000);
    EXPECT_GT(source->reads, 0);
}

TEST_F(MathChannels, MayFormLongChains) {
    fixed("Channel 0", second, {1, 2});
    fixed("Channel 1", second, {3, 5});
    std::vector<std::shared_ptr<LogChannelInfo>> definitions;
    std::array<double, 2> before{1, 2}, last{3, 5};
    for (int number = 2; number < 5000; ++number) {
        const auto info = std::make_shared<LogChannelInfo>();
        info->name = quor::String("Channel %0").arg(number);
        info->script = quor::String("'Channel %0' - 'Channel %1'").arg(number - 1).arg(number - 2);
        // Inserting at the front lists each channel before the two it reads, so the order of the
        // definitions is no help. Since each link reads two channels, computing both afresh at
        // each link would make the work grow exponentially.
        definitions.insert(definitions.begin(), info);
        // The values repeat after six channels, as in 1, 3, 2, -1, -3, -2, so they stay small;
        // channel 4999 equals channel 1 again.
        for (size_t sample = 0; sample < 2; ++sample)
            before[sample] = std::exchange(last[sample], last[sample] - before[sample]);
    }
    source->updateMathChannels(0, definitions);
    source->startChannels();
    EXPECT_THAT(valuesOf(source->findChannel("Channel 4999")), areNear({last[0], last[1]}));
}

TEST_F(MathChannels, CarryVariablesFromTheStartWhereverTheyAreRead) {
    fixed("A", 1, valuesBy(3000, [](double) { return 2; }));
    const auto channel = maths("Result", "$sum = if(sample_pos() == 0, 0, $sum); $sum += 'A'");
    channel->compile();
    // The variable carries over from sample to sample, so any position needs the run from the
    // start: time 2500 gives 2 * 2501 = 5002, and the jump back to 10 must give 22.
    for (const LogTime time : {2500, 10, 2999})
        EXPECT_EQ(MathChannelReader(channel).valueAtTime(time).toDouble(), 2 * (time + 1));
}

TEST_F(MathChannels, GiveEachBlockOfOneScriptWhileThatChanges) {
    fixed("A", millisecond, valuesBy(4000, std::identity()));
    const auto channel = maths("Result", "'A'");
    source->findsLimits = true;
    std::atomic<int> blocks = 0;
    std::vector<std::jthread> readers;
    for (unsigned thread = 0; thread < 8; ++thread) {
        // An ASSERT that fails in here ends just this reader; the HasFailure() checks below then
        // stop the main loop from waiting for blocks that no longer come.
        readers.emplace_back([&, first = thread * 400](const std::stop_token& stop) mutable {
            SampleBlock block;
            block.resize(1500, true);
            for (; !stop.stop_requested(); first = (first + 777) % 4000) {
                channel->compile();
                const size_t count = channel->readSamples(block, first);
                // Both scripts rise by 1 per sample, while their offsets differ by 10,000 from
                // round to round. A block mixed from two scripts would therefore show a jump.
                for (size_t index = 1; index < count; ++index)
                    ASSERT_EQ(block.cells[index].toDouble(), block.cells[0].toDouble() + double(index));
                blocks += count != 0;
            }
        });
    }
    for (int round = 1; round <= 60 && !HasFailure(); ++round) {
        channel->setScript(
            quor::String(round % 2 ? "'A' + %0" : "integrate_sum(delta('A')) + %0").arg(round * 10'000));
        // Waits for 0 to 7 more filled blocks, so that the script changes at varying stages of the
        // readers' work.
        for (const int wanted = blocks + round % 8; blocks < wanted && !HasFailure();)
            std::this_thread::yield();
    }
    // Destroying the jthreads asks them to stop and joins them, so nothing compiles or reads
    // beside the final checks.
    readers.clear();
    EXPECT_TRUE(channel->compile().ok);
    // The limits are found in the background and must be complete before they are compared. Round
    // 60 came last, so they run from 600,000 to 600,000 + 3999.
    LimitsScheduler::instance().waitUntilIdle();
    EXPECT_EQ(channel->info()->dataRange, (ChannelRange{600'000, 603'999}));
}
