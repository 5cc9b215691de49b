/*
 * Exchanges real datagrams over loopback between a CanPortUDP and a plain socket that plays the
 * remote host. The fixture opens the port and sends one frame, from which the peer learns the
 * port's address. Tests then compare the bytes of sent frames, or feed datagrams to the port and
 * collect the frames it makes of them. A marker frame ends each collection, so a test also proves
 * that the port still receives afterwards.
 */
#include "can/ports/can_port_udp.h"

#include "can/ports/port_fixtures.h"

using namespace quor;
using namespace std::chrono_literals;

namespace {

// The count is passed in and not derived from the records, so that a test can announce more
// records than it sends.
ByteList datagramOf(uint8_t count, const ByteList& records) {
    ByteList bytes = {'z', 'C', 'A', 'N', 0, count};
    bytes.insert(bytes.end(), records.begin(), records.end());
    return bytes;
}

class UdpBus : public testing::Test {
  protected:
    UdpBus() {
        // The peer binds first, with port 0 for any free one, because the CAN port needs that
        // number when it is created.
        peer.bind({platform::loopbackAddress, 0});
        auto* const monitored = new MonitoredPort<CanPortUDP>("localhost", peer.localPort(), 0);
        port = monitored;
        monitored->attachSink(sink, 9);
        EXPECT_EQ(port->open({}), CanStatus::Ok);
        sentAs({}); // tells the peer the address of the port
    }

    // Every call refreshes portAddress from the sender, which matters after a reopening, when the
    // local port may have changed.
    ByteList sentAs(const CanFrame& frame) {
        EXPECT_EQ(port->transmit(frame), CanStatus::Ok);
        EXPECT_TRUE(platform::PollSet({&peer}).poll(20s));
        ByteList bytes(600);
        const auto datagram = peer.receiveFrom(bytes).value();
        portAddress = datagram.sender;
        bytes.resize(datagram.size);
        return bytes;
    }

    // Each reception uses up one of 20 tries, even an empty one, so a silent port fails after
    // about 20 seconds instead of hanging.
    std::vector<CanFrame> framesIn(const ByteList& datagram) {
        constexpr uint32_t endMark = 0x7EE;
        peer.sendTo(datagram, portAddress);
        peer.sendTo(datagramOf(1, {2, 4, 0, 0xEE, 7, 0, 0}), portAddress);
        std::vector<CanFrame> frames;
        for (int tries = 0; tries < 20; ++tries) {
            const CanReception got = port->receive(1s);
            if (got.status == CanStatus::NothingReceived) continue;
            EXPECT_EQ(got.status, CanStatus::Ok);
            if (got.frame.identifier == endMark) return frames;
            frames.push_back(got.frame);
        }
        ADD_FAILURE() << "the port has stopped receiving";
        return frames;
    }

    platform::UdpSocket peer;
    platform::Endpoint portAddress;
    const std::shared_ptr<RecordingSink> sink = std::make_shared<RecordingSink>();
    CanPortPtr port;
};

} // namespace

TEST_F(UdpBus, CarriesEveryKindOfFrame) {
    // A record is a kind, a length, a zero and the identifier with its lowest byte first. The
    // length of 6 counts four identifier bytes and two data bytes.
    EXPECT_EQ(sentAs(frameOf(0x123, {1, 2})), datagramOf(1, {2, 6, 0, 0x23, 1, 0, 0, 1, 2}));
    EXPECT_EQ(sink->entries.back().head.tag, 9);
    EXPECT_EQ(sink->entries.back().data, "\1\2");
    EXPECT_EQ(sink->entries[1].data, "Resolved remote host: 127.0.0.1");
    EXPECT_EQ(sentAs(frameOf(0x38FF0001)), datagramOf(1, {2, 4, 0, 1, 0, 0xFF, 0x98}));
    const CanFrame shortFd{.identifier = 1, .isFd = true, .switchesBitRate = true, .length = 1, .data = {7}};
    // Kind 3 carries FD frames and has a flag byte before the data. It counts towards the length:
    // 4 + 1 + 1 = 6.
    EXPECT_EQ(sentAs(shortFd), datagramOf(1, {3, 6, 0, 1, 0, 0, 0, 3, 7}));

    for (const CanFrame& frame : {shortFd, frameOf(5, ByteList(64, 0xAB)), frameOf(0x78FF0001, ByteList(3))})
        EXPECT_EQ(framesIn(sentAs(frame)), std::vector{frame});
}

