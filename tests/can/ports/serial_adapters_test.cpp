/*
 * Drives serial and USB-CAN ports over a pseudo-terminal: the port opens the path of one end, and
 * the test plays the device on the other. The fixture's device list gives that same path to a
 * plain cable and to an adapter, so both compete for one line. send() and message() feed the port,
 * while take() and takeCommand() read what it wrote. The Shiftec tests call openAdapter() first,
 * which also consumes the start command, so that later reads begin with the next one.
 */
#include <fcntl.h>
#include <unistd.h>

#include <fstream>
#include <numeric>
#include <random>

#include <gmock/gmock.h>

#include "can/ports/diagnosis/serial_control_lines.h"
#include "can/ports/port_fixtures.h"
#include "can/ports/shiftec_can_port.h"
#include "support/temporary_folder.h"

using namespace quor;
using namespace std::chrono_literals;

namespace {

/// The tests connect a port with a pseudo-terminal, and use its other end themselves.
class SerialAdapters : public testing::Test {
  protected:
    // The path is only filled in after adapter was constructed with lister(). This works because
    // the lister reads path each time it is called.
    SerialAdapters() {
        unlockpt(far->get());
        path = ptsname(far->get());
    }

    void send(const ByteList& bytes) {
        ASSERT_EQ(write(far->get(), bytes.data(), bytes.size()), ssize_t(bytes.size()));
    }
    // Stops early on an error or after 20 s without data. The result has count bytes in any case,
    // with zeros for those that did not come, so a comparison fails instead of hanging.
    ByteList take(size_t count) {
        ByteList bytes(count);
        for (size_t got = 0; got < count && platform::PollSet({&*far}).poll(20s);) {
            const ssize_t more = read(far->get(), bytes.data() + got, count - got);
            if (more <= 0) break;
            got += size_t(more);
        }
        return bytes;
    }
    /// Returns the next command, except those that only keep the adapter alive.
    ByteList takeCommand() {
        // If nothing arrives, take() returns zeros, whose first byte is not 0xCE, so the loop
        // ends.
        for (;;)
            if (const ByteList command = take(19); command[0] != 0xCE || command[8] != 0) return command;
    }
    FtdiDeviceLister lister() const {
        return [this] { return FtdiDevices{{0, "Cable", "A1", path}, {1, "Shiftec USB-CAN", "S7", path}}; };
    }
    // Byte 8 is 1 here and 0 in a keep-alive command. Byte 14 is the low byte of the sum: 0xCE + 7
    // + 1 = 0xD6.
    void openAdapter() {
        ASSERT_EQ(adapter.open({750'000}), CanStatus::Ok);
        EXPECT_EQ(takeCommand(), (ByteList{0xCE, 7, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0xD6, 0, 0, 0, 0}));
    }

    // Pads a message of the adapter to 14 bytes with zeros and appends the low byte of their sum.
    static ByteList message(ByteList bytes) {
        bytes.resize(14);
        bytes.push_back(uint8_t(std::accumulate(bytes.begin(), bytes.end(), 0)));
        return bytes;
    }

    // Optional so that a test can close this end early, which hangs up the line.
    std::optional<platform::Descriptor> far{posix_openpt(O_RDWR | O_NOCTTY)};
    std::filesystem::path path;
    ShiftecCanPort adapter{1, lister()};
};

} // namespace

TEST_F(SerialAdapters, AreFoundByWhatTheirUsbDevicesSay) {
    const TemporaryFolder tree;
    const auto add = [&](const std::string& name, const std::string& driver, const std::string& product) {
        const auto usb = tree.path / "devices" / name;
        std::filesystem::create_directories(usb / "1.0/line");
        std::ofstream(usb / "idVendor") << "0403\n";
        std::ofstream(usb / "product") << product << '\n';
        std::ofstream(usb / "serial") << name << '\n';
        // The target does not exist, so the driver can only be told from the text of the link.
        std::filesystem::create_symlink("../drivers/" + driver, usb / "1.0/line/driver");
        std::filesystem::create_directories(tree.path / "class/tty" / name);
        std::filesystem::create_symlink(usb / "1.0/line", tree.path / "class/tty" / name / "device");
    };
    add("ttyUSB10", "ftdi_sio", "Shiftec USB-CAN");
    add("ttyUSB2", "ftdi_sio", "Shiftec USB");
    add("ttyUSB3", "ftdi_sio", "SHIFTEC CAN");
    add("ttyUSB0", "cp210x", "Shiftec CAN");
    std::filesystem::create_directories(tree.path / "class/tty/tty0");

    const FtdiDevices found =
        ShiftecCanPort::listAdapters(ftdiDevicesOf(platform::listUsbSerialLines(tree.path)));
    ASSERT_EQ(found.size(), 1u);
    // The index counts all FTDI devices in the numeric order of their names: ttyUSB2 is 0, ttyUSB3
    // is 1 and ttyUSB10 is 2. Sorted as text, ttyUSB10 would come first.
    EXPECT_EQ(found[0].index, 2u);
    EXPECT_EQ(found[0].line, "/dev/ttyUSB10");
    EXPECT_EQ(found[0].serialNumber, "ttyUSB10");
    EXPECT_EQ(found[0].vendorId, 0x0403);
}

TEST_F(SerialAdapters, ALinePassesBytesAsTheyAreAndTimesOut) {
    SerialPort port({.baudRate = 9600, .readTimeout = {20s}});
    ASSERT_FALSE(failed(port.open(path)));
    EXPECT_EQ(port.byteTimeMs(), 1);
    // A terminal in its default mode would translate or act on several of these, such as carriage
    // return, Ctrl-C, XOFF and Ctrl-D.
    const ByteList awkward = {'\r', '\n', 3, 0x11, 0x13, 0, 0xFF, 0x7F, 4, 26};
    EXPECT_FALSE(failed(port.writeAll(awkward)));
    EXPECT_EQ(take(10), awkward);

    // readExact() appends, so 42 stays in front. The check runs repeatedly during the wait, and
    // its third call sends the last 6 bytes, so the data arrives in two parts.
    ByteList bytes = {42};
    send({awkward.begin(), awkward.begin() + 4});
    int checks = 0;
    EXPECT_FALSE(failed(port.readExact(bytes, 10, [&] {
        if (++checks == 3) send({awkward.begin() + 4, awkward.end()});
        return true;
    })));
    EXPECT_EQ(ByteList(bytes.begin() + 1, bytes.end()), awkward);
    EXPECT_FALSE(failed(port.readExact(bytes, 5, [] { return false; })));
    EXPECT_EQ(bytes.size(), 11u);

    port.setReadTimeout(1ms);
    EXPECT_EQ(port.read(bytes).result, CommsError::Timeout);
    send({1, 2});
    // Both bytes must be queued before the read, or it might return just one of them.
    ASSERT_TRUE(eventually([&] { return port.statusAndQueued().count == 2; }));
    EXPECT_EQ(port.read(bytes).result.bits(), 0x81000000);
    far.reset();
    EXPECT_TRUE(port.read(bytes).result.has(CommsError::DriverFailed));
}

TEST_F(SerialAdapters, ALineIsWatchedAndControlled) {
    const auto sink = std::make_shared<RecordingSink>();
    MonitoredPort<WithControlLines<SerialPort>> port({.baudRate = 9600, .readTimeout = {20s}});
    EXPECT_EQ(port.modemStatus(), 0u);
    port.attachSink(sink, 5);
    ASSERT_FALSE(failed(port.open(path)));
    port.writeAll(ByteList{'o', 'u', 't'});
    send({'i', 'n'});
    ByteList bytes(2);
    port.read(bytes);
    port.setReadTimeout(1ms);
    port.read(bytes);
    std::string told;
    for (const auto& [head, data] : sink->entries)
        told += std::to_string(int(head.kind)) + data + std::to_string(head.tag) + ' ';
    // Each entry shows as kind, data and tag. Data written and read carries the tag 5 from
    // attachSink(), whereas the timeout's entry has 3.
    EXPECT_EQ(told, "1out5 2in5 8ERROR3 ");

    EXPECT_FALSE(failed(port.setControlLine(platform::LineControl::Xoff)));
    port.setControlLine(platform::LineControl::Xon);
    WithControlLines<FtdiPort> converter({.baudRate = 9600}, lister());
    port.close();
    ASSERT_FALSE(failed(converter.open(0)));
    EXPECT_EQ(converter.setControlLine(platform::LineControl::Xoff), CommsError::DriverFailed);
}

TEST_F(SerialAdapters, ALineStaysClosedWhenItIsRefused) {
    SerialPort withParity({.baudRate = 9600, .parity = platform::Parity::Even});
    EXPECT_EQ(withParity.open(path), CommsError::ParityUnsupported);
    EXPECT_EQ(withParity.status(), CommsError::NotOpen);
    FtdiPort withHandshake({.baudRate = 9600, .flowControl = platform::FlowControl::RtsCts}, lister());
    EXPECT_EQ(withHandshake.open(0), CommsError::Refused);
    EXPECT_FALSE(withHandshake.isOpen());
    EXPECT_EQ(FtdiPort({}, lister()).open(0), CommsError::Refused);
    // The cable is connected, but no adapter.
    EXPECT_EQ(ShiftecCanPort(0, lister()).open({}), CanStatus::DeviceRefused);

    FtdiPort holder({.baudRate = 9600}, lister());
    ASSERT_FALSE(failed(holder.openBySerial("S7")));
    EXPECT_EQ(adapter.open({}), CanStatus::DeviceRefused);
    EXPECT_THAT(adapter.openFailure().toUtf8(), testing::HasSubstr(quor::systemErrorText(EBUSY).toUtf8()));
    holder.close();

    // Root may open a file whatever its permissions are, so a test run as root acts as another
    // user for the attempt.
    std::filesystem::permissions(path, std::filesystem::perms::none);
    const bool isRoot = geteuid() == 0;
    if (isRoot && seteuid(65534) != 0) return;
    const CanStatus status = adapter.open({});
    // Root rights return before the results are checked, so a failed check cannot leave the
    // process without them.
    ASSERT_TRUE(!isRoot || seteuid(0) == 0);
    EXPECT_EQ(status, CanStatus::DeviceRefused);
    EXPECT_THAT(adapter.openFailure().toUtf8(), testing::HasSubstr("'dialout'"));
}

TEST_F(SerialAdapters, ShiftecSendsFramesAndKeepsItsAdapterAlive) {
    openAdapter();
    EXPECT_EQ(adapter.runningTiming(), (CanBitTiming{500'000, 0}));
    EXPECT_EQ(adapter.transmit(frameOf(0x123, {0x11, 0x22, 0x33})), CanStatus::Ok);
    // Bytes 6 to 9 hold the identifier, lowest byte first, and the data starts at byte 10. The sum
    // is 0x15C, of which 0x5C is sent.
    EXPECT_EQ(takeCommand(),
              (ByteList{0xCF, 3, 0, 0, 0, 0, 0x23, 1, 0, 0, 0x11, 0x22, 0x33, 0, 0, 0, 0, 0, 0x5C}));
    EXPECT_EQ(adapter.transmit(frameOf(1, ByteList(12))), CanStatus::InvalidParameter);

    EXPECT_EQ(adapter.receive(1100ms).status, CanStatus::NothingReceived);
    EXPECT_EQ(take(19), (ByteList{0xCE, 7, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xD5, 0, 0, 0, 0}));
    // A wake that comes before receive() still counts, or this call would wait for an hour.
    adapter.wake();
    EXPECT_EQ(adapter.receive(1h).status, CanStatus::NothingReceived);

    far.reset();
    EXPECT_EQ(adapter.receive(20s).status, CanStatus::HardwareMissing);
    EXPECT_EQ(adapter.transmit({}), CanStatus::HardwareMissing);
}

TEST_F(SerialAdapters, ShiftecFollowsItsStatusMessages) {
    openAdapter();
    const ByteList remote = message({0xC1, 0x12, 0x01, 0x02, 0x03, 0x64});
    send(remote);
    // The remote bit of older adapters has no meaning.
    EXPECT_FALSE(adapter.receive(20s).frame.isRemote);
    // The 5 in byte 6 becomes the time of the frame that follows, 5 ms.
    send(message({0xC2, 2, 0, 96, 0, 0, 5}));
    send(message({0xC1, 0x01, 9})); // this frame must not be received
    send(remote);
    const CanReception got = adapter.receive(20s);
    EXPECT_EQ(got.frame, frameOf(0x64030201, {0, 0}));
    EXPECT_EQ(got.time, 5ms);

    // Only byte 4 varies and decides the state. receive() returns for the change alone, without a
    // frame, so the state is combined with NothingReceived.
    for (const auto [errors, state] : {std::pair{97, CanStatus::ErrorWarning},
                                       {0x80, CanStatus::ErrorPassive},
                                       {0xFF, CanStatus::BusOff}}) {
        send(message({0xC2, 2, 0, 3, uint8_t(errors)}));
        EXPECT_EQ(adapter.receive(20s).status, state | CanStatus::NothingReceived);
        EXPECT_EQ(adapter.busStatus(), state);
    }
}

TEST_F(SerialAdapters, ShiftecDeliversEverySoundFrameAmongTornAndDamagedMessages) {
    openAdapter();
    std::mt19937 random(47);
    ByteList stream;
    std::vector<CanFrame> sound;
    const auto add = [&](const ByteList& bytes) { stream.insert(stream.end(), bytes.begin(), bytes.end()); };
    for (int number = 0; number < 2000; ++number) {
        const auto low = uint8_t(number), high = uint8_t(number >> 8);
        // The data consists of bytes that also start messages or commands, so a search for the
        // next start meets false ones.
        const ByteList whole = message({0xC1, 0x14, low, high, 0, 0, 0xC1, 0xCE, 0xC2, 0xCF});
        ByteList noise = whole;
        switch (random() % 5) {
            case 0:
                noise[1 + random() % 14] ^= 0x40;
                break;
            case 1:
                noise.resize(1 + random() % 14);
                break;
            case 2:
                noise = {0xCF, 0xCE, 0x55};
                break;
            case 3:
                noise = {0xCE, 7, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xD5, 0, 0, 0, 0};
                break;
            default:
                noise.clear();
        }
        // One damaged message in 256 has the right checksum by chance, and looks sound.
        ByteList both = noise;
        // A false message may start in the noise and run on into the sound one, so each start in
        // the noise is tried with the 14 bytes after it. Where one fits, the noise is left out,
        // since the expected list would no longer be certain.
        both.insert(both.end(), whole.begin(), whole.end());
        bool looksSound = false;
        for (auto start = both.begin(); start < both.begin() + ptrdiff_t(noise.size()); ++start)
            looksSound |=
                (*start == 0xC1 || *start == 0xC2) && message({start, start + 14}).back() == start[14];
        add(looksSound ? whole : both);
        sound.push_back(frameOf(uint32_t(number), {0xC1, 0xCE, 0xC2, 0xCF}));
    }

    std::vector<CanFrame> received;
    const auto receiveAll = [&] {
        for (CanReception got; got = adapter.receive(0ms), got.status == CanStatus::Ok;)
            received.push_back(got.frame);
        return received.size() >= sound.size();
    };
    // Pieces of 1 to 20 bytes cut the messages at varying places. Draining after each piece keeps
    // the line's buffer from filling, which would block send() in this same thread.
    for (auto rest = stream.begin(); rest != stream.end();) {
        const auto end = rest + std::min<ptrdiff_t>(1 + random() % 20, stream.end() - rest);
        send({std::exchange(rest, end), end});
        adapter.wake();
        receiveAll();
    }
    EXPECT_TRUE(eventually(receiveAll)) << received.size();
    EXPECT_TRUE(received == sound);
}
