#include "sim/host/simulator.h"

#include <cerrno>
#include <cstring>

#include <gmock/gmock.h>
#include <signal.h>

#include "can/ports/can_ports_manager.h"
#include "can/ports/port_fixtures.h"
#include "framework/services/files.h"
#include "sim/host/stand_in_host.h"
#include "sim/sim_setup.h"
#include "support/window_test.h"

using quor::String;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// The simulator is declared after the host's folder and the ports, so it is destroyed before both.
class Simulators : public WindowTest, protected SimSetup {
  protected:
    // May be called again in one test. The flag is cleared after the former simulator has been
    // replaced, so an exit told during its destruction does not count for the new run. Setup file
    // and colour are set before the start because the host may ask for them at once.
    void start(const std::string& firmware, const String& setupFile = {},
               const SimulatorOptions& options = {}) {
        simulator = std::make_unique<Simulator>(setup, ports);
        hasExited = false;
        simulator->hostExited.connect([this] { hasExited = true; });
        simulator->setSetupFile(setupFile);
        simulator->setBackgroundColour(quor::ColourRgba(1, 2, 3));
        simulator->start(StandInHost::program(), host.writeFirmware(firmware), options);
    }

    // Compares beginnings of lines, so a message may be given without its last part.
    bool gets(const std::string& message) {
        return runUntil([&] { return host.got(message); });
    }

    // Waits for the exit before reading the text, since exit code and printed output are added at
    // the end.
    std::string alertsAtTheEnd() {
        EXPECT_TRUE(runUntil([&] { return hasExited; }));
        EXPECT_FALSE(simulator->linkActive() || simulator->hostRunning());
        return simulator->alertText().toUtf8();
    }

    // The quotient breaks the period of 256 that index * 7 alone would have: byte 0 is 0, byte 256
    // is 1 and byte 32768 is 130. A block that is repeated or misplaced therefore shows up in the
    // comparison.
    std::string writeImage(size_t size) {
        std::string image(size, '\0');
        for (size_t index = 0; index < size; ++index) image[index] = char(index * 7 + index / 251);
        quor::writeFileBytes(host.pathOf("exported"), image);
        return image;
    }

    StandInHost host;
    CanPortsManager ports;
    std::unique_ptr<Simulator> simulator;
    bool hasExited = false;
};

TEST_F(Simulators, UploadTheSetupInBlocksAndThenStart) {
    // 70000 is two blocks of 32768 and a rest of 4464. An exact multiple gets no empty block at
    // its end, but an empty setup is still announced with one block of length 0.
    const std::pair<uint32_t, std::vector<std::string>> cases[] = {
        {70000, {"block 0 32768", "block 32768 32768", "block 65536 4464"}},
        {32768, {"block 0 32768"}},
        {0, {"block 0 0"}}};
    for (auto [size, expected] : cases) {
        std::string image = writeImage(size);
        start("configure(layout={'buttons': [{'a2d': 1002}]})", host.pathOf("exported"));
        ASSERT_TRUE(gets("start"));
        // The image arrives with its own length in bytes 10 to 13, so the expected copy gets it
        // too. An empty image has no such bytes.
        if (size > 0) std::memcpy(&image[10], &size, 4);
        EXPECT_TRUE(quor::readFileBytes(host.pathOf("setup.img")) == image);
        expected.insert(expected.end(), {"colour 03020100", "event 20001 0 0", "event 1002 0 0", "start"});
        std::vector<std::string> messages = host.messages();
        // Messages that follow the start are cut off; if some are lacking, the empty strings added
        // here make the comparison fail.
        messages.resize(expected.size());
        EXPECT_EQ(messages, expected);
        EXPECT_TRUE(simulator->simulationRunning());

        simulator->stop();
        // Stopping twice must be allowed.
        simulator->stop();
        EXPECT_TRUE(gets("goodbye"));
    }
}

