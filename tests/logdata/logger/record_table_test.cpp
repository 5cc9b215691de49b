/*
 * Tests how a table of log records is derived from a setup, written back into it, and used to
 * extract a reduced setup for reading logs. The tests fill a small setup with inputs and CAN
 * signals, let `build` store the schedule, gauges, masks and rates, and compare these with the
 * records. Constructing a RecordTable directly leaves the setup as it was, so tests of stored
 * items have to call `build` first. Two tests check against Python, one by replaying the schedule
 * and one by encoding signals. Both suite names stand for one fixture.
 */
#include <bit>
#include <random>

#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "logdata/logger/log_setup_extractor.h"
#include "logdata/logger/logger_store.h"
#include "logdata/logger/record_table_builder.h"
#include "logdata/python_output.h"
#include "setup/model/channel_items.h"

using quor::CanEndian;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

class RecordTables : public testing::Test, protected LoggerStore {
  protected:
    RecordTable build(CanLogging mode = CanLogging::Messages) { return RecordTableBuilder(root).build(mode); }

    // Rates are indexes, not frequencies, and a lower one is faster: 0 is 1000 Hz, 4 is 50 Hz and
    // 9 is 1 Hz.
    static std::vector<std::pair<int, int>> idsAndRates(const RecordTable& table) {
        std::vector<std::pair<int, int>> found;
        for (const LogRecord& record : table.records()) found.emplace_back(record.id, record.rate);
        return found;
    }
    /// Returns the record id and the channel name of each "LOG" gauge.
    std::vector<std::pair<int, std::string>> logGauges() const {
        std::vector<std::pair<int, std::string>> found;
        for (const Item& gauge : screen.childRange(TID_GAUGE)) {
            if (gauge.getUtf8String(VID_NAME) != "LOG") continue;
            // The gauge refers to its channel under the record id, so the id is read from the
            // reference item and then used to fetch the channel. VID_LOG_INDEX has only the low
            // byte of it: 0x1101 gives 1.
            const auto id = uint16_t(gauge.getItem(TID_REFERENCE, 0).getInteger(VID_RID));
            EXPECT_EQ(gauge.getInteger(VID_GAUGE), 10u);
            EXPECT_EQ(gauge.getInteger(VID_LOG_INDEX), id % 256u);
            found.emplace_back(id, gauge.getReference(id).getUtf8String(VID_NAME));
        }
        return found;
    }
    static std::vector<std::string> names(const Item& parent, uint16_t tid) {
        std::vector<std::string> found;
        for (const Item& child : parent.childRange(tid)) found.push_back(child.getUtf8String(VID_NAME));
        return found;
    }
};

using LogSetups = RecordTables;

} // namespace

TEST_F(RecordTables, ListTheFastestFirstInEachStep) {
    // Without records, the schedule still has one step (0xFF) and the end mark (0xFFFF).
    EXPECT_THAT(build().schedule(), ElementsAre(0xFF, 0xFFFF));
    EXPECT_EQ(build().runTime().count(), 0);
    EXPECT_EQ(logger.getInteger(VID_MILLISECS), 1u);
    addInput(TID_A2D, 1, 12);
    addInput(TID_A2D, 2, 8);
    // Input 2 at rate 8 (2 Hz) sets the step to 500 ms and comes in both steps. Input 1 comes in
    // one of the two, thus once a second, and after 0x102 because it is slower.
    EXPECT_THAT(build().schedule(), ElementsAre(0x102, 0x101, 0xFF, 0x102, 0xFF, 0xFFFF));
    EXPECT_EQ(logger.getInteger(VID_MILLISECS), 500u);
}

