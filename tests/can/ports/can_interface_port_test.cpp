/*
 * Tests CAN ports on top of the kernel's network interfaces without needing any hardware. The
 * fixture is itself the list of interfaces that the ports are given: it keeps their state in a
 * vector, and its sockets share one queue, so a frame that is sent can be received again. Tests
 * set the rights, a refused rate, the interfaces' state or the queue, then open a port and check
 * its status, the interfaces and the records in an attached sink. Changes to interfaces pass
 * through changed(), which refuses them as a kernel would and counts them.
 */
#include "can/ports/can_interface_port.h"

#include <gmock/gmock.h>

#include "can/ports/port_fixtures.h"

using namespace quor;
using namespace std::chrono_literals;
using platform::CanInterface;
using platform::CanMessage;

namespace {

/// Replaces the kernel's CAN interfaces, which most computers don't have.
class KernelAdapters : public testing::Test, protected platform::CanInterfaces {
  protected:
    struct Socket final : platform::CanSocket {
        explicit Socket(KernelAdapters& kernel) : kernel(kernel) {}
        std::optional<CanMessage> receive(std::chrono::milliseconds, const platform::WakeEvent&) override {
            // This comes before the queue is looked at, so a missing adapter is told even while
            // messages are waiting.
            if (kernel.interfaces.empty()) throw std::system_error(ENODEV, std::generic_category());
            // Returns at once instead of waiting for the timeout, which keeps the tests quick.
            if (kernel.bus.empty()) return std::nullopt;
            const CanMessage next = kernel.bus.front();
            kernel.bus.pop_front();
            return next;
        }
        bool send(const CanMessage& message, std::chrono::milliseconds) override {
            // Ten waiting messages stand for a full transmit buffer.
            if (kernel.bus.size() >= 10) return false;
            kernel.bus.push_back(message);
            return true;
        }
        KernelAdapters& kernel;
    };

    std::vector<CanInterface> list() override { return interfaces; }
    void setUp(const CanInterface& interface, bool isUp) override { changed(interface).isUp = isUp; }
    void configure(const CanInterface& interface, const platform::CanRates& rates,
                   uint32_t restartDelay) override {
        CanInterface& target = changed(interface);
        // A running interface can't be given new rates, so the port has to take it down first.
        ASSERT_FALSE(target.isUp);
        target.rates.nominal = rates.nominal; // like the kernel, sets this before it finds an impossible rate
        if (rates.nominal.bitRate == refusedRate) throw std::system_error(EINVAL, std::generic_category());
        target.rates = rates;
        target.restartDelay = restartDelay;
    }
    // Ports work on copies from list(), so this looks up the original. The index is used as the
    // position in the vector and has to match it.
    CanInterface& changed(const CanInterface& interface) {
        if (!hasRights) throw std::system_error(EPERM, std::generic_category());
        if (interfaces.empty()) throw std::system_error(ENODEV, std::generic_category());
        ++changes;
        return interfaces[interface.index];
    }
    // Isn't counted as a change and needs no rights here.
    void restart(const CanInterface&) override { ++restarts; }
    std::unique_ptr<platform::CanSocket> open(const CanInterface&) override {
        return std::make_unique<Socket>(*this);
    }

    std::vector<CanInterface> interfaces = {
        {.name = "can0", .driver = "peak_usb", .index = 0, .supportsFd = true, .clock = 80'000'000},
        {.name = "can1", .driver = "kvaser_usb", .product = "Kvaser USBcan", .index = 1},
        {.name = "can2", .driver = "kvaser_usb", .product = "Kvaser USBcan", .index = 2},
        {.name = "can3", .driver = "peak_pciefd", .index = 3},
        {.name = "can4", .driver = "peak_usb", .product = "PCAN-USB", .index = 4},
        {.name = "can5", .driver = "gs_usb", .index = 5},
        {.name = "can6", .driver = "kvaser_pci", .index = 6},
        {.name = "vcan0", .index = 7, .isVirtual = true},
    };
    std::deque<CanMessage> bus;
    bool hasRights = true;
    uint32_t refusedRate = 0;
    int changes = 0;
    int restarts = 0;
    // Declared last, so it is made after the interfaces that it uses and destroyed before them.
    // 0x51 is 81, the number under which can0 is listed.
    MonitoredPort<CanInterfacePort> peak{CanAdapterFamily::Peak, 0x51, *this};
};

} // namespace