TEST_F(Simulators, UploadMoreThanTheSocketHolds) {
    // 5 MiB are 160 blocks, and the script sleeps after asking for them, so the sender has to keep
    // what the socket does not take yet.
    const std::string image = writeImage(5 << 20);
    start("configure()\nimport time\ntime.sleep(0.3)", host.pathOf("exported"));
    ASSERT_TRUE(gets("start"));
    // Skips the beginning, where the length in bytes 10 to 13 differs from the file.
    EXPECT_TRUE(quor::readFileBytes(host.pathOf("setup.img")).substr(14) == image.substr(14));
}

TEST_F(Simulators, CopyTheSetupWhereTheHostWantsItOrEndTheRun) {
    const std::string image = writeImage(100);
    // The folders of the wanted path do not exist yet. The copy is the plain file, without the
    // length that an upload carries.
    start("configure(setup_path=folder + '/new/folder/setup')", host.pathOf("exported"));
    ASSERT_TRUE(gets("start"));
    EXPECT_EQ(quor::readFileBytes(host.pathOf("new/folder/setup")), image);

    // The first case relies on the run above: "new" is a folder by now, so no file can be written
    // there. In the second case the source does not exist.
    for (const auto& [firmware, file] :
         {std::pair{"configure(setup_path=folder + '/new')", "exported"}, {"configure()", "missing"}}) {
        start(firmware, host.pathOf(file));
        EXPECT_THAT(alertsAtTheEnd(), HasSubstr("Simulator service exception: "));
        EXPECT_THAT(host.messages(), ElementsAre("goodbye"));
    }
}

TEST_F(Simulators, TellTheHostTheirOptionsAndShowItsLastWords) {
    // An alert is a 32-bit number and a text that ends with a zero byte; 0xB0 is the degree sign
    // in Latin-1. The model path has a space to show that it reaches the environment whole.
    start(
        "send(1, struct.pack('<I', 3) + b'Low fuel \\xb0\\0')\n"
        "print(len(sys.argv[1]), sys.argv[3], os.path.isdir(sys.argv[4].removeprefix('--fsroot=')),\n"
        "      os.environ['JWX_MODEL_DLL'], 'JWX_MODEL_IMAGE' in os.environ, end='')\n"
        "sys.exit(7)",
        {}, {.modelDll = "/a b/model.so", .startupDelay = 500});
    EXPECT_EQ(alertsAtTheEnd(),
              "Simulator host sent alert code 3:\nLow fuel °\nSimulator host exited with code 7\n"
              "36 --startup-delay=500 True /a b/model.so False\n");
}

TEST_F(Simulators, ShowWhyAHostCouldNotLoadItsFirmware) {
    start("sys.exit('undefined symbol: start')");
    // Python prints the text with a line end and exits with code 1; the second line end is added
    // by the simulator.
    EXPECT_EQ(alertsAtTheEnd(), "Simulator host exited with code 1\nundefined symbol: start\n\n");
}

TEST_F(Simulators, KeepTheLastWordsOfAHostThatNeverStopsComplaining) {
    start(
        "for number in range(20000):\n"
        "    send(1, struct.pack('<I', number) + b'Low fuel\\0')\n"
        "    print('cycle', number)\n"
        "sys.exit(7)");
    // 20000 alerts and as many printed lines must shrink to a short text that still holds the
    // newest of both.
    const std::string alerts = alertsAtTheEnd();
    EXPECT_LT(alerts.size(), 3000) << "each frame paints them";
    EXPECT_THAT(alerts, HasSubstr("alert code 19999:\nLow fuel\nSimulator host exited with code 7\n"));
    EXPECT_THAT(alerts, testing::EndsWith("\ncycle 19999\n\n"));
}

