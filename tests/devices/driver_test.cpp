/*
 * Runs the drivers against a simulated display over TCP, over a USB link that is carried by that
 * same socket, and against a folder that plays a memory card. Tests set faults or stored files in
 * the simulation, open a driver through a factory, and compare the display's files or the error
 * that comes out. A separate Python client and the date command serve as independent references,
 * so that simulation and driver can't merely agree with each other.
 */
#include "devices/driver.h"

#include <fstream>

#include <gmock/gmock.h>

#include "devices/attached_display.h"
#include "devices/links/card_driver.h"
#include "framework/base/paths.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/services/files.h"
#include "support/printed_by.h"
#include "support/temporary_folder.h"

using namespace Display;
using namespace std::chrono_literals;
using testing::HasSubstr;

namespace {

// Turns an outcome into one comparable text: "none", or the code's number, a space and the
// message. Exceptions other than Error pass through and fail the test.
std::string failureOf(const std::function<void()>& call) {
    try {
        call();
        return "none";
    } catch (const Error& error) {
        return std::to_string(int(error.code())) + ' ' + error.message().toUtf8();
    }
}

class Drivers : public testing::Test {
  protected:
    std::unique_ptr<Driver> open(const Patience& patience = {}) {
        return factoryOf(display, patience)->openDriver(progress);
    }
    static void upload(Driver& driver, const std::string& image) {
        quor::StdStringStream stream(image);
        driver.uploadSetupBinary(stream);
        // The wait belongs to the upload, so that a verdict which the display gives only after the
        // transfer still comes out of this call.
        driver.waitUntilReady();
    }
    void setFaults(const SimulatedDisplay::Faults& faults) {
        display.change([&](auto& state) { state.faults = faults; });
    }

    SimulatedDisplay display{SimulatedDisplay::recordOf("JW6", 4711)};
    quor::WorkProgress progress;
    const TemporaryFolder folder;
};

} // namespace

TEST_F(Drivers, AnotherClientReadsTheRecordAndSendsInPieces) {
    // The first commands and the image go out byte by byte with TCP_NODELAY, so the display must
    // put them together from fragments. The last three go out in one piece and must be told apart.
    // The first answer is 48 bytes, a two-byte length and the 46-byte record, and its last field
    // must be the CRC of the image.
    std::ofstream(folder.path / "client.py") << R"(
import socket, struct, sys, zlib
link = socket.create_connection(("127.0.0.1", int(sys.argv[1])))
link.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
answers = link.makefile("rb")
command = lambda opcode, length=0: struct.pack("<i12xI", opcode, length)
image = bytes(range(100))
for byte in command(22, 20) + command(11) + command(99, 7) + command(0, 100) + image + command(14):
    link.send(bytes([byte]))
length, name, apart, state, serial, kind, memory, features, crc = struct.unpack("<H24s5sBIHIHI", answers.read(48))
link.sendall(command(9) + command(19) + command(13))
print(length, name.rstrip(b"\0").decode(), state, serial, kind, features, crc == zlib.crc32(image),
      *struct.unpack("<H5sI", answers.read(11)))
)";
    EXPECT_EQ(printedBy("/usr/bin/python3 " + (folder.path / "client.py").string() + ' ' +
                        std::to_string(display.tcpPort())),
              "46 JW601X00 0 4711 21 1 True 0 b'01X00' 0\n");
    // Of all the commands sent, only the image may count as a change.
    EXPECT_EQ(display.state().changes, std::vector{Opcode::SetupImage});
}

TEST_F(Drivers, TheClockIsThatOfDate) {
    const auto driver = open();
    const std::string before = printedBy("date +%y%m%d%H%M%S");
    driver->programLocalTime();
    driver->waitUntilReady();
    std::string stamp = "\n";
    // The stamp starts with the seconds, so putting each byte in front gives the order that date
    // prints: 51 09 17 16 12 26 becomes 261216170951. With equal lengths, comparing the texts
    // compares the times, and the two calls of date enclose the driver's.
    for (const uint8_t byte : display.file(Opcode::SetClock))
        stamp.insert(stamp.begin(), {char('0' + byte / 16), char('0' + byte % 16)});
    EXPECT_LE(before, stamp);
    EXPECT_LE(stamp, printedBy("date +%y%m%d%H%M%S"));
}

