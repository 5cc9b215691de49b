#include <fstream>

#include <gmock/gmock.h>

#include "can/ports/can_asc_file_playback.h"
#include "can/ports/can_asc_file_reader.h"
#include "can/ports/capture_export.h"
#include "can/ports/port_fixtures.h"
#include "framework/services/work_progress.h"
#include "support/damaged_input.h"
#include "support/printed_by.h"
#include "support/temporary_folder.h"

using namespace quor;
using namespace std::chrono_literals;
using canmonitor::ExportFormat;
using qcap::RecordKind;
using testing::HasSubstr;

namespace {

// frameOf() makes an FD frame by itself when the data is longer than 8 bytes. A short one, such as
// {10, 11}, needs the flag that is set here.
CanFrame fdFrameOf(uint32_t idBits, const ByteList& data, bool switchesBitRate) {
    CanFrame frame = frameOf(idBits, data);
    frame.isFd = true;
    frame.switchesBitRate = switchesBitRate;
    return frame;
}

class AscTraces : public testing::Test {
  protected:
    // The stream is a temporary that closes at the end of its statement, so the file is complete
    // when its path is returned. Binary mode keeps "\r\n" as it was written.
    std::string write(const std::string& text, const char* name = "trace.asc") const {
        std::ofstream(folder.path / name, std::ios::binary) << text;
        return folder.path / name;
    }
    static std::string contentOf(const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    void play(const std::string& path) { playback.start(std::make_unique<CanAscFileReader>(path), bus); }
    // Plays to the end on a new adapter, so the result holds no frames of an earlier run. play()
    // alone keeps using the current one.
    std::vector<CanFrame> played(const std::string& path) {
        bus = new StandInAdapter;
        play(path);
        // ASSERT_TRUE can't be used here, because it returns without a value.
        EXPECT_TRUE(eventually([&] { return !playback.isRunning(); }));
        return bus->sent();
    }
    // Every export in a test overwrites the same file, whatever the format, so its content has to
    // be used before the next call.
    std::string exported(ExportFormat format, CanIdFilter filter = {}) {
        const std::string path = folder.path / "exported.asc";
        canmonitor::exportCapture({capture, path, format, filter, 2}, progress);
        return path;
    }

    // Members are destroyed in reverse order: the playback goes before the bus it sends on, and
    // the folder goes after the capture whose ring lies in it.
    const TemporaryFolder folder;
    const std::shared_ptr<qcap::File> capture = std::make_shared<qcap::File>(qcap::FileOptions{
        qcap::FileOptions::Mode::Write, (folder.path / "ring").string(), 2 * qcap::blockSize});
    WorkProgress progress;
    StandInAdapterPtr bus = new StandInAdapter;
    CanAscFilePlayback playback;
};

} // namespace

TEST_F(AscTraces, HaveALineForEachFrameThatTheyCanHold) {
    const auto lineOf = [](const CanFrame& frame, int64_t time, RecordKind kind = RecordKind::Received,
                           uint32_t channel = 1) {
        return formatAscLine(qcap::Record::read(frameRecord(frame, time, kind)).value(), channel);
    };
    // In the bits given to frameOf(), 0x20000000 marks an extended identifier and 0x40000000 a
    // remote request. 0x60012345 has both, hence the "x" and the "r" in the second line.
    EXPECT_EQ(lineOf(frameOf(0x7F, {1, 2, 0xA}), 1'500'000), " 1.500000 1 07F Rx d 3 01 02 0A\n");
    EXPECT_EQ(lineOf(frameOf(0x60012345, ByteList(8)), 100), " 0.000100 1 00012345x Rx r 8\n");
    // After the identifier come the bit rate switch, the error state, the length code in hex and
    // the length: code 9 stands for 12 bytes, code f for 64.
    EXPECT_EQ(lineOf(frameOf(0x100, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}), 3'000'000, RecordKind::Sent),
              " 3.000000 CANFD 1 Tx 100 0 0 9 12 00 01 02 03 04 05 06 07 08 09 0A 0B 0 0 0 0 0 0 0 0\n");
    EXPECT_THAT(lineOf(frameOf(1, ByteList(64)), 0), HasSubstr(" 0 0 f 64 "));
    // In turn: no length code stands for 10 bytes, 0x800 needs more than the 11 bits of a standard
    // identifier, an error frame is no data, and a remote request can't ask for 12 bytes.
    for (const CanFrame& frame : {frameOf(1, ByteList(10)), frameOf(0x800), frameOf(CanId::errorFlag),
                                  frameOf(CanId::remoteRequestFlag, ByteList(12))})
        EXPECT_EQ(lineOf(frame, 0), "");
    EXPECT_EQ(lineOf({}, 0, RecordKind::SendError), "");
    EXPECT_EQ(lineOf({}, 0, RecordKind::Sent, 0), "");
}