TEST_F(Simulators, EndWithAMessageThatTheyCannotTake) {
    // The payloads break one rule each, for example a number shorter than four bytes, a text
    // without its zero byte, or a length of 5 followed by three bytes. The second share_screen
    // fails because memory is already attached.
    const std::pair<const char*, const char*> cases[] = {
        {"send(13)", "Unknown message ID"},
        {"send(1, b'abc')", "Message Read Error"},
        {"send(1, b'abcdno end')", "Message Read Error"},
        {"send(9, bytes(12))", "Message Read Error"},
        {"send(12, bytes(70))", "Message Read Error"},
        {"send(8, b'\\0\\5\\0abc')", "Message Read Error"},
        {"share_screen(2, 2)\nsend(2, b'other\\0')", "Shared memory already intialized"},
        {"send(2, b'there is none\\0')", std::strerror(ENOENT)},
        {"configure(layout={'buttons': [{'rotary_breakpoints': [-1]}]})", "Converting -1 failed"}};
    for (const auto& [firmware, failure] : cases) {
        start(firmware);
        EXPECT_THAT(alertsAtTheEnd(), HasSubstr(std::string("Simulator service exception: ") + failure))
            << firmware;
    }
}

TEST_F(Simulators, PassOverWhatOnlyTheyShouldSend) {
    // These have sizes that are accepted, such as 20 bytes for message 9, where 12 bytes end the
    // run in the test above. The frame names 200 where frames for port 0 have 0.
    start(
        "for number, size in (4, 4), (5, 0), (6, 12), (9, 20), (10, 4), (11, 2): send(number, bytes(size))\n"
        "send(7, bytes([200]) + bytes(13))\nconfigure()");
    ASSERT_TRUE(gets("start"));
    EXPECT_EQ(simulator->alertText(), "");
}

TEST_F(Simulators, ThrowForAHostThatIsMissing) {
    Simulator missing(setup, ports);
    EXPECT_THROW(missing.start(host.pathOf("none"), "firmware", {}), quor::SystemException);
}

TEST_F(Simulators, SendButtonsBeaconsAndInputs) {
    SetupChannel& dial = addInput(TID_A2D, "Dial", 300);
    setCurrentValue(addInput(TID_A2D, "Listed", 303), 1234);
    addInput(TID_A2D, "Not listed", 304);
    addInput(TID_A2D, "Too high", 499);
    start(
        "configure(layout={'buttons': [{'a2d': 1999}, {'a2d': 300, 'states': 4, 'rotary_breakpoints': [0, "
        "100, "
        "200, 300]}], 'analogs': [{'id': 303}, {'id': 499}], 'beacons': [{'msgid': 77}]})");
    // The table of channels also does this while a message is being handled.
    simulator->buttonChannelChanged.connect([this] { simulator->service(); });
    ASSERT_TRUE(gets("event 9303 1234 0"));
    // The dial goes to the middle between two breakpoints: state 0 lies between 0 and 100 and
    // gives 50, state 1 gives 150.
    EXPECT_EQ(getCurrentValue(dial).toInt(), 50);

    simulator->setButton(0, true);
    simulator->setButton(1, true);
    // The layout has two buttons, so index 2 must be ignored.
    simulator->setButton(2, true);
    simulator->sendBeacon(true);
    ASSERT_TRUE(gets("event 77 1 0"));
    EXPECT_THAT(host.messages(),
                testing::IsSupersetOf({"event 20001 0 1", "event 1999 1 0", "event 20001 1 150"}));
    EXPECT_EQ(getCurrentValue(dial).toInt(), 150);
    // The beacon was sent last and has arrived, so an unwanted button event would be in the log by
    // now.
    for (const char* never : {"event 300 ", "event 9304", "event 9499", "event 20001 2"})
        EXPECT_FALSE(host.got(never));
}

TEST_F(Simulators, RepeatFramesAndAnswerTheGpsPort) {
    set(addSignal("Oil", quor::CanId::extended(0x18FF0001), {8, 8}), 0x5A);
    start("configure()\nsend(8, bytes.fromhex('000800' 'b56206010000071b'))");
    // Bit 29 marks an extended ID, so 0x18FF0001 becomes 38ff0001. The signal begins at bit 8 and
    // fills the second byte. Three copies show that the frame repeats.
    EXPECT_TRUE(runUntil([&] { return host.messages("can 0 38ff0001 005a000000000000").size() >= 3; }));
    EXPECT_TRUE(runUntil([&] { return host.messages("serial 00").size() >= 3; }));
}

