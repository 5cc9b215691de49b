/*
 * Tests how LibUsbPort finds, opens, reads and writes displays, without any USB hardware. The port
 * gets its link from a function in the fixture, and each read or write on that link takes the next
 * entry of `transfers`. The link notes the last endpoint used and those it was told to clear, so a
 * test can compare them with the script.
 */
#include "devices/links/lib_usb_port.h"

#include <deque>

#include <gmock/gmock.h>

using namespace quor;
using testing::ElementsAre;

namespace {

class UsbDisplays : public testing::Test {
  protected:
    struct Link final : platform::UsbLink {
        explicit Link(UsbDisplays& test) : test(test) {}
        bool claim() override { return test.isFree; }
        size_t packetSize(uint8_t) const override { return 64; }
        Transfer read(uint8_t endpoint, std::span<uint8_t> buffer, std::chrono::milliseconds) override {
            const Transfer transfer = next(endpoint);
            // Fills each piece with its own length, so the gathered bytes show which transfers
            // they came from.
            std::fill_n(buffer.begin(), transfer.count, uint8_t(transfer.count));
            return transfer;
        }
        Transfer write(uint8_t endpoint, std::span<const uint8_t>, std::chrono::milliseconds) override {
            return next(endpoint);
        }
        void clearHalt(uint8_t endpoint) override { test.cleared.push_back(endpoint); }
        Transfer next(uint8_t endpoint) {
            test.lastEndpoint = endpoint;
            // at() throws when the script has run out, so a transfer too many fails the test.
            const Transfer transfer = test.transfers.at(0);
            test.transfers.pop_front();
            return transfer;
        }
        UsbDisplays& test;
    };

    bool isFree = true;
    bool isAllowed = true;
    std::deque<platform::UsbLink::Transfer> transfers;
    std::vector<int> cleared;
    int lastEndpoint = 0;
    // Declared last, so the port goes before the fields that its links refer to.
    LibUsbPort port{[this](const platform::UsbDevice&) {
        if (!isAllowed) throw std::system_error(EACCES, std::generic_category());
        return std::make_unique<Link>(*this);
    }};
};

} // namespace

TEST_F(UsbDisplays, AreKnownByTheirVendorOrTheirMaker) {
    // The first is known by its vendor, the second by its maker's name. The third shares the
    // second's ids but has another maker, and the fourth has an empty product name, so both are
    // left out.
    const auto found = libUsbDevicesOf({{1, 2, {0x3F8A, 0x37, "Brand", "JW6", "77"}},
                                        {1, 3, {0x03EB, 0x6119, "QUOR Ltd.", "Legacy"}},
                                        {1, 4, {0x03EB, 0x6119, "Other", "Board"}},
                                        {1, 5, {0x3F8A, 0x37, "Brand", ""}}});
    ASSERT_EQ(found.size(), 2u);
    EXPECT_EQ(found[0].serialNumber, "77");
    EXPECT_EQ(found[0].busName, "001");
    EXPECT_EQ(found[1].productName, "Legacy");
    EXPECT_EQ(LibUsbPort().open({{255, 255, {}}, "Gone", "", ""}), CommsError::UsbOpenFailed);
}

TEST_F(UsbDisplays, StayClosedWhenTheyAreRefused) {
    isFree = false;
    EXPECT_EQ(port.open({}), CommsError::DriverFailed);
    EXPECT_EQ(port.status(), CommsError::NotOpen);
    isAllowed = false;
    EXPECT_EQ(port.open({}), CommsError::UsbOpenFailed);
    EXPECT_THAT(port.openFailure().toUtf8(), testing::HasSubstr("udev"));
}

TEST_F(UsbDisplays, GatherPiecesAndClearTheirEndpointsAfterFailures) {
    ASSERT_FALSE(failed(port.open({})));
    std::vector<uint8_t> bytes;
    // The first read joins pieces of 1 and 2 bytes. The second gets 2 bytes and an error, which it
    // reports differently from the third, where the same error comes with no bytes and means a
    // timeout. Bytes are appended across all three reads.
    transfers = {{1}, {2}, {2, -7}, {0, -7}};
    EXPECT_FALSE(failed(port.readExact(bytes, 3)));
    EXPECT_EQ(port.readExact(bytes, 3).bits(), 0x81000000);
    port.useAlternateInEndpoint();
    EXPECT_EQ(port.readExact(bytes, 3), CommsError::Timeout);
    EXPECT_THAT(bytes, ElementsAre(1, 2, 2, 2, 2));

    // Five bytes are to be written each time: 5 is complete, 4 without an error is incomplete, and
    // an error with 0 is a driver failure.
    transfers = {{5}, {4}, {0, -9}};
    EXPECT_FALSE(failed(port.writeAll(bytes)));
    EXPECT_EQ(lastEndpoint, 0x02);
    port.useAlternateOutEndpoint();
    EXPECT_EQ(port.writeAll(bytes), CommsError::Incomplete);
    EXPECT_EQ(port.writeAll(bytes), CommsError::DriverFailed);
    port.close();
    EXPECT_THAT(cleared, ElementsAre(0x81, 0x82, 0x01, 0x82));
}
