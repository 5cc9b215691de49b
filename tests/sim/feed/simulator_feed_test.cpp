/*
 * Runs a SimulatorFeed against a fixture that is itself the host: it takes the CAN frames and
 * serial bytes that the feed sends and turns frames into text that tests can compare. A test
 * builds a setup, sets values or passes in host data, then calls flush() to see what goes out.
 * Python's canmatrix and zlib and the ubxtool command serve as independent judges of the
 * encodings. The GPS receiver is also tested alone, with a clock that the test moves by hand.
 */
#include "sim/feed/simulator_feed.h"

#include <gmock/gmock.h>

#include "can/ports/can_ports_manager.h"
#include "can/ports/port_fixtures.h"
#include "ecu/python.h"
#include "framework/base/hex.h"
#include "framework/base/narrow_cast.h"
#include "setup/channels/can_receive.h"
#include "sim/feed/dudaz_stream.h"
#include "sim/feed/input_layout.h"
#include "sim/sim_setup.h"
#include "support/ui_thread.h"

using quor::CanEndian;
using quor::CanId;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

std::string hexOf(std::string_view bytes) {
    return quor::toHex({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
}

class SimulatorFeeds : public UiThread, protected SimSetup, private HostInputs {
  protected:
    /// Returns the frames that are sent to the host, as "ID#DATA".
    std::vector<std::string> flush() {
        // The feed calls the send functions below during this call. Frames are taken out
        // afterwards, so each flush shows just its own, while serial data piles up over all
        // flushes.
        feed().sendToHost(*this, {});
        return std::exchange(frames, {});
    }

    // The feed is made at its first use, which lets a test put its channels into the setup
    // beforehand.
    SimulatorFeed& feed() { return made ? *made : made.emplace(*setup, ports); }

    CanSetupSignal addPid(const char* name, uint32_t ecu, uint8_t pid, quor::CanBitField field) {
        const SetupUndoScope scope(*setup, "Add PID");
        setPortMode(*setup, 0, CanPortMode::Obdii);
        const CanSetupSignal signal = addSignal(name, CanId(ecu), field);
        signal.sourceItem()->insertValueT<uint8_t>(VID_OBDII_PID, pid);
        return signal;
    }

    std::vector<std::string> answersTo(uint32_t id, const ByteList& request) {
        // The request only leaves an answer pending; the flush brings it out, together with any
        // other frame that is due.
        feed().can.fromHost(0, frameOf(id, request));
        return flush();
    }

    CanPortsManager ports;
    std::string serial;

  private:
    void sendCanFrame(uint8_t, const quor::CanFrame& frame) override {
        // A CAN FD frame gets "##" in place of "#", so a comparison also checks the kind of frame.
        frames.push_back(quor::formatInteger(frame.identifier, 0, 16).toUtf8() + (frame.isFd ? "##" : "#") +
                         quor::toHex(frame.bytes()));
    }
    void sendSerialData(uint8_t, std::string_view bytes) override { serial += bytes; }
    void sendAnalogue(uint16_t, uint64_t) override {}

    std::optional<SimulatorFeed> made;
    std::vector<std::string> frames;
};

TEST_F(SimulatorFeeds, MakeFramesThatCanmatrixDecodes) {
    // A big-endian signal is placed here by its lowest bit, 12, but in the DBC text below by its
    // highest, 7. Both mean the first byte and the upper half of the second. The raw value is
    // (301.75 + 10) / 0.25 = 1247.
    const auto speed = addSignal("Speed", CanId(0x200), {12, 12, CanEndian::Big});
    const auto slip = addSignal("Slip", CanId(0x200), {16, 10, CanEndian::Little});
    const auto lambda = addSignal("Lambda", CanId(0x200), {32, 32, CanEndian::Little});
    speed.scaling().setMultiplier(0.25);
    speed.scaling().setOffset(-10);
    slip.place().setDbcDataType(CanDataType::Signed);
    lambda.place().setDbcDataType(CanDataType::Float);
    set(speed, 301.75);
    set(slip, -77);
    set(lambda, 0.875);
    const auto sent = flush();
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(linesOfPython(R"(import canmatrix.formats
database = canmatrix.formats.loads_flat('''BO_ 512 Car: 8 ECU
 SG_ Speed : 7|12@0+ (0.25,-10) [0|0] "" DASH
 SG_ Slip : 16|10@1- (1,0) [0|0] "" DASH
 SG_ Lambda : 32|32@1- (1,0) [0|0] "" DASH

SIG_VALTYPE_ 512 Lambda : 1;
''', import_type='dbc')
for signal in database.frames[0].decode(bytes.fromhex(')" +
                              sent[0].substr(4) + "')).values(): print(float(signal.phys_value))"),
                ElementsAre("301.75", "-77.0", "0.875"));
}

TEST_F(SimulatorFeeds, SendWhatHasChangedUntilAllIsAskedFor) {
    const auto first = addSignal("First"), second = addSignal("Second");
    addSignal("Without a value");
    EXPECT_THAT(flush(), IsEmpty());
    set(first, 1);
    set(second, 0);
    // A zero that was set is a value and is sent, unlike the signal that was given none.
    EXPECT_THAT(flush(), ElementsAre("101#0100000000000000", "102#0000000000000000"));
    set(second, 2);
    EXPECT_THAT(flush(), ElementsAre("102#0200000000000000"));
    second.erase();
    // Even when all is asked for, the erased signal and the one without a value stay out.
    feed().can.markAllDirty();
    EXPECT_THAT(flush(), ElementsAre("101#0100000000000000"));
    EXPECT_THROW(feed().can.checkPortIndex(5), quor::Exception);
}

TEST_F(SimulatorFeeds, SendTheNearestValueThatASignalCarries) {
    const CanSetupSignal flag = addSignal("Flag", CanId(0x300), {0, 1}),
                         water = addSignal("Water", CanId(0x301), {0, 8}),
                         torque = addSignal("Torque", CanId(0x302), {0, 8}),
                         lambda = addSignal("Lambda", CanId(0x303), {0, 32});
    water.scaling().setOffset(-48);
    torque.place().setDbcDataType(CanDataType::Signed);
    lambda.place().setDbcDataType(CanDataType::Float);
    // Each row has the typed value, the value then shown and the start of the frame. Water carries
    // 0 to 255 with an offset of -48, so 300 is held at 207 and 52 goes out as 100, or 0x64. A
    // flag takes any value but zero as 1.
    const std::tuple<const CanSetupSignal&, double, double, const char*> cases[] = {
        {flag, 100, 1, "300#01"},          {flag, 0, 0, "300#00"},      {flag, 0.25, 1, "300#01"},
        {water, 300, 207, "301#ff"},       {water, -60, -48, "301#00"}, {water, 52, 52, "301#64"},
        {torque, 200, 127, "302#7f"},      {torque, -1, -1, "302#ff"},  {torque, -900, -128, "302#80"},
        {lambda, 0.5, 0.5, "303#0000003f"}};
    for (const auto& [signal, typed, shown, sent] : cases) {
        set(signal, typed);
        // This is read before the flush, so the limit must already apply when the value is set.
        EXPECT_EQ(getCurrentValue(*signal.channelItem()->getChannel()).toDouble(), shown) << sent;
        EXPECT_THAT(flush(), ElementsAre(testing::StartsWith(sent))) << typed;
    }
}

TEST_F(SimulatorFeeds, PassNoRemoteFrameOn) {
    // This makes the feed before the simulation starts, as nothing else in the test has done so
    // yet.
    flush();
    ports.simulationStarted({{500'000, 0}});
    const quor::CanPortPtr playback = ports.createPlaybackPort(0);
    playback->transmit(frameOf(0x101 | CanId::remoteRequestFlag, ByteList(8)));
    playback->transmit(frameOf(0x101, {5}));
    EXPECT_THAT(flush(), ElementsAre("101#05"));
}

TEST_F(SimulatorFeeds, SendEachPageWithItsMultiplexor) {
    // The page number fills the upper half of the first byte: page 3 gives 0x30 and page 9 gives
    // 0x90.
    addSignal("Page", CanId(0x300), {4, 4}).multiplexing().set({CanMultiplexor::Mode::Multiplexor});
    const auto load = addSignal("Load", CanId(0x300), {16, 8}); // is in the frames of all pages
    for (const auto& [name, page] : {std::pair{"Water", 3}, {"Air", 9}}) {
        const auto signal = addSignal(name, CanId(0x300), {8, 8});
        signal.multiplexing().set(CanMultiplexor::multiplexed(page));
        set(signal, 0x10 + page);
    }
    EXPECT_THAT(flush(), ElementsAre("300#3013000000000000", "300#9019000000000000"));
    set(load, 0x55);
    // Load belongs to no single page, so its change sends both pages again, with their own signals
    // unchanged.
    EXPECT_THAT(flush(), ElementsAre("300#3013550000000000", "300#9019550000000000"));
}

TEST_F(SimulatorFeeds, SendSignalsBeyondTheEighthByteAsCanFd) {
    set(addSignal("Near", CanId(0x300), {0, 8}), 0x11);
    set(addSignal("Far", CanId(0x300), {504, 8}), 0xEE);
    // Bit 504 begins byte 63, so the frame has 64 bytes: one, then 62 zeros, which are 124 digits,
    // then one.
    EXPECT_THAT(flush(), ElementsAre("300##11" + std::string(124, '0') + "ee"));
}

TEST_F(SimulatorFeeds, AnswerObdAsTheTextbooksHaveIt) {
    // The raw value is 1726 / 0.25 = 6904, or 0x1AF8, and follows the length, 0x41 and the PID in
    // the answer.
    const auto rpm = addPid("RPM", 0x7E0, 0x0C, {32, 16, CanEndian::Big});
    rpm.scaling().setMultiplier(0.25);
    set(rpm, 1726);
    set(addPid("Speed", 0x7E0, 0x0D, {24, 8}), 100);
    set(addPid("Gearbox speed", 0x38DA17F1, 0x0D, {24, 8}), 99);
    addPid("Too long", 0x7E0, 0x68, {24, 8});

    EXPECT_THAT(flush(), IsEmpty());
    EXPECT_THAT(answersTo(0x7E0, {2, 1, 0x0C}), ElementsAre("7E8#04410c1af8000000"));
    // 0x7DF asks all ECUs. Answers come in the order of the asked PIDs, and both ECUs answer for
    // 0x0D before 0x0C has its turn.
    EXPECT_THAT(answersTo(0x7DF, {3, 1, 0x0D, 0x0C}),
                ElementsAre("7E8#03410d6400000000", "18DAF117#03410d6300000000", "7E8#04410c1af8000000"));
    // The top bit of the mask stands for PID 1, so 0x0C and 0x0D make 0x10 + 0x08 = 0x18 in its
    // second byte. The lowest bit points to the next range and is set even for the gearbox, which
    // has no further PID; the range at 0xE0 leaves it clear.
    EXPECT_THAT(answersTo(0x38DB33F1, {2, 1, 0}),
                ElementsAre("7E8#0641000018000155", "18DAF117#0641000008000155"));
    EXPECT_THAT(answersTo(0x7E0, {2, 1, 0xE0}), ElementsAre("7E8#0641e00000000055"));
    // No answer goes to another service than 1, a length over 7, a length with no room for a PID,
    // PID 0x68 although it has a signal, or a PID that has none.
    for (const ByteList& request :
         {ByteList{2, 9, 0x0C}, {8, 1, 0x0C}, {1, 1, 0x0C}, {2, 1, 0x68}, {2, 1, 0x8C}})
        EXPECT_THAT(answersTo(0x7E0, request), IsEmpty());
    EXPECT_THAT(answersTo(0x7E1, {2, 1, 0x0C}), IsEmpty());

    // Requests without a flush in between pile up, and no more than mostPending of them are
    // answered.
    for (int request = 0; request < 1100; ++request) feed().can.fromHost(0, frameOf(0x7E0, {2, 1, 0x0C}));
    EXPECT_EQ(flush().size(), SimObdResponder::mostPending);
}

TEST_F(SimulatorFeeds, SendTheDudazStreamWithEachFlush) {
    // The entries are added out of order on purpose: they must go out by position, 1234, 0005,
    // fffe.
    const std::pair<uint16_t, int> entries[] = {{2, -2}, {0, 0x1234}, {1, 5}};
    for (const auto& [position, value] : entries) {
        SetupChannel& input =
            addInput(TID_DUDAZ_CAN_SOURCE, ("Entry" + std::to_string(position)).c_str(), position);
        const SetupUndoScope scope(*setup, "Describe");
        input.item()->insertValueT<uint8_t>(VID_DATA_TYPE, 1);
        input.item()->insertValueT<uint8_t>(VID_CAN_PORT, 0);
        // 0xE8 shifted left by 5 is 0x1D00, and with its bytes swapped 0x001D.
        input.item()->insertValueT<uint16_t>(VID_CANCODE, 0x001D); // 0xE8, shifted and swapped
        setCurrentValue(input, value);
    }
    // Unlike signals, the stream is repeated when nothing has changed. Its 11 bytes take one full
    // frame and one of three bytes.
    for (int turn = 0; turn < 2; ++turn)
        EXPECT_THAT(flush(), ElementsAre("E8#12340005fffe06fc", "E8#fbfa3f"));
}

TEST(DudazStreams, HaveTheCrcOfZlib) {
    const DudazValue values[] = {{0, 0x1234}, {2, 0xFFFE}, {9, 1}};
    // Position 1 is not given and is filled with 0000, while the value at position 9 does not
    // appear. The CRC covers the header too.
    const std::string body = "8281800312340000fffe";
    EXPECT_EQ(
        quor::toHex(encodeDudazStream(3, values)),
        body + linesOfPython("import zlib\nprint('%08x' % zlib.crc32(bytes.fromhex('" + body + "')))").at(0));
    EXPECT_THAT(encodeDudazStream(2, values), IsEmpty());
    EXPECT_THROW(encodeDudazStream(1, std::vector<DudazValue>(128)), quor::narrow_cast_error);
}

// ---- GPS

using namespace std::chrono_literals;
using namespace std::string_literals;

// The s suffix keeps the zero bytes, at which a plain C string would end. The last two bytes are
// running sums from the third byte on: 6 + 1 + 0 + 0 = 7, and 6 + 7 + 7 + 7 = 0x1B.
const std::string enableMessages = "\xB5\x62\x06\x01\x00\x00\x07\x1B"s;
const std::string acknowledged = "b562050100000617";

TEST_F(SimulatorFeeds, ReportAPositionThatUbxtoolReads) {
    setCurrentValue(addInput(TID_UBLOX_GPS_SOURCE, "North", SimGpsReceiver::Latitude), 520733000);
    setCurrentValue(addInput(TID_UBLOX_GPS_SOURCE, "East", SimGpsReceiver::Longitude), -10147000);
    setCurrentValue(addInput(TID_UBLOX_GPS_SOURCE, "Hours", SimGpsReceiver::Hour), 14);
    addInput(TID_UBLOX_GPS_SOURCE, "Without a value", SimGpsReceiver::Month);
    feed().fromSerialPort(0, enableMessages);
    ASSERT_TRUE(eventually([&] { return flush(), serial.size() > 100; }));

    const TemporaryFolder folder;
    // The first 8 bytes are the acknowledgement, so the file holds reports alone.
    std::ofstream(folder.path / "reports") << serial.substr(8);
    std::string told;
    for (const std::string& line : linesOfCommand(folder, "ubxtool -v 2 -f reports")) told += line + "\n";
    // The month has an input but no value, so it stays at its default, as do the year and the day.
    for (const char* expected :
         {"time 2019/1/1 14:00:00", "fixType 3", "numSV 6", "lon -10147000 lat 520733000", "numSvs 6",
          "svid   1 cno  9 elev  45 azim  90", "azim 315"})
        EXPECT_THAT(told, testing::HasSubstr(expected));
}

class SimGpsReceivers : public testing::Test {
  protected:
    std::string answerTo(const std::string& bytes) {
        receiver.feed(bytes, now);
        return hexOf(receiver.takeOutput());
    }

    size_t reportedAfter(std::chrono::milliseconds time) {
        receiver.tick(now += time);
        return receiver.takeOutput().size();
    }

    // The receiver starts from this time, so it must be declared first. Tests move it on, and no
    // real time has to pass.
    SimGpsReceiver::Time now;
    SimGpsReceiver receiver{now};
};

TEST_F(SimGpsReceivers, AnswerWholeFrames) {
    // Noise before a frame is skipped. The request has no payload and gets the acknowledgement,
    // then the 20 bytes of settings; the next check writes 20 zeros and reads them back.
    EXPECT_THAT(answerTo("noise\xB5\x62\x06\x00\x00\x00\x06\x18"s),
                testing::StartsWith(acknowledged + "b5620600140001000000c008000000c201000100010000000000"));
    EXPECT_THAT(answerTo("\xB5\x62\x06\x00\x14\x00"s + std::string(20, '\0') + "\x1A\x48"),
                testing::StartsWith(acknowledged + "b56206001400" + std::string(40, '0')));
    EXPECT_EQ(answerTo("\xB5\x62\x0A\x04\x00\x00\x0E\x34"s), "b562050000000514");
    // The last byte should be 1B, and a wrong checksum gets no answer at all, not even a refusal.
    EXPECT_EQ(answerTo("\xB5\x62\x06\x01\x00\x00\x07\x1C"s), "");
    // A frame may come in pieces: nothing is said until its rest has arrived.
    EXPECT_EQ(answerTo(enableMessages.substr(0, 5)), "");
    EXPECT_EQ(answerTo(enableMessages.substr(5)), acknowledged);
}

TEST_F(SimGpsReceivers, ReportOnceATickAfterTheyAreAsked) {
    // This header announces 65535 bytes. If it were still waited for, the next message would be
    // swallowed as its payload.
    EXPECT_EQ(answerTo("\xB5\x62\x06\x01\xFF\xFF"), "");
    EXPECT_EQ(reportedAfter(1100ms), 0u);
    EXPECT_EQ(answerTo(enableMessages), acknowledged); // the unfinished frame was dropped
    EXPECT_EQ(reportedAfter(49ms), 0u);
    // However long the pause, one report is due, not one for each interval missed. It has 12 bytes
    // for each of the 6 satellites.
    EXPECT_EQ(reportedAfter(500ms), 100u + 16 + 6 * 12);
    receiver.setInput(SimGpsReceiver::Satellites, 40);
    receiver.setInput(SimGpsReceiver::Speed, std::nan(""));
    receiver.setInput(20, 1);
    // Of the 40 satellites 31 are reported, and neither the NaN nor the unknown input 20 keeps the
    // report from coming.
    EXPECT_EQ(reportedAfter(100ms), 100u + 16 + 31 * 12);
}

} // namespace