TEST_F(Simulators, DropTheFramesThatNoBusCarries) {
    const StandInAdapterPtr adapter(new StandInAdapter);
    ports.configure(0, StandInAdapter::settings(), adapter);
    ports.open(0);
    ASSERT_TRUE(eventually([&] { return ports.status(0).open; }));
    // The fields are port, length, ID and eight data bytes. Length 9 is too long and 0x800 is one
    // above the highest standard ID. The good frame comes last, so its arrival shows that the
    // others were dropped without ending the run.
    start(
        "configure()\nrun('start')\nsend(7, struct.pack('<BBI8s', 0, 9, 1, b''))\n"
        "send(7, struct.pack('<BBI8s', 0, 1, 0x800, b''))\nsend(7, struct.pack('<BBI8s', 0, 2, 0x38FF0001, "
        "b'ab'))");
    ASSERT_TRUE(runUntil([&] { return !adapter->sent().empty(); }));
    EXPECT_THAT(adapter->sent(), ElementsAre(frameOf(0x38FF0001, {'a', 'b'})));
    EXPECT_TRUE(simulator->linkActive());
}

TEST_F(Simulators, PassOnAFullBusCompleteAndInOrder) {
    const StandInAdapterPtr adapter(new StandInAdapter);
    ports.configure(0, StandInAdapter::settings(), adapter);
    ports.open(0);
    start("configure()");
    ASSERT_TRUE(gets("start"));
    constexpr size_t count = 8000;
    for (size_t index = 0; index < count; ++index)
        adapter->deliver(frameOf(0x123, {uint8_t(index >> 8), uint8_t(index)}));
    // The index is sent high byte first, and the last one, 7999, is 0x1f3f.
    ASSERT_TRUE(gets("can 0 123 1f3f"));
    const std::vector<std::string> frames = host.messages("can 0 123 ");
    ASSERT_EQ(frames.size(), count);
    // Hex texts of equal length sort like their numbers, so a pair that does not rise is a
    // repeated or swapped frame. Together with the count this shows that none is lost.
    EXPECT_EQ(std::ranges::adjacent_find(frames, std::greater_equal()), frames.end());
}

TEST_F(Simulators, LeaveNothingOfAHostThatIsKilledWithTheLock) {
    start(
        "open(folder + '/socket', 'w').write(link.getpeername())\nshare_screen(4, 4)\ndraw(1, 2, "
        "3)\ntake_lock()\nconfigure()");
    ASSERT_TRUE(gets("start"));
    const int id = simulator->processId();
    // A process that has ended keeps its entry in /proc until its parent collects the exit status,
    // so the second path also checks that this happens.
    const std::string paths[] = {"/dev/shm/varneth-test-" + std::to_string(id), "/proc/" + std::to_string(id),
                                 quor::readFileBytes(host.pathOf("socket"))};
    for (const std::string& path : paths) ASSERT_TRUE(std::filesystem::exists(path)) << path;

    kill(id, SIGKILL);
    // The dead host still holds the lock, so the reader must return without handing out a picture.
    simulator->sharedMemory()->readNewPicture([](const auto&) { ADD_FAILURE() << "without the lock"; });
    // 0x89 is 137, which is 128 plus signal number 9.
    EXPECT_EQ(alertsAtTheEnd(), "Simulator host exited unexpectedly\nError code 0x00000089");
    for (const std::string& path : paths) EXPECT_FALSE(std::filesystem::exists(path)) << path;
    EXPECT_EQ(simulator->processId(), 0);
}

// The sign does not matter for the limit: -100 is still told in decimal, 101 becomes 0x65. A clean
// end with code 0 says nothing, but a closed process is reported even with code 0.
TEST(SimulatorHostExits, AreToldInDecimalUpToAHundred) {
    using enum quor::ProcessStatus;
    EXPECT_EQ(describeHostExit(0, Ended), "");
    EXPECT_EQ(describeHostExit(-100, Ended), "Simulator host exited with code -100\n");
    EXPECT_EQ(describeHostExit(101, Ended), "Simulator host exited with code 0x00000065\n");
    EXPECT_EQ(describeHostExit(0, Closed), "Simulator host exited unexpectedly\n");
}

} // namespace
