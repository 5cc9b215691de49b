/*
 * Records logs, saves them in a temporary folder, cuts a time range and a choice of channels out
 * of them, and compares the part with the whole. A test first records everything into stored,
 * since open() saves it and reads the saved file; cut() then writes the part to a second path and
 * opens that, and may be called repeatedly. Times in a part count from its own start, so
 * comparisons with the whole add that start.
 */
#include "logdata/files/range_export.h"

#include <map>

#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "framework/services/files.h"
#include "framework/services/work_progress.h"
#include "logdata/channels/sample_block.h"
#include "logdata/files/stf_channel_reader.h"
#include "logdata/stf/file.h"
#include "logdata/stf/stored_log.h"
#include "support/temporary_folder.h"

using namespace qtr;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr LogTime ms = 1'000'000;

class RangeExportTest : public testing::Test {
  protected:
    void open() {
        ASSERT_EQ(stored.session.saveFile(path("log.stf")), 0u);
        file.open(path("log.stf"), Velmora5::FileReading::AsNeeded);
    }
    void cut(std::vector<quor::String> channels, LogTime start, LogTime end) {
        stf::exportRange(file,
                         {.path = path("cut.stf"), .channels = std::move(channels), .range = {start, end}},
                         progress);
        // The part is still open when a later cut() writes to the same path, and so it is read
        // whole, unlike the source file, which is read as needed.
        part.open(path("cut.stf"), Velmora5::FileReading::Whole);
    }
    quor::String path(const char* name) const { return (folder.path / name).string(); }