TEST_F(UdpBus, DropsWhatIsDamagedAndGoesOn) {
    const CanFrame first = frameOf(1, {0xAA});
    // The middle record has the unknown kind 7. Its length of 3 tells the port how far to skip to
    // reach the next one.
    EXPECT_EQ(framesIn(datagramOf(3, {2, 5, 0, 1, 0, 0, 0, 0xAA, 7, 3, 0, 9, 9, 9, 2, 4, 0, 2, 0, 0, 0})),
              (std::vector{first, frameOf(2)}));
    // The second record claims 12 bytes but ends early. The frame before it is still delivered.
    EXPECT_EQ(framesIn(datagramOf(2, {2, 5, 0, 1, 0, 0, 0, 0xAA, 2, 12, 0, 1})), std::vector{first});

    ByteList tooLong = datagramOf(1, {2, 4, 0, 1, 0, 0, 0});
    // One byte over 512 is enough to have the whole datagram dropped, even with a well-formed
    // record at its start.
    tooLong.resize(513);
    const ByteList damaged[] = {
        {},
        {'z', 'C', 'A', 'N'},
        {'z', 'C', 'A', 'N', 1, 1, 2, 4, 0, 1, 0, 0, 0},
        datagramOf(1, {2, 3, 0, 1, 0, 0}),
        datagramOf(1, {2, 13, 0, 1, 0, 0, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9}),
        datagramOf(1, {2, 4, 0, 0, 8, 0, 0}), // a standard identifier of 12 bits
        // An impossible length for CAN FD.
        datagramOf(1, {3, 14, 0, 1, 0, 0, 0, 1, 1, 2, 3, 4, 5, 6, 7, 8, 9}),
        tooLong,
    };
    for (const ByteList& datagram : damaged) EXPECT_TRUE(framesIn(datagram).empty()) << &datagram - damaged;
}

TEST_F(UdpBus, IsWokenFromItsWait) {
    // The wake comes before the wait and must be remembered, or the next line would block for an
    // hour.
    port->wake();
    EXPECT_EQ(port->receive(1h).status, CanStatus::NothingReceived);
}

TEST_F(UdpBus, KeepsItsPortWhileThatIsFree) {
    const uint16_t first = portAddress.port;
    port->close();
    ASSERT_EQ(port->open({}), CanStatus::Ok);
    sentAs({});
    EXPECT_EQ(portAddress.port, first);

    port->close();
    platform::UdpSocket other;
    // The peer now occupies the earlier number, so the port has to settle for another one instead
    // of failing.
    other.bind({platform::anyAddress, first});
    ASSERT_EQ(port->open({}), CanStatus::Ok);
    sentAs({});
    EXPECT_NE(portAddress.port, first);
}

TEST_F(UdpBus, AnswersItsLastSenderWithoutAHost) {
    const uint16_t freed = portAddress.port;
    port = new CanPortUDP("", 0, freed);
    ASSERT_EQ(port->open({}), CanStatus::Ok);
    // No sender is known yet, and transmitting still reports Ok. The datagrams from framesIn then
    // make the peer the destination.
    EXPECT_EQ(port->transmit({}), CanStatus::Ok);
    framesIn({});
    EXPECT_EQ(sentAs(frameOf(3)), datagramOf(1, {2, 4, 0, 3, 0, 0, 0}));
}

TEST_F(UdpBus, TellsWhyItStaysClosed) {
    // The fixture's port still holds this local port, so the second bind must fail. A fixed local
    // port isn't replaced by a free one.
    CanPortUDP second("localhost", 1, portAddress.port);
    EXPECT_EQ(second.open({}), CanStatus::LocalPortRefused);
    EXPECT_EQ(second.openFailure(), "Bind failed - error 98: " + systemErrorText(EADDRINUSE));
    EXPECT_EQ(second.transmit({}), CanStatus::NotOpen);
    EXPECT_EQ(CanPortUDP("::1", 1, 0).open({}), CanStatus::HostUnknown);
}