TEST_F(KernelAdapters, AreToldApartByTheirDrivers) {
    const auto listed = [&](CanAdapterFamily family) {
        String text;
        for (const CanChannel& channel : listCanChannels(family, *this))
            text += String("%0 %1; ").arg(channel.number).arg(channel.name).text();
        return text;
    };
    // USB and PCI adapters are numbered separately, from 81 and from 65. An interface without a
    // product gets a general name, and can5 appears in neither list because its driver belongs to
    // neither family.
    EXPECT_EQ(listed(CanAdapterFamily::Peak),
              "65 PCAN-PCI interface, channel 1; 81 PCAN-USB interface, channel 1; 82 PCAN-USB; ");
    EXPECT_EQ(
        listed(CanAdapterFamily::Kvaser),
        "0 Kvaser USBcan (can1); 1 Kvaser USBcan (can2); 2 Kvaser CAN Port 3; 128 Virtual CAN Port 1; ");
    // Asks the real kernel, so it has to work on computers with any or no CAN interfaces.
    EXPECT_NO_THROW(platform::CanInterfaces::system().list());
}

TEST_F(KernelAdapters, OpenAtTheRatesThatTheyCanMake) {
    // A rate that isn't offered is replaced by one that is: 600'000 becomes 500'000 here, and
    // 80'000 becomes 83'000 below.
    ASSERT_EQ(peak.open({600'000, 0}), CanStatus::Ok);
    EXPECT_EQ(peak.runningTiming(), (CanBitTiming{500'000, 0}));
    ASSERT_EQ(peak.open({500'000, 2'000'000, 80, 80}), CanStatus::Ok);
    // At 80 MHz a bit of 2 Mbit/s lasts 40 clock ticks: one for synchronisation, 31 up to the
    // sample point and 8 after it. 32 of 40 is the 80% asked for.
    EXPECT_EQ(interfaces[0].rates.data->segments, (platform::CanSegments{1, 31, 8, 8}));
    EXPECT_EQ(peak.runningTiming(), (CanBitTiming{500'000, 2'000'000, 80, 80}));
    // 80 MHz divided by 3 Mbit/s is no whole number of ticks. The failed attempt also leaves the
    // interface down, as it was at first.
    EXPECT_EQ(peak.open({500'000, 3'000'000}), CanStatus::InvalidParameter);
    EXPECT_FALSE(interfaces[0].isUp);

    interfaces[2].isUp = true;
    // Channel 1 of this family is can2, which isn't marked as supporting FD, so the data rate is
    // dropped and runningTiming() tells 0.
    CanInterfacePort kvaser(CanAdapterFamily::Kvaser, 1, *this);
    ASSERT_EQ(kvaser.open({80'000, 2'000'000}), CanStatus::Ok);
    EXPECT_EQ(kvaser.runningTiming(), (CanBitTiming{83'000, 0}));
    kvaser.close();
    EXPECT_TRUE(interfaces[2].isUp);
}

TEST_F(KernelAdapters, TakeTheRunningRateWhenTheUserMayNotSetOne) {
    hasRights = false;
    // The interface is down and can't be started without rights, so the user is told the command
    // that does it.
    EXPECT_EQ(peak.open({500'000, 0}), CanStatus::NotInitialised);
    EXPECT_THAT(peak.openFailure().toUtf8(),
                testing::EndsWith("ip link set can0 up type can bitrate 500000"));

    const auto sink = std::make_shared<RecordingSink>();
    peak.attachSink(sink);
    // Now it runs already, at another rate than the one asked for. The port opens at that rate and
    // leaves a caution in the sink, which is attached beforehand to catch it.
    interfaces[0].isUp = true;
    interfaces[0].rates = {{250'000, 75}};
    ASSERT_EQ(peak.open({500'000, 0}), CanStatus::Ok);
    EXPECT_EQ(peak.runningTiming(), (CanBitTiming{250'000, 0, 75}));
    EXPECT_THAT(sink->entries.back().data, testing::StartsWith("CAUTION"));
    EXPECT_EQ(sink->entries.back().head.kind, qcap::RecordKind::Error);
    EXPECT_EQ(sink->entries.back().head.tag, qcap::textTag);
}

TEST_F(KernelAdapters, AreLeftAsTheyWereFound) {
    const auto state = [this] {
        const CanInterface& now = interfaces[0];
        return std::tuple(now.isUp, now.rates.nominal.bitRate, now.restartDelay);
    };
    for (const bool isUp : {true, false}) {
        interfaces[0].isUp = isUp;
        interfaces[0].rates = {{250'000, 75}};
        interfaces[0].restartDelay = 7;
        // configure() stores the nominal rate before it throws, so the port has to put the old
        // 250'000 back after the failure.
        refusedRate = 1'000'000;
        EXPECT_EQ(peak.open({1'000'000, 0}), CanStatus::NotInitialised);
        EXPECT_EQ(state(), std::tuple(isUp, 250'000, 7));
        ASSERT_EQ(peak.open({500'000, 0}), CanStatus::Ok);
        // While the port is open the restart delay is 100. close() brings back the 7 along with
        // the rate and the up or down state.
        EXPECT_EQ(state(), std::tuple(true, 500'000, 100));
        peak.close();
        EXPECT_EQ(state(), std::tuple(isUp, 250'000, 7));
    }
    interfaces[0].isUp = true;
    interfaces[0].state = platform::CanBusState::BusOff;
    changes = 0;
    // The interface already runs at this rate, so it is used as it is. Only the controller, which
    // is off the bus, is restarted.
    ASSERT_EQ(peak.open({250'000, 0}), CanStatus::Ok);
    peak.close();
    EXPECT_EQ(std::pair(changes, restarts), std::pair(0, 1)) << "others listen at that rate";
}

TEST_F(KernelAdapters, CarryFramesAndTellErrorsOnTheBus) {
    EXPECT_EQ(peak.resetBus(), CanStatus::NeedsOpenPort);
    ASSERT_EQ(peak.open({500'000, 2'000'000}), CanStatus::Ok);
    const auto sink = std::make_shared<RecordingSink>();
    peak.attachSink(sink);
    // 20 bytes make this an FD frame. The second frame of the loop is an extended remote request
    // for one byte.
    CanFrame fd = frameOf(0x2ABCDEF0, ByteList(20, 7));
    fd.switchesBitRate = true;
    for (const CanFrame& frame : {fd, frameOf(0x61234567, {0})}) {
        EXPECT_EQ(peak.transmit(frame), CanStatus::Ok);
        EXPECT_EQ(peak.receive(0ms).frame, frame);
    }
    EXPECT_EQ(peak.transmit(frameOf(1, ByteList(10))), CanStatus::InvalidParameter);
    // Each transmit and each receive adds one entry, so two rounds fill 0 to 3: entry 1 is the
    // first frame received, and entry 4 is the frame refused for its 10 bytes.
    const RecordingSink::Entry received = sink->entries.at(1), refused = sink->entries.at(4);
    EXPECT_EQ(received.head.kind, qcap::RecordKind::Received);
    EXPECT_EQ(std::get<uint32_t>(received.head.header), identifierWord(fd.id()));
    EXPECT_EQ(received.data, std::string(20, 7));
    EXPECT_EQ(std::pair(refused.head.kind, refused.data),
              std::pair(qcap::RecordKind::SendError, std::string("ERROR")));

    using Error = CanMessage::Error;
    // An overrun or a bus error comes without a frame, so the status also says that nothing was
    // received.
    for (const auto& [error, status] :
         {std::pair{Error::Overrun, CanStatus::Overrun | CanStatus::NothingReceived},
          {Error::Bus, CanStatus::NothingReceived},
          {Error::Passive, CanStatus::ErrorPassive},
          {Error::BusOff, CanStatus::BusOff}}) {
        bus = {{.error = error}};
        EXPECT_EQ(peak.receive(0ms).status, status);
    }
    // Only the bus-off message of the loop has led to a restart.
    EXPECT_EQ(restarts, 1);
    // Errors from before the port was opened can only be seen in the controller's state.
    interfaces[0].state = platform::CanBusState::Passive;
    // The state may be noticed only after several calls, so receive() is repeated.
    EXPECT_TRUE(eventually([&] { return peak.receive(0ms).status == CanStatus::ErrorPassive; }));
    interfaces[0].state = platform::CanBusState::BusOff;
    // The overrun was already told by receive() in the loop, but busStatus() still includes it.
    EXPECT_EQ(peak.busStatus(), CanStatus::BusOff | CanStatus::Overrun);

    // With the queue full, send() returns false. That is a passing state, so the port stays ready,
    // unlike after the loss of the adapter below.
    bus.resize(10);
    EXPECT_EQ(peak.transmit(fd), CanStatus::TransmitBufferFull);
    EXPECT_TRUE(peak.isReady());
    interfaces.clear();
    EXPECT_EQ(peak.receive(0ms).status, CanStatus::HardwareMissing);
    EXPECT_FALSE(peak.isReady());
}