TEST_F(RecordTables, HaveEachChannelAsOftenAsItsRateAsks) {
    // The fixed seed gives the same 200 cases in each run. A case has the rates of up to five
    // inputs, the step in milliseconds and the bytes of the schedule.
    std::mt19937 random(1);
    std::string script = "cases = [\n";
    for (int round = 0; round < 200; ++round) {
        LoggerStore store;
        script += "([";
        for (int number = 0, count = 1 + int(random() % 5); number < count; ++number)
            script +=
                std::to_string(store.addInput(TID_A2D, number, int(random() % 10)).getInteger(VID_ABS_RATE)) +
                ",";
        RecordTableBuilder(store.root).build(CanLogging::Messages);
        script += "], " + std::to_string(store.logger.getInteger(VID_MILLISECS)) + ", [";
        for (const char byte : store.logger.getBytes(VID_DATA)) script += std::to_string(uint8_t(byte)) + ",";
        script += "]),\n";
    }
    // The script reads the bytes as little-endian 16-bit words and repeats the schedule for two
    // seconds. 0xFF moves the clock on by a step, and other words note the current time. An input
    // at rate 3 (100 Hz) must come at 0, 10, 20 and so on up to 1990 ms, also where the schedule
    // starts again.
    EXPECT_EQ(pythonOutput(script + R"(]
import struct
hertz = [1000, 500, 200, 100, 50, 20, 10, 5, 2, 1]
for rates, step, data in cases:
    *words, last = struct.unpack("<%dH" % (len(data) // 2), bytes(data))
    assert (words[-1], last) == (0xFF, 0xFFFF)
    now, times = 0, {}
    while now < 2000:
        for word in words:
            if word == 0xFF: now += step
            else: times.setdefault(word, []).append(now)
    assert times == {0x100 + n: list(range(0, 2000, 1000 // hertz[r])) for n, r in enumerate(rates)}, rates
print(len(cases))
)")
                  .str(),
              "200\n");
}

TEST_F(RecordTables, NumberEachKindOfSource) {
    addInput(TID_UBLOX_GPS_SOURCE, 3, 6).setInteger(VID_BYTE_LENGTH, 4);
    addInput(TID_DUDAZ_CAN_SOURCE, 7, 5).setInteger(VID_CAN_PORT, 1);
    addInput(TID_DUDAZ_CAN_SOURCE, 7, 5).setInteger(VID_CAN_PORT, 0);
    addInput(TID_DUDAZ_CAN_SOURCE, 8, 5);
    addInput(TID_SPEED_SSR, 1, 9);
    addInput(TID_A2D, 2, 9);
    addInput(TID_A2D, 3, 9).deleteValue(VID_ABS_RATE);
    addInput(TID_SOURCE, 4, 9);
    addInput(TID_SOURCE, 5, 9).deleteValue(VID_IDNUM);
    addSignal("Wide", 1, 0x10, {8, 24}, 3);
    addSignal("Narrow", 0, 0x10, {0, 8}, 4);
    addSignal("Far", 2, 0x10, {0, 8}, 4);
    addSignal("Unplaced", 0, 0x11, {0, 8}, 8).deleteValue(VID_CAN_DBC_START_BIT);

    // Constructing the table must not write to the setup. Comparing the bytes of the whole session
    // also catches changes to items that the test doesn't look at.
    const std::vector<char> before = session.toBytes();
    const RecordTable table(root, CanLogging::Messages);
    EXPECT_EQ(session.toBytes(), before);
    // The ids of whole messages are 0x1000, plus 0x800 on bus 1, plus 0x100 for each byte after
    // the first, plus an index: 4 bytes on bus 1 with index 1 give 0x1B01. "Unplaced" has no start
    // bit to find its bytes in a message, so it has a record of its own, 0x300.
    EXPECT_THAT(idsAndRates(table),
                ElementsAre(Pair(0x300, 8), Pair(0x1100, 4), Pair(0x1B01, 3), Pair(0x504, 9), Pair(0x102, 9),
                            Pair(0x201, 9), Pair(0x907, 5), Pair(0x807, 5), Pair(0x3303, 6)));
    // Each term is bytes times hertz. The 4 bytes of "Wide" at rate 3 (100 Hz) give 400, and three
    // records of 2 bytes at rate 9 (1 Hz) give 6. The sum is 630, and the run time is rounded down
    // to 332881.
    EXPECT_EQ(table.bytesPerSecond(), 2u * 2 + 2 * 50 + 4 * 100 + 3 * 2 + 2 * 2 * 20 + 4 * 10);
    EXPECT_EQ(table.runTime().count(), 209715200 / 630);

    // Now each signal has a record, in the order of the buses and not of their creation, so
    // "Narrow" comes before "Wide". "Far" on bus 2 has one too, although its message had none
    // above.
    EXPECT_THAT(idsAndRates(build(CanLogging::Signals)),
                ElementsAre(Pair(0x300, 4), Pair(0x301, 8), Pair(0x302, 3), Pair(0x303, 4), Pair(0x504, 9),
                            Pair(0x102, 9), Pair(0x201, 9), Pair(0x907, 5), Pair(0x807, 5)));
    EXPECT_THAT(logGauges(), ElementsAre(Pair(0x300, "Narrow"), Pair(0x301, "Unplaced"), Pair(0x302, "Wide"),
                                         Pair(0x303, "Far")));
    // The same setup gave nine records with the former display type.
    display.insertValueT<uint16_t>(VID_DISPLAY_TYPE, DISPLAY_FZ10);
    EXPECT_EQ(build().records().size(), 6u);
}

TEST_F(RecordTables, HoldAMessageOnceAtItsFastestRate) {
    // "First" covers byte 2. "Second" is big-endian with its lowest bit at 56, so it covers bytes
    // 7 and 6. Byte 0 is added to these three for an even count, which gives the mask 0b11000101
    // and, with 4 bytes, the id 0x1300. The record takes rate 2, the faster of 7 and 2.
    const Item first = addSignal("First", 0, 0x10, {16, 8}, 7);
    Item second = addSignal("Second", 0, 0x10, {56, 16, CanEndian::Big}, 2);
    // These act as leftovers of an earlier build. A build has to clear them, because only the
    // first source of a message carries its mask and index.
    second.insertValueT<uint32_t>(VID_BYTE_MASK, 3);
    second.insertValueT<uint8_t>(VID_LOG_INDEX, 3);
    addSignal("Unlogged", 0, 0x10, {32, 8}, -1);
    // "Page 5" shares the record of "Page 3", since both have multiplex index 1, and so has no
    // gauge. The names count the sources already on the bus, hence the start at 3. The mask 0b1010
    // is byte 1 with the multiplexer and byte 3 with the signal.
    for (const uint32_t index : {1, 2, 1}) {
        Item multiplexed =
            addSignal("Page " + std::to_string(bus(0).itemCount(TID_SOURCE)), 0, 0x10, {24, 8}, 9);
        multiplexed.insertValueT<uint32_t>(VID_CAN_DBC_MULTIPLEX_INDEX, index);
        multiplexed.insertValueT<uint8_t>(VID_CAN_MULTIPLEX_START_BIT, 8);
    }
    addSignal("Diagnosis", 0, 0x10, {0, 16}, 9).insertValueT<uint8_t>(VID_OBDII_PID, 12);
    // With its output disabled, the source still has its record, 0x1103, but no gauge shows it.
    display.findChild(TID_OUTPUT, "Diagnosis").insertValueT<uint8_t>(VID_ENABLED, 0);

    // The second round starts from what the first one wrote, and must neither add gauges nor
    // change ids.
    for (int round = 0; round < 2; ++round) {
        EXPECT_THAT(idsAndRates(build()),
                    ElementsAre(Pair(0x1300, 2), Pair(0x1101, 9), Pair(0x1102, 9), Pair(0x1103, 9)));
        EXPECT_THAT(logGauges(),
                    ElementsAre(Pair(0x1300, "First"), Pair(0x1101, "Page 3"), Pair(0x1102, "Page 4")));
    }
    EXPECT_EQ(first.getInteger(VID_BYTE_MASK), 0b1100'0101u);
    EXPECT_EQ(first.getInteger(VID_ABS_RATE), 2u);
    EXPECT_EQ(bus(0).findChild(TID_SOURCE, "Page 4 Source").getInteger(VID_BYTE_MASK), 0b1010u);
    EXPECT_FALSE(second.hasValue(VID_BYTE_MASK) || second.hasValue(VID_LOG_INDEX));
}

TEST_F(RecordTables, HaveARecordForEachObdiiParameterOfAControlUnit) {
    // All four signals have the same CAN id, so mode and parameter tell the records apart. "Oil"
    // and "Oil Sensor" agree in both and share one, while "Oil Limit" has the same parameter but
    // another mode.
    for (const auto& [name, mode, pid] : {std::tuple("Gearbox", 0x22, 0x1101),
                                          {"Oil", 0x22, 0x1102},
                                          {"Oil Sensor", 0x22, 0x1102},
                                          {"Oil Limit", 0x21, 0x1102}}) {
        Item source = addSignal(name, 0, 0x7E8, {24, 8}, 6);
        source.insertValueT<uint16_t>(VID_EXTENDED_OBDII_PID, uint16_t(pid));
        source.insertValueT<uint8_t>(VID_OBDII_MODE, uint8_t(mode));
    }
    EXPECT_THAT(idsAndRates(build()), ElementsAre(Pair(0x1100, 6), Pair(0x1101, 6), Pair(0x1102, 6)));
    EXPECT_THAT(logGauges(),
                ElementsAre(Pair(0x1100, "Gearbox"), Pair(0x1101, "Oil"), Pair(0x1102, "Oil Limit")));
}

TEST_F(RecordTables, LeaveOutWhatWouldShareARecord) {
    // Ids 0 to 257 are 258 messages, two more than the 256 indexes that fit in the low byte of a
    // record id. The warning counts messages, not signals: two are left out, but with three
    // signals, as 257 has a second one.
    for (uint32_t id = 0; id <= 257; ++id) addSignal("Signal " + std::to_string(id), 0, id, {0, 16}, 9);
    addSignal("Signal of the last message", 0, 257, {0, 8}, 9);
    addSignal("Far", 2, 1, {0, 16}, 9);
    // Input 0x101 plus 0x100 and wheel 1 plus 0x200 would both be record 0x201, so only one can
    // stay. 0xFEFF plus 0x100 would be 0xFFFF, the end mark of the schedule. With 256 messages and
    // the one input, 257 records remain.
    addInput(TID_A2D, 0x101, 9);
    addInput(TID_SPEED_SSR, 1, 9, "Wheel");
    addInput(TID_A2D, 0xFEFF, 9, "Last");
    const RecordTable table = build();
    EXPECT_EQ(table.records().size(), 257u);
    EXPECT_THAT(table.warnings(),
                ElementsAre("Port 1: Too many CAN messages have a log rate. Not logged: 2",
                            "Inputs: Too many have a log rate. Not logged: 2",
                            "Port 3: The logger doesn't take this port. Signals that aren't logged: 1"));
    for (const uint16_t index : {256, 257, 258}) {
        EXPECT_FALSE(bus(0).getItem(TID_SOURCE, index).hasValue(VID_LOG_INDEX));
        EXPECT_TRUE(table.leavesOut(bus(0).getItem(TID_SOURCE, index).storeItem()));
    }
    EXPECT_FALSE(table.leavesOut(bus(0).getItem(TID_SOURCE, 255).storeItem()));
}

TEST_F(RecordTables, LeaveOutWhatLiesBeyondTheEighthByte) {
    // The eighth byte ends at bit 63. "Far" starts beyond it, and "Across" starts before it but
    // runs from bit 56 to 71. "Far" must not speed up the record that it would have shared: this
    // keeps rate 9 from "Near".
    addSignal("Far", 1, 0x10, {96, 16}, 2).insertValueT<uint16_t>(VID_CAN_DBC_START_BIT_16, 320);
    addSignal("Near", 1, 0x10, {0, 16}, 9);
    addSignal("Across", 1, 0x11, {56, 16}, 9);
    const RecordTable table = build();
    EXPECT_THAT(idsAndRates(table), ElementsAre(Pair(0x1900, 9)));
    EXPECT_THAT(table.warnings(),
                ElementsAre("Port 2: The logger takes the first 8 bytes of CAN messages. Signals that aren't "
                            "logged: 2"));
    const LogSetupExtractor extractor(session.root(), CanLogging::Messages);
    EXPECT_THAT(names(Item(extractor.session().root()).getItem(EQUIP_EXTERNAL, 1), TID_SOURCE),
                ElementsAre("Near Source"));
}

TEST_F(RecordTables, NeedADisplayWithItsFirstScreen) {
    // `build` has to place gauges, so it throws if the screen has no number or the display is
    // gone. Constructing the table places nothing and just finds no records.
    screen.deleteValue(VID_IDNUM);
    EXPECT_THROW(build(), quor::Exception);
    display.remove();
    EXPECT_THROW(build(), quor::Exception);
    EXPECT_THAT(RecordTable(root, CanLogging::Messages).records(), IsEmpty());
}

TEST_F(RecordTables, MaskTheBytesThatAnotherProgramEncodesTo) {
    // Each signal is encoded alone with all its bits set, so the bytes that aren't zero are those
    // it touches, and overlapping signals do no harm. The start bit is printed as that of the
    // lowest bit for both byte orders.
    std::stringstream frames = pythonOutput(R"(
import canmatrix, random
random.seed(1)
for _ in range(500):
    signals = []
    for _ in range(random.randint(1, 3)):
        size = random.randint(1, 33)
        signals.append(canmatrix.Signal("s", start_bit=random.randint(0, 64 - size), size=size,
                                        is_little_endian=random.random() < 0.5, is_signed=False))
    frames = [canmatrix.Frame("f", size=8, signals=[s]).signals_to_bytes({"s": 2 ** s.size - 1}) for s in signals]
    print(sum(1 << byte for byte in range(8) if any(frame[byte] for frame in frames)), len(signals))
    for s in signals: print(s.get_startbit(bit_numbering=1, start_little=True), s.size, int(s.is_little_endian))
)");
    int count = 0;
    // The loop ends when reading fails at the end of the output. If the script printed nothing, no
    // check in the loop would run, which is why the count is checked afterwards.
    for (uint32_t touched = 0, signalCount = 0; frames >> touched >> signalCount; ++count) {
        CanDbcMessage message;
        message.signals.resize(signalCount);
        for (CanDbcData& signal : message.signals)
            frames >> signal.startBit >> signal.length >> signal.isLittleEndian;
        const CanByteMask bytes = canMessageByteMask(message);
        // The three checks together allow the touched bytes and at most one more, to make the
        // count even: 3 touched bytes give 4, and 4 stay 4.
        EXPECT_EQ(bytes.mask & touched, touched);
        EXPECT_EQ(bytes.count, (std::popcount(touched) + 1) / 2 * 2);
        EXPECT_EQ(bytes.count, std::popcount(bytes.mask));
    }
    EXPECT_EQ(count, 500);
}

TEST_F(LogSetups, KeepOnlyWhatALogNeeds) {
    // Of all screens, with these two, the log's setup may keep just one.
    display.appendItem(TID_SCREEN_PAGES).insertValueT<uint16_t>(VID_IDNUM, 3);
    display.appendItem(TID_SCREEN_PAGES);
    const uint16_t shownTids[] = {TID_BITMAP, TID_FONT_TABLE, TID_BITMAP_SEL, TID_ERROR_STRING,
                                  TID_ON_CHANGE};
    for (const uint16_t tid : shownTids) display.appendItem(tid);
    // An output that reads an alarm or nothing is dropped, while one that reads a table function
    // stays. "Old" belongs to a bus, but has to turn up in the display together with its scalar.
    // "Oil" stays although its rate is -1.
    addOutput(display, "Alarm", add(display, TID_ALARM, "Logic"));
    addOutput(display, "Bare", {});
    addOutput(display, "Sourceless", add(display, TID_FUNCTION, "Table"));
    addOutput(bus(1), "Old", add(bus(1), TID_SCALAR, "Old Scalar"));
    addSignal("Oil", 0, 0x10, {0, 8}, -1);

    const std::vector<char> before = session.toBytes();
    const LogSetupExtractor extractor(session.root(), CanLogging::Signals);
    EXPECT_EQ(session.toBytes(), before);
    const TemporaryFolder folder;
    extractor.save((folder.path / "log.stu").string());
    Velmora5::Session saved;
    ASSERT_EQ(saved.openFile((folder.path / "log.stu").string()), 0u);

    const Item kept = Item(saved.root()).getItem(EQUIP_JW24, 0);
    EXPECT_EQ(kept.itemCount(TID_SCREEN_PAGES), 1);
    for (const uint16_t tid : shownTids) EXPECT_EQ(kept.itemCount(tid), 0);
    EXPECT_EQ(kept.itemCount(TID_ALARM), 0);
    EXPECT_THAT(names(kept, TID_OUTPUT), ElementsAre("Sourceless", "Oil", "Old"));
    EXPECT_THAT(names(kept, TID_SCALAR), ElementsAre("Identity", "Old Scalar"));
    EXPECT_TRUE(kept.findChild(TID_OUTPUT, "Oil").getReference(RID_INPUT));
    EXPECT_THROW(extractor.save((folder.path / "missing" / "log.stu").string()), quor::Exception);
}

TEST_F(LogSetups, HoldWhatFiltersAreGiven) {
    // Builds the chain "Oil Source", "First", "Second", "Oil", where `former` is the end of the
    // chain so far. The log holds the value that goes into the filters, so the extracted setup
    // must drop both stages and link "Oil" to its source again.
    Item source = addSignal("Oil", 0, 0x10, {0, 8}, 2);
    Item former = source;
    for (const char* name : {"First", "Second"}) {
        const Item stage = addOutput(display, name, add(display, TID_AVERAGE, name));
        Item(stage).insertValueT<bool>(VID_AUTO, true);
        Item(stage).insertValueT<ModifierKind>(VID_NJ_MOD_TYPE, ModifierKind::Filter);
        Item(stage).createReference(RID_INPUT, VID_NAME, former);
        former = stage;
    }
    display.findChild(TID_OUTPUT, "Oil").createReference(RID_INPUT, VID_NAME, former);
    build();
    const LogSetupExtractor extractor(session.root(), CanLogging::Messages);
    const Item kept = Item(extractor.session().root()).getItem(EQUIP_JW24, 0);
    EXPECT_THAT(names(kept, TID_OUTPUT), ElementsAre("Oil"));
    EXPECT_EQ(kept.findChild(TID_OUTPUT, "Oil").getReference(RID_INPUT).getUtf8String(VID_NAME),
              "Oil Source");
}

TEST_F(LogSetups, ReadAllSignalsOfAMessageFromItsFirstSource) {
    addSignal("First", 0, 0x10, {0, 8}, 7);
    addSignal("Second", 0, 0x10, {24, 12, CanEndian::Big}, 2);
    addSignal("Unlogged", 0, 0x10, {32, 8}, -1);
    addSignal("Other Bus", 1, 0x10, {8, 8}, 2);
    addSignal("Far", 2, 0x10, {8, 8}, 2);
    addOutput(display, "Sourceless", scalar);
    build();

    const LogSetupExtractor extractor(session.root(), CanLogging::Messages);
    const Item log = extractor.session().root();
    // "Second" is in the same message as "First" and reads its bits from that source, so its own
    // one isn't kept.
    EXPECT_THAT(names(log.getItem(EQUIP_EXTERNAL, 0), TID_SOURCE), ElementsAre("First Source"));
    EXPECT_THAT(names(log.getItem(EQUIP_EXTERNAL, 2), TID_SOURCE), ElementsAre("Far Source"));
    std::vector<std::string> links;
    for (const Item& output : log.getItem(EQUIP_JW24, 0).childRange(TID_OUTPUT)) {
        links.push_back(output.getReference(RID_INPUT).getUtf8String(VID_NAME));
        // Appends the placing that the output itself carries: "First Source 24 12 1 0" is start
        // bit 24, length 12, data type 1 and big-endian. The output of "Far" has none and reads
        // its own source, because messages of bus 2 aren't logged whole.
        for (const uint16_t vid :
             {VID_CAN_DBC_START_BIT, VID_CAN_DBC_LENGTH, VID_CAN_DBC_DATA_TYPE, VID_LITTLE_ENDIAN})
            if (output.hasValue(vid)) links.back() += " " + std::to_string(output.getInteger(vid));
    }
    EXPECT_THAT(links, ElementsAre("First Source 0 8 1 1", "First Source 24 12 1 0", "",
                                   "Other Bus Source 8 8 1 1", "Far Source"));
}
