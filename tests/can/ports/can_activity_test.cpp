/*
 * Tests what a CAN monitor shows and lets the user type: identifier filters, bit timings and the
 * rows made from captured records. The parsers are given texts and must either return the value or
 * refuse, for timings by naming the wrong field. For the rows, record() fills a ring capture, from
 * which CanActivity reads the newest records or a page while it keeps its position, filter and
 * count of skipped records between calls.
 */
#include "can/ports/can_activity.h"

#include "can/ports/can_timing_texts.h"
#include "can/ports/port_fixtures.h"
#include "support/temporary_folder.h"

using namespace quor;

namespace {

class BusActivity : public testing::Test {
  protected:
    /// Appends frames. Their times are their indices, and every second one has the identifier 1.
    void record(int count) {
        while (count-- > 0) {
            // The count is read anew for each frame, so a later call goes on where the last one
            // ended: after record(3000), the next time is 3000.
            const auto index = int64_t(capture->recordCount());
            capture->append(frameRecord(frameOf(index % 2), index));
        }
    }

    const TemporaryFolder folder;
    const std::shared_ptr<qcap::File> capture = std::make_shared<qcap::File>(qcap::FileOptions{
        qcap::FileOptions::Mode::Write, (folder.path / "ring").string(), 8 * qcap::blockSize});
    CanActivity activity;
};

} // namespace

TEST_F(BusActivity, FiltersAreTypedInHex) {
    // Up to 7FF an identifier is standard unless an "x" follows. From 800 on it can only be
    // extended, so the "x" may be left out.
    const std::pair<const char*, CanIdFilter> valid[] = {
        {" \t", {}},
        {"123", {CanId::standard(0x123)}},
        {" 0x123X", {CanId::extended(0x123)}},
        {"7fF", {CanId::standard(0x7FF)}},
        {"800", {CanId::extended(0x800)}},
        {"1FFFFFFF", {CanId::extended(0x1FFFFFFF)}},
    };
    for (const auto& [text, filter] : valid) EXPECT_EQ(parseCanIdFilter(text), filter) << text;
    // 20000000 is one more than 29 bits can hold, and 000000001 is refused for its nine digits
    // although its value is small.
    for (const char* text : {"0x", "x", "20000000", "000000001", "12G", "1x9", "-1", "1 2"})
        EXPECT_FALSE(parseCanIdFilter(text)) << text;
}

TEST_F(BusActivity, TimingsAreTypedAsPlainNumbers) {
    const CanBitTiming timing{500'000, 20'000'000, 87.5, 40};
    CanTimingTexts texts = formatCanTiming(timing);
    texts[0] = " 500000 ";
    EXPECT_EQ(std::get<CanBitTiming>(parseCanTiming(texts)), timing);
    const std::vector<const char*> mistakes[] = {{"", "500k", "0", "1000001", "-5"},
                                                 {"", "250000", "20000001"},
                                                 {"87,5", "100", "0", "nan"},
                                                 {"80%", "inf"}};
    // Only one field is wrong at a time, so the parser has to report exactly that index.
    // 20'000'000 is accepted in the valid texts, 20000001 isn't.
    for (size_t field = 0; field < texts.size(); ++field) {
        for (const char* text : mistakes[field]) {
            CanTimingTexts wrong = texts;
            wrong[field] = text;
            EXPECT_EQ(std::get<CanTimingMistake>(parseCanTiming(wrong)).field, field) << text;
        }
    }
}

TEST_F(BusActivity, RowsTellEveryKindOfRecord) {
    const auto rowOf = [](const ByteList& record) {
        const auto [time, direction, id, data] = CanActivity::rowOf(qcap::Record::read(record).value());
        return (time + "|" + direction + "|" + id + "|" + data).toUtf8();
    };
    EXPECT_EQ(rowOf(frameRecord(frameOf(0x12, {1, 0xAB}), 1'000'050, qcap::RecordKind::Sent)),
              "1.000050|TX|012|01 AB");
    EXPECT_EQ(rowOf(frameRecord(frameOf(0x60000012, {0, 0}))),
              "0.000000|RX|00000012x|RTR, requested length 2");
    EXPECT_EQ(rowOf(frameRecord(frameOf(1, ByteList(9)))), "0.000000|RX|001|FD: 00 00 00 00 00 00 00 00 00");
    EXPECT_EQ(rowOf(frameRecord(frameOf(CanId::errorFlag))), "0.000000|RX|000|CAN error frame");
    // A standard identifier can't be 0x800, so the row shows no identifier and gives only the
    // record's size.
    EXPECT_EQ(rowOf(frameRecord(frameOf(0x800, {1}))), "0.000000|RX||Record with 1 bytes");
    ByteList note;
    // Longer texts are cut to 512 characters.
    const ByteList text(600, 'a');
    const qcap::Bytes piece = text;
    qcap::appendCaptureRecord(note, {0, qcap::RecordKind::ReceiveError, qcap::textTag}, {&piece, 1});
    EXPECT_EQ(rowOf(note), "0.000000|Error||" + std::string(512, 'a'));
}

TEST_F(BusActivity, ABusyBusIsFollowedInJumpsThatAreCounted) {
    record(3000);
    EXPECT_TRUE(activity.readNewest(capture));
    EXPECT_EQ(activity.skipped(), 0u);
    EXPECT_FALSE(activity.readNewest(capture));
    record(10'000);
    activity.readNewest(capture);
    // Of the 10'000 records since the last call only the newest 2048 are read, which skips 7952.
    // The rows keep the last 1536 of them.
    EXPECT_EQ(activity.skipped(), 10'000u - 2048);
    EXPECT_EQ(activity.rows().size(), 1536u);
    EXPECT_EQ(activity.rows().back()[0], "0.012999");

    // The capture is cleared, and has more records than before when it is read again.
    capture->reset();
    // One more than the 13'000 from before, so the count alone looks like a single new record.
    // That skipped() falls back to 0 shows that the reset was noticed.
    record(13'001);
    activity.readNewest(capture);
    EXPECT_EQ(activity.rows().size(), 1536u);
    EXPECT_EQ(activity.skipped(), 0u);
    capture->reset();
    EXPECT_TRUE(activity.readNewest(capture));
    EXPECT_TRUE(activity.rows().empty());
}

TEST_F(BusActivity, AFilterPicksFromTheSameRecords) {
    record(4000);
    activity.setFilter({CanId::standard(1)});
    activity.readNewest(capture);
    // The filter is applied after the newest 2048 records are picked, and every second one
    // matches.
    EXPECT_EQ(activity.rows().size(), 1024u);
    activity.reset();
    // A page covers 1536 records, here 1536 to 3071. Half of them match, the first being 1537, so
    // the filter has outlived reset().
    activity.readPage(capture, 1536);
    EXPECT_EQ(activity.rows().size(), 768u);
    EXPECT_EQ(activity.rows().front()[0], "0.001537");
}