    /// Returns the values of an output's samples by their times.
    static std::map<LogTime, double> samplesOf(const stf::File& log, const quor::String& name) {
        // The name must exist in the log, as the result of the search is dereferenced unchecked.
        const stf::Output& output = *log.findOutput(name);
        StfChannelReader reader(log);
        reader.restart();
        SampleBlock block{.layout = output.info->rawSampleLayout()};
        block.resize(10'000, true);
        // The block is shortened to the number of samples that were read before it is converted,
        // so that unused cells don't turn into samples.
        block.truncate(reader.readSamples(*output.upstream()->source(), block, 0));
        output.info->convertBlock(block);
        std::map<LogTime, double> samples;
        for (size_t index = 0; index < block.size(); ++index)
            samples[reader.sampleTime(*output.upstream()->source(), index)] =
                realOfSample(block.cells[index]);
        return samples;
    }
    // Lists stored outputs before maths channels, whatever order they were chosen in.
    std::vector<std::string> namesInPart() const {
        std::vector<std::string> names;
        for (const auto& output : part.outputs) names.push_back(output->info->name.toUtf8());
        for (const auto& channel : part.maths.channels) names.push_back(channel->name.toUtf8());
        return names;
    }

    const TemporaryFolder folder;
    StoredLog stored{EQUIP_XQ1, 10'000};
    stf::File file, part;
    quor::WorkProgress progress;
};

} // namespace

TEST_F(RangeExportTest, SamplesKeepTheirValuesAndPlaces) {
    // Periods in microseconds. Several of them, such as 110'000 and 333'333, aren't multiples of
    // one another, so their samples rarely fall on a common time.
    const int32_t periods[] = {500, 1000, 10'000, 70'000, 110'000, 130'000, 333'333, 999'999, 1'000'000};
    std::vector<quor::String> names;
    for (const int32_t period : periods) {
        names.push_back(std::to_string(period));
        stored.record(names.back().toUtf8(), period, countTo<uint16_t>(size_t(10'000'000 / period)));
        // These channels hold nine seconds of samples instead of ten, and an offset is set on the
        // data item that was added last, which is theirs.
        names.push_back("late " + std::to_string(period));
        stored.record(names.back().toUtf8(), period, countTo<double>(size_t(9'000'000 / period)));
        stored.log.getItem(TID_DATA, stored.log.itemCount(TID_DATA) - 1u)
            .insertValueT<int64_t>(VID_RATE_OFFSET_64, 777);
    }
    std::vector<uint32_t> times;
    // Gives uneven gaps from 1 to 187 ms: 3, 97, 284, 409 and so on.
    for (uint32_t time = 3; time < 10'000; time += time % 7 * 31 + 1) times.push_back(time);
    names.insert(names.end(), {"event", "twin"});
    stored.stamp({stored.record("event", StoredLog::variable, countTo<int32_t>(times.size())),
                  stored.record("twin", StoredLog::variable, countTo<float>(times.size()))},
                 times);
    open();

    // Bounds can lie outside the log, be equal or be reversed. The checks sort them and clamp them
    // to the log, so 4001 to 2503 is judged like 2503 to 4001, and -5 to 100 like 0 to 100.
    for (const auto& [from, to] : {std::pair(0, 10'000),
                                   {2503, 4001},
                                   {1, 2},
                                   {9990, 20'000},
                                   {-5, 100},
                                   {4001, 2503},
                                   {5000, 5000},
                                   {20'000, 30'000}}) {
        cut(names, from * ms, to * ms);
        // The channel "1000" has one sample per millisecond, and its values count from 0, so the
        // first value in the part is the part's start in milliseconds.
        const LogTime start =
            part.runTime() == file.runTime() ? 0 : samplesOf(part, "1000").begin()->second * double(ms);
        // The part may begin earlier and end later than asked, but mustn't be narrower.
        EXPECT_LE(start, std::clamp(std::min(from, to), 0, 10'000) * ms);
        EXPECT_GE(start + part.runTime(), std::clamp(std::max(from, to), 0, 10'000) * ms);
        for (const quor::String& name : names) {
            SCOPED_TRACE(name + " from " + std::to_string(from));
            const std::map<LogTime, double> all = samplesOf(file, name), some = samplesOf(part, name);
            for (const auto& [time, value] : some) {
                // Stops the test here, because at() would throw for a time that the whole log
                // doesn't have.
                ASSERT_TRUE(all.contains(time + start)) << time;
                EXPECT_EQ(all.at(time + start), value);
            }
            // The loop above shows that the part adds no samples of its own; this shows that it
            // loses none between its ends. It may hold more than those.
            const auto first = all.lower_bound(start), last = all.lower_bound(start + part.runTime());
            EXPECT_GE(std::ssize(some), std::distance(first, last));
        }
    }
}

TEST_F(RangeExportTest, ARangeEndsWithWholePeriods) {
    stored.record("slow", 100'000, countTo<uint8_t>(100));
    stored.record("fast", 10'000, countTo<uint16_t>(1000));
    open();
    // Both ends move outwards to whole periods of the slow channel, 200 and 800 ms, which makes
    // 600 ms. The first slow sample is therefore number 2, and the fast one at 590 ms was at 790
    // ms, so its value is 79.
    cut({"slow", "fast"}, 250 * ms, 740 * ms);
    EXPECT_EQ(part.runTimeMs, 600u);
    EXPECT_EQ(samplesOf(part, "slow").at(0), 2);
    EXPECT_EQ(samplesOf(part, "fast").at(590 * ms), 79);
}

TEST_F(RangeExportTest, ChosenChannelsBringTheirInputs) {
    SetupItemAdaptor speed = stored.record("Speed", 10'000, countTo<uint16_t>(1000));
    stored.record("Oil", 10'000, countTo<uint16_t>(1000));
    stored.record("Gear", 10'000, countTo<uint16_t>(1000));
    SetupItemAdaptor slip = stored.append(TID_OUTPUT, "Slip");
    slip.createReference(1, VID_NAME, stored.log.getItem(TID_OUTPUT, 0));
    // These channels name their inputs in their scripts, whereas Slip holds a reference. Double
    // thus needs Ratio and, through it, Gear.
    for (const auto& [name, script] :
         {std::pair("Ratio", "'Gear' / 2"), {"Double", "'Ratio' * 2"}, {"Other", "1"}})
        stored.append(TID_MATHS, name).setString(VID_LONG_VARSTR, script);
    open();
    cut({"Slip"}, 0, file.runTime());
    EXPECT_THAT(namesInPart(), ElementsAre("Speed", "Slip"));
    EXPECT_EQ(part.sources.size(), 1u);
    EXPECT_EQ(samplesOf(part, "Slip").size(), 1000u);
    cut({"Double"}, 0, file.runTime());
    EXPECT_THAT(namesInPart(), ElementsAre("Gear", "Ratio", "Double"));
    cut({}, 0, file.runTime());
    EXPECT_THAT(namesInPart(), IsEmpty());
}

TEST_F(RangeExportTest, MarkersInTheRangeMoveWithIt) {
    stored.record("slow", 200'000, countTo<uint8_t>(50));
    for (const uint32_t time : {150u, 450u, 1000u, 9000u}) {
        SetupItemAdaptor mark = stored.log.appendItem(TID_LAPMARK);
        mark.insertValueT<uint32_t>(VID_RUNTIME, time);
        mark.insertValueT<uint8_t>(VID_LMCODE, time == 150 ? 60 : 70);
    }
    open();
    const auto times = [this] {
        std::vector<LogTime> found;
        for (const LogMarker& marker : part.markers()) found.push_back(marker.time / ms);
        return found;
    };
    cut({"slow"}, 200 * ms, 1000 * ms);
    // The marker at 150 ms lies before the range and is dropped. The others move by 200 ms, and
    // the one at 1000 ms shows that the end belongs to the range.
    EXPECT_THAT(times(), ElementsAre(250, 800));
    // This is the code of the marker that was dropped, so the part must keep the start code of the
    // whole log.
    EXPECT_EQ(part.lapStartCode(), 60);
    cut({"slow"}, 0, file.runTime());
    EXPECT_THAT(times(), ElementsAre(150, 450, 1000, 9000));
}

TEST_F(RangeExportTest, TimesMayStandBesideTheLog) {
    SetupItemAdaptor event = stored.record<uint16_t>("event", StoredLog::variable, {1, 2, 3});
    stored.stamp({event}, {1000, 2000, 8000});
    // The channel of times is copied to the root before the log's own is removed, and the event
    // then refers to the copy. The export has to find times that aren't among the log's channels.
    SetupItemAdaptor times =
        VM5_copyItem(stored.log.getItem(TID_CHANNEL, 0).storeItem(), stored.session.root());
    stored.log.setItemCount(TID_CHANNEL, 0);
    event.createReference(RID_TIME_INDEX, VID_NAME, times);
    open();
    cut({"event"}, 1000 * ms, 3000 * ms);
    EXPECT_THAT(samplesOf(part, "event"), ElementsAre(std::pair(0, 1), std::pair(1000 * ms, 2)));
}

TEST_F(RangeExportTest, LoggersThatCountTheirInputsKeepThemAll) {
    // Needs another type of logger than stored has, so it saves its own log under the name that
    // open() would use.
    StoredLog counted(EQUIP_XQ99);
    for (int input = 0; input < 45; ++input)
        counted.record("In " + std::to_string(input), 10'000, countTo<uint16_t>(10));
    ASSERT_EQ(counted.session.saveFile(path("log.stf")), 0u);
    file.open(path("log.stf"), Velmora5::FileReading::AsNeeded);
    cut({"In 40"}, 0, file.runTime());
    const stf::Source& source = *part.findOutput("In 40")->upstream()->source();
    EXPECT_TRUE(source.info->input.isCan);
    // Of the 450 recorded samples, only the 10 of the chosen input are written.
    EXPECT_EQ(part.totalSamples(), 10u);
}

TEST_F(RangeExportTest, NothingIsWrittenWhenItIsCancelled) {
    stored.record("slow", 200'000, countTo<uint8_t>(50));
    open();
    // Cancelled before the export begins, so cut() throws before it gets to open a part, and not
    // even an incomplete file may remain.
    progress.cancel();
    EXPECT_THROW(cut({"slow"}, 0, 1000 * ms), quor::OperationAbortedException);
    EXPECT_FALSE(quor::pathExists(path("cut.stf")));
}