TEST_F(Drivers, TellWhatTheDisplayMakesOfAPayload) {
    const std::pair<SimulatedDisplay::Faults, const char*> cases[] = {
        {{.busyAnswers = 3}, "none"},
        {{.refuses = Opcode::SetupImage}, "2 The display has refused what it was sent."},
        {{.damagesPayloads = true}, "4 The data was damaged on its way to the display."}};
    for (const auto& [faults, outcome] : cases) {
        setFaults(faults);
        EXPECT_EQ(failureOf([&] { upload(*open(), noise(200'000)); }), outcome);
    }
    setFaults({.busyAnswers = INT_MAX});
    // Without an end to the busy answers, only the 50 ms limit on work ends the wait.
    EXPECT_THAT(failureOf([&] { upload(*open({.work = 50ms}), "x"); }), HasSubstr("still busy"));
}

TEST_F(Drivers, GiveUpOnADisplayThatStalls) {
    setFaults({.stallsAfter = 1000});
    // 2000 bytes fit into the socket's buffers, so writing succeeds and the silence shows only
    // when the answer is read. The 64 MiB below fill the buffers, so there the write itself fails.
    EXPECT_EQ(failureOf([&] { upload(*open({.silence = 200ms}), noise(2000)); }),
              "3 Error reading from device");
    EXPECT_EQ(failureOf([&] { upload(*open({.silence = 200ms}), std::string(64 << 20, 'x')); }),
              "4 Error writing to device");
    // An incomplete payload must never become the stored image.
    EXPECT_EQ(display.file(Opcode::SetupImage), "");
}

TEST_F(Drivers, NameADisplayThatIsGone) {
    // The simulated display is a temporary that is gone after this statement, so the factory keeps
    // a port where nothing listens.
    const DriverFactoryPtr gone = factoryOf(SimulatedDisplay(SimulatedDisplay::recordOf("JW35", 9)));
    EXPECT_THAT(failureOf([&] { gone->openDriver(progress); }),
                HasSubstr("7 Failed to connect to JW35 01X00, #9 on 127.0.0.1 on TCP 127.0.0.1:"));
}

TEST_F(Drivers, FindADisplayOnUsbAtItsNewAddressAndNameTheRuleThatOpensIt) {
    /// Carries the bytes to the simulated display.
    struct Link final : platform::UsbLink {
        explicit Link(uint16_t port) : socket({platform::loopbackAddress, port}) {}
        bool claim() override { return socket.waitUntilConnected(20s); }
        size_t packetSize(uint8_t) const override { return 64; }
        Transfer read(uint8_t endpoint, std::span<uint8_t> buffer,
                      std::chrono::milliseconds timeout) override {
            // A whole packet is taken from the socket even if the caller's buffer is smaller. That
            // case is then reported as libusb's overflow, -8, as a real transfer would be, and no
            // data at all as its timeout, -7.
            std::vector<uint8_t> packet(packetSize(endpoint));
            const size_t count = socket.read(packet, timeout);
            if (count > buffer.size()) return {0, -8, "Overflow"};
            std::copy_n(packet.begin(), count, buffer.begin());
            return {.count = count, .error = count > 0 ? 0 : -7, .hasTimedOut = count == 0};
        }
        Transfer write(uint8_t, std::span<const uint8_t> bytes, std::chrono::milliseconds timeout) override {
            return {socket.write(bytes, timeout)};
        }
        void clearHalt(uint8_t) override {}
        platform::TcpSocket socket;
    };
    const auto at = [](uint8_t address, const char* serial, const char* socket = "1-1") {
        return quor::LibUsbDevice{{1, address, {0x3F8A, 0x37}, socket}, "JW6", "001", serial};
    };
    // Two displays with the same product are attached. The factory remembers serial 77 at address
    // 2, and since opening anything but address 6 is denied, success proves that it went by the
    // serial.
    std::vector attached{at(5, "88"), at(6, "77")};
    const DriverFactoryLibUsb factory(
        at(2, "77"), [&] { return attached; },
        [this](const platform::UsbDevice& device) {
            if (device.address != 6) throw std::system_error(EACCES, std::generic_category());
            return std::make_unique<Link>(display.tcpPort());
        });
    upload(*factory.openDriver(progress), noise(300'000));
    // Noise of the same length has to be the same each time for this to hold. Comparing inside
    // EXPECT_TRUE keeps a mismatch from printing both images.
    EXPECT_TRUE(display.file(Opcode::SetupImage) == noise(300'000));
    quor::StdStringStream back;
    display.change([](auto& state) { state.files[Opcode::SourceSetup] = noise(100'001); });
    factory.openDriver(progress)->downloadSourceSetup(back);
    EXPECT_TRUE(back.take() == noise(100'001));
    // The factory's lambda refers to this vector, so assigning to it replugs the devices. Serial
    // 77 is now at address 7, where opening fails with EACCES, and the message must name the rules
    // file.
    attached = {at(7, "77")};
    EXPECT_THAT(failureOf([&] { factory.openDriver(progress); }), HasSubstr("60-varneth-displays.rules"));
    attached = {at(6, "88")};
    EXPECT_EQ(failureOf([&] { factory.openDriver(progress); }), "7 The JW6 is no longer connected.");
    // Without a serial the socket decides: a new address is still the same display, another socket
    // isn't.
    const DriverFactoryLibUsb unnumbered(at(2, ""));
    EXPECT_TRUE(unnumbered.isSameDevice(DriverFactoryLibUsb(at(9, ""))));
    EXPECT_FALSE(unnumbered.isSameDevice(DriverFactoryLibUsb(at(2, "", "1-2"))));
}

TEST_F(Drivers, ACardGetsFilesAndAnswersNothing) {
    const quor::String card = quor::fromSystemPath(folder.path);
    const auto file = [&](const char* name) { return quor::appendPath(card, name); };
    // Neither a truncated record nor a complete one of a model that find doesn't accept makes the
    // folder a card.
    for (const std::string& record : {std::string("short"), SimulatedDisplay::recordOf("JW24").encode()}) {
        quor::writeFileBytes(file("display.inf"), record);
        EXPECT_FALSE(DriverFactoryCard::find(card));
    }
    quor::writeFileBytes(file("display.inf"), display.state().info.encode());
    const DriverFactoryPtr factory = DriverFactoryCard::find(card);
    EXPECT_EQ(factory->description(), "Display Logger, serial: 4711");
    const auto driver = factory->openDriver(progress);
    const TemporaryFolder home;
    std::ofstream(home.path / "private") << "kept";
    // The link points out of the card. The upload must replace it and not write through it, so the
    // file behind it keeps its four bytes.
    std::filesystem::create_symlink(home.path / "private", folder.path / "setup.img");
    upload(*driver, noise(100'000));
    EXPECT_EQ(std::filesystem::file_size(home.path / "private"), 4u) << "links on the card aren't followed";
    driver->programLocalTime();
    EXPECT_EQ(quor::getFileSize(file("time.dat")), 6u);
    quor::StdStringStream nowhere;
    EXPECT_EQ(failureOf([&] { driver->downloadSourceSetup(nowhere); }), "9 Not supported");
    EXPECT_EQ(failureOf([&] { driver->eraseLogger(); }), "9 Not supported");

    // The card now belongs to serial 1 instead of 4711. The factory reads the record again on
    // opening and must refuse it.
    quor::writeFileBytes(file("display.inf"), SimulatedDisplay::recordOf("JW6", 1).encode());
    EXPECT_THAT(failureOf([&] { factory->openDriver(progress); }), HasSubstr("another display"));
    quor::deleteFile(file("display.inf"));
    // A driver that is already open checks the card before writing too, so the earlier image
    // survives.
    EXPECT_THAT(failureOf([&] { upload(*driver, "into the empty folder"); }), HasSubstr("no display's card"));
    EXPECT_TRUE(quor::readFileBytes(file("setup.img")) == noise(100'000));
}