TEST_F(AscTraces, AreReadAsTheyAreMeant) {
    // Digits beyond microseconds are cut off, so 0.0001234567 s gives 123. "00123" is extended
    // without an "x" because it has more than three digits, and a name after an FD identifier,
    // here "Engine", is passed over.
    const std::pair<const char*, AscFrame> frames[] = {
        {" 1.0 1 123 Rx d 2 11 22", {1'000'000, 1, true, frameOf(0x123, {0x11, 0x22})}},
        {"\t0.0001234567\t2 18FEF100x tX D 0 Length = 5", {123, 2, false, frameOf(0x38FEF100)}},
        {"1000.5 1 123x Rx d 1 FF", {1'000'500'000, 1, true, frameOf(0x20000123, {0xFF})}},
        {" 7 1 00123 Rx r", {7'000'000, 1, true, frameOf(0x60000123)}},
        {" 1,950000 1 123 Rx d 0", {1'950'000, 1, true, frameOf(0x123)}},
        {" 0 CANFD 3 Rx 1a Engine 1 0 2 2 0a 0b", {0, 3, true, fdFrameOf(0x1A, {10, 11}, true)}},
    };
    for (const auto& [line, frame] : frames) EXPECT_EQ(parseAscFrame(line), frame) << line;
    for (const char* other : {"", "// 1.0 1 123 Rx d 0", " 0.0 Start of measurement", " 1.0 1 ErrorFrame",
                              " 1.0 1 EngineData Rx d 0", " 1.0 1 123 Rx d 2 11", " 1.0 1 123 TxRq d 0",
                              " 1.0 CANFD 1 Rx ErrorFrame 0 0 0 0", " 1.0 1 123 Rx dd 0"})
        EXPECT_FALSE(parseAscFrame(other)) << other;

    const std::string text = "base dec  timestamps absolute\r\n//" + std::string(100'000, '/') +
                             "\r\n 0.1 1 291 Rx d 2 17 255\r\n\r\n 0.2 1 70000x Rx d 0";
    CanAscFileReader reader(write(text));
    for (int pass = 0; pass < 2; ++pass, reader.rewind()) {
        EXPECT_EQ(reader.nextFrame()->frame->frame, frameOf(0x123, {0x11, 0xFF}));
        const CanAscRecord last = reader.nextFrame().value();
        EXPECT_EQ(last.frame->frame.id(), CanId::extended(70000));
        EXPECT_EQ(last.lineNumber, 5u);
        EXPECT_FALSE(reader.readLine());
    }
    // Relative times add up over lines that hold no data frame too: 0.5 + 0.1 + 0.25 s = 850'000
    // µs. The second pass fails if rewind() doesn't start the sum again.
    CanAscFileReader relative(
        write("base hex timestamps relative\n 0.5 1 1 Rx d 0\n 0.1 1 ErrorFrame\n//\n 0.25 1 2 Rx d 0\n"));
    for (int pass = 0; pass < 2; ++pass, relative.rewind())
        for (const uint64_t time : {500'000, 850'000}) EXPECT_EQ(relative.nextFrame()->frame->time, time);
    EXPECT_EQ(messageThrownBy([] { CanAscFileReader("/no/such.asc"); }), "Failed to open file: /no/such.asc");
    EXPECT_TRUE(
        survivesDamage(std::end(frames)[-1].first, [](const std::string& line) { parseAscFrame(line); }));
}

TEST_F(AscTraces, OfOursAreReadByPythonCanAndPlayWhole) {
    const std::vector frames = {frameOf(0x123, {1, 2}), frameOf(0x20000123), frameOf(0x40000005, ByteList(3)),
                                frameOf(0x3ABCDEF0, ByteList(12, 0xEE))};
    // Frames alternate between received and sent, 250 µs apart. Starting at 1000 s shows that the
    // microseconds survive large times.
    for (size_t index = 0; index < frames.size(); ++index)
        capture->append(frameRecord(frames[index], 1'000'000'000 + 250 * index,
                                    index % 2 ? RecordKind::Sent : RecordKind::Received));
    const std::string path = exported(ExportFormat::Asc);
    // python-can counts channels from 0, so channel 2 of the export is printed as 1. A remote
    // frame has no data, so its length is taken from dlc.
    EXPECT_EQ(
        printedBy(
            "/usr/bin/python3 -c \"import can, sys\nfor m in can.ASCReader(sys.argv[1]): print('%.6f %d %x' "
            "% "
            "(m.timestamp, m.channel, m.arbitration_id), +m.is_rx, +m.is_extended_id, +m.is_remote_frame, "
            "+m.is_fd, len(m.data) or m.dlc, m.data.hex())\" " +
            path),
        "1000.000000 1 123 1 0 0 0 2 0102\n"
        "1000.000250 1 123 0 1 0 0 0 \n"
        "1000.000500 1 5 1 0 1 0 3 \n"
        "1000.000750 1 1abcdef0 0 1 0 1 12 eeeeeeeeeeeeeeeeeeeeeeee\n");
    EXPECT_EQ(played(path), frames);
    // frames[1] has the same number but is extended, so the filter has to leave it out.
    EXPECT_EQ(played(exported(ExportFormat::Asc, {CanId::standard(0x123)})), std::vector{frames[0]});
}

TEST_F(AscTraces, OfOtherToolsPlayWhole) {
    // One log is converted by several tools. Its third line is an error frame, which must not be
    // played, so four of the five lines remain.
    const std::string log = write(
        "(1700000000.000000) can0 123#1122\n"
        "(1700000000.001000) can0 00000123#R3\n"
        "(1700000000.002000) can0 20000080#0004000000000000\n"
        "(1700000000.003000) can0 1ABCDEF0##10102030405060708090A0B0C\n"
        "(1700000000.004000) can0 7FF##0AA\n",
        "bus.log");
    const std::vector frames = {frameOf(0x123, {0x11, 0x22}), frameOf(0x60000123, ByteList(3)),
                                fdFrameOf(0x3ABCDEF0, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}, true),
                                fdFrameOf(0x7FF, {0xAA}, false)};
    // With -f, log2asc would write the error frame as a data frame.
    for (const std::string command :
         {"log2asc can0", "log2asc -n -4 can0", "grep -v 20000080 | log2asc -f can0"})
        EXPECT_EQ(played(write(printedBy("< " + log + " " + command))), frames) << command;

    const std::string path = folder.path / "python.asc";
    printedBy(
        "/usr/bin/python3 -c \"import can, sys\nwith can.ASCWriter(sys.argv[2]) as w:\n for m in "
        "can.CanutilsLogReader(sys.argv[1]): w(m)\" " +
        log + ' ' + path);
    EXPECT_EQ(played(path), frames) << contentOf(path);
}

TEST_F(AscTraces, TellWhichFramesCannotBeRead) {
    // These seven lines hold one frame to play. Comments, events, error frames and transmit
    // requests aren't counted as unreadable.
    const std::string sound =
        "base hex\n// Tx and Rx\n 0.0 Start of measurement\n 0 1 1 Rx d 1 01\n"
        " 0 1 ErrorFrame\n 0 CANFD 1 Rx ErrorFrame 0 0\n 0 1 1 TxRq d 0\n";
    EXPECT_EQ(played(write(sound)).size(), 1u);
    EXPECT_EQ(playback.leftOut(), "");
    EXPECT_EQ(played(write(sound + " 0 1 2 Rx d 3 01\n 0 1 Engine Tx d 0\n 0 1 3 Rx d 0\n")).size(), 2u);
    EXPECT_EQ(playback.leftOut(), "2 frame(s) can't be read and aren't sent, the first in line 8.");
}

TEST_F(AscTraces, KeepTheirPaceAndStandStillWhilePaused) {
    using Clock = std::chrono::steady_clock;
    // Times count from the first frame, so nobody waits 5000 s for it. The second is due 0.2 s
    // later and the third more than an hour after that.
    const std::string path = write(" 5000.0 1 1 Rx d 0\n// between\n 5000.2 1 2 Rx d 0\n 9000 1 3 Rx d 0\n");
    playback.setPaused(true);
    play(path);
    ASSERT_TRUE(eventually([&] { return playback.currentLine() == 1; }));
    const auto pausedAt = Clock::now();
    ASSERT_TRUE(eventually([&] { return Clock::now() - pausedAt > 300ms; }));
    EXPECT_TRUE(bus->sent().empty());

    const auto resumedAt = Clock::now();
    playback.setPaused(false);
    ASSERT_TRUE(eventually([&] { return playback.currentLine() == 4; }));
    // If the 300 ms of the pause counted as playing time, the second frame would be overdue and
    // follow at once.
    EXPECT_GE(Clock::now() - resumedAt, 100ms);
    playback.restart();
    // Two frames were sent before the restart and the same two come again after it.
    ASSERT_TRUE(eventually([&] { return bus->sent().size() == 4; }));
    playback.stop(); // doesn't wait an hour for the last frame
}

TEST_F(AscTraces, LoopUntilThatIsSwitchedOffOrThereIsNothingToPlay) {
    playback.setLoop(true);
    // Even with the loop on, a file without frames has to end, or played() would wait in vain.
    EXPECT_TRUE(played(write("no frames\n")).empty());
    EXPECT_EQ(playback.failure(), "No CAN frames in this file.");
    const auto begin = std::chrono::steady_clock::now();
    play(write(" 0 1 1 Rx d 0\n 0.001 1 2 Rx d 0\n"));
    // Six frames are three passes of two. By their times alone these would take about 3 ms, so
    // there has to be a wait between passes.
    ASSERT_TRUE(eventually([&] { return bus->sent().size() > 5; }));
    EXPECT_GE(std::chrono::steady_clock::now() - begin, 20ms) << "three passes flood the bus";
    playback.setLoop(false);
    ASSERT_TRUE(eventually([&] { return !playback.isRunning(); }));
    // The pass that is running is finished, so the last frame sent is the second of the file.
    EXPECT_EQ(bus->sent().back(), frameOf(2));
}

TEST_F(AscTraces, ARingThatHasGoneRoundIsSavedFromItsOldestRecord) {
    // The escape \20 is octal, the byte 16. An empty capture is saved as one block.
    EXPECT_EQ(contentOf(exported(ExportFormat::Qcap)),
              std::string("QCP2\20").append(qcap::blockSize - 5, '\0'));
    for (int index = 0; index < 7000; ++index) capture->append(frameRecord(frameOf(1, ByteList(64)), index));
    const uint64_t oldest = capture->firstRecord();
    ASSERT_GT(oldest, 0u);

    // The filter matches none of the records, which have the identifier 1, yet all are expected: a
    // qcap export ignores it. The saved file numbers its records from 0 again.
    const auto saved = canmonitor::importCapture(exported(ExportFormat::Qcap, {CanId::standard(9)}));
    const qcap::Span records = saved->read(0, 7000);
    ASSERT_EQ(records.size(), 7000 - oldest);
    for (size_t place = 0; place < records.size(); ++place)
        ASSERT_EQ(records[place].head.time, int64_t(oldest + place));
}

TEST_F(AscTraces, AnExportLeavesOutWhatIsDamaged) {
    for (int index = 0; index < 3; ++index) capture->append(frameRecord(frameOf(1, {}), index));
    std::string bytes = contentOf(exported(ExportFormat::Qcap));
    // Only this length is spoilt, so the third record has to be found behind the damaged one.
    bytes[16 + 28 + 16] = 9; // the second record's data length
    const auto damaged = canmonitor::importCapture(write(bytes, "damaged.qcap"));
    const std::string path = folder.path / "saved.qcap";
    EXPECT_EQ(canmonitor::exportCapture({damaged, path, ExportFormat::Qcap}, progress).damaged, 1u);
    const qcap::Span saved = canmonitor::importCapture(path)->read(0, 3);
    ASSERT_EQ(saved.size(), 2u);
    EXPECT_EQ(saved[1].head.time, 2);
}

TEST_F(AscTraces, AnExportThatDoesNotEndLeavesTheOldFile) {
    const std::string path = write("precious");
    const canmonitor::ExportTask task{capture, path, ExportFormat::Asc};
    // Cancelled before it starts, the export has to give up without having touched the file at its
    // target path.
    progress.cancel();
    EXPECT_THROW(exportCapture(task, progress), OperationAbortedException);
    EXPECT_EQ(contentOf(path), "precious");
    EXPECT_EQ(
        messageThrownBy([&] { canmonitor::importCapture(path); }),
        "Cannot open capture '" + path + "': qcap file version not supported. Select a readable QCap file.");
}
