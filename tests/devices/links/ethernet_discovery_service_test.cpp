/*
 * Runs the discovery service against simulated displays on a loopback UDP socket, and tests the
 * presence list and the device keys on their own. A background thread answers each valid request
 * with the current `replies`, while the test's thread swaps those replies and pumps the UI loop.
 * The service's signals write "+", "~" or "-" and the device key into `told`, which the tests
 * search and compare.
 */
#include "devices/links/ethernet_discovery_service.h"

#include <gtest/gtest.h>

#include "devices/display_commands.h"
#include "platform/udp_socket.h"
#include "support/ui_thread.h"

using namespace std::chrono_literals;
using Presence = quor::EthernetPresenceInfo;
namespace presence = Display::presence;

namespace {

// Builds a reply that starts with the presence tag, is zero up to `size`, and has its serial text
// at byte 68. The default size leaves 32 bytes for the serial; a longer one would be written past
// the end.
std::vector<uint8_t> replyOf(const std::string& serial, size_t size = 100) {
    std::vector<uint8_t> reply(quor::presenceTag.begin(), quor::presenceTag.end());
    reply.resize(size);
    std::ranges::copy(serial, reply.begin() + 68);
    return reply;
}

/// The simulated displays share a socket, and answer only on the loopback network.
class Discovery : public UiThread {
  protected:
    Discovery() {
        displays.bind({});
        // The service is made late because it needs the port, which is known once the socket is
        // bound.
        service.emplace(displays.localPort(), 100ms);
        const auto note = [this](const char* sign) {
            return [this, sign](const Presence& display) { told += sign + display.deviceKey() + ' '; };
        };
        service->deviceAppeared.connect(&*service, note("+"));
        service->deviceChanged.connect(&*service, note("~"));
        service->deviceLost.connect(&*service, note("-"));
        service->presenceReceived.connect(&*service, [this] { ++presences; });
        answering = std::jthread([this](std::stop_token end) {
            while (!end.stop_requested()) answer();
        });
        service->start();
    }

    void answer() {
        // The short wait lets the thread look at its stop token about every 10 ms even when no
        // request comes.
        platform::PollSet({&displays}).poll(10ms);
        std::array<uint8_t, 24> request;
        const auto datagram = displays.receiveFrom(request);
        if (!datagram || request != quor::discoveryRequest ||
            datagram->sender.address != platform::loopbackAddress)
            return;
        // The test's thread may exchange the replies at any time, so the lock is held until the
        // whole set has been sent.
        const std::scoped_lock locked(lock);
        for (const auto& reply : replies) displays.sendTo(reply, datagram->sender);
    }
    void answerWith(std::vector<std::vector<uint8_t>> next) {
        const std::scoped_lock locked(lock);
        replies = std::move(next);
    }
    /// Searches again and again until the service has reported `news`.
    bool searchUntil(const std::string& news) {
        // The first check searches at once, since `next` is already due; later searches follow at
        // steps of 2 s. The whole of `told` is looked through, so news from an earlier step counts
        // too unless it was cleared.
        auto next = std::chrono::steady_clock::now();
        return runUntil([&] {
            if (std::chrono::steady_clock::now() >= next) {
                service->refresh();
                next += 2s;
            }
            return told.find(news) != told.npos;
        });
    }

    platform::UdpSocket displays;
    std::mutex lock;
    std::vector<std::vector<uint8_t>> replies;
    std::string told;
    int presences = 0;
    std::optional<EthernetDiscoveryService> service;
    // Declared last so that it is destroyed first: the thread is stopped and joined while the
    // socket, the lock and the replies still exist.
    std::jthread answering;
};

} // namespace

TEST_F(Discovery, KeepsDisplaysWhileTheyAnswerAndLosesThemWhenTheyStop) {
    auto foreign = replyOf("X");
    foreign[10] ^= 1;
    // Y is one byte too short and X has a flipped bit in byte 10, so neither may be told. A
    // answers twice but must appear once, and B's longer reply is accepted.
    answerWith({replyOf("Y", 99), foreign, replyOf("A"), replyOf("A"), replyOf("B", 300)});
    ASSERT_TRUE(searchUntil("~B"));
    EXPECT_EQ(told, "+A ~A +B ~B ");
    EXPECT_GE(presences, 2);
    EXPECT_EQ(service->devices()[0].address, "127.0.0.1");

    answerWith({replyOf("A")});
    ASSERT_TRUE(searchUntil("-B"));
    EXPECT_EQ(std::exchange(told, {}), "+A ~A +B ~B -B ");
    ASSERT_EQ(service->devices().size(), 1u);

    auto renamed = replyOf("A");
    // Another byte 24 makes this a new entry although the serial is the same. The new A appears
    // first and the old one is lost later, so the text ends with "-A" while A is still answering.
    renamed[24] = 'N';
    answerWith({renamed, replyOf("B")});
    ASSERT_TRUE(searchUntil("-A"));
    EXPECT_EQ(told, "+A ~A +B ~B -A ");
}

TEST_F(Discovery, LosesADisplayAlsoWhileItIsAskedAgainAndAgain) {
    answerWith({replyOf("A"), replyOf("B")});
    ASSERT_TRUE(searchUntil("+B"));
    answerWith({replyOf("A")});
    EXPECT_TRUE(runUntil([&] {
        // Searching at each pass, not every 2 s, must not keep B alive by putting off its loss.
        service->refresh();
        return told.find("-B") != told.npos;
    }));
    EXPECT_EQ(told.find("-A"), told.npos);
}

TEST_F(Discovery, KeepsOnlySomeOfWhatAStrangerAnswers) {
    std::vector<std::vector<uint8_t>> flood;
    for (int serial = 0; serial < 5000; ++serial) flood.push_back(replyOf(std::to_string(serial)));
    answerWith(std::move(flood));
    ASSERT_TRUE(runUntil([&] { return service->devices().size() == PresenceList::mostOfOneAddress; }));
    answerWith({replyOf("0")});
    // The space matters: without it, the loss of 10 or 100 would match as well.
    ASSERT_TRUE(searchUntil("-1 "));
    EXPECT_EQ(std::ranges::count(told, '+'), PresenceList::mostOfOneAddress);
    EXPECT_EQ(service->devices().size(), 1u);
}

TEST(PresenceLists, LeaveRoomForOtherAddresses) {
    PresenceList list;
    const auto reply = [](int address, uint16_t port) {
        return Presence{
            .address = std::to_string(address), .port = port, .time = std::chrono::milliseconds(address)};
    };
    // One address with 1000 ports fills just its own share. Each entry's time is its address in
    // milliseconds, so removeBefore(2 ms) takes out those of address 1, keeps that of address 2,
    // and makes room for address 1 again.
    for (uint16_t port = 0; port < 1000; ++port) list.add(reply(1, port));
    EXPECT_EQ(list.add(reply(2, 0)), PresenceList::Outcome::New);
    EXPECT_EQ(list.add(reply(2, 0)), PresenceList::Outcome::Known);
    EXPECT_EQ(list.all().size(), PresenceList::mostOfOneAddress + 1);
    EXPECT_EQ(list.removeBefore(std::chrono::milliseconds(2)).size(), PresenceList::mostOfOneAddress);
    EXPECT_EQ(list.add(reply(1, 0)), PresenceList::Outcome::New);
    for (int address = 3; address < 1000; ++address) list.add(reply(address, 0));
    EXPECT_EQ(list.all().size(), PresenceList::most);
}

TEST(PresenceLists, ForgetWhereADisplayWasBeforeItsRestart) {
    PresenceList list;
    Presence display{.address = "1", .port = 1};
    for (uint8_t start = 1; start <= 20; ++start) {
        // The same address and port with another byte here counts as a restarted display: each of
        // the 20 rounds is new and replaces the entry before it.
        display.reply[presence::tcpPortAt] = start;
        EXPECT_EQ(list.add(display), PresenceList::Outcome::New);
    }
    ASSERT_EQ(list.all().size(), 1u);
    EXPECT_EQ(list.all()[0].reply[presence::tcpPortAt], 20);
}

TEST(PresenceReplies, AreKeyedByTheirSerialTextOrNumber) {
    const auto keyOf = [](const std::string& serial) {
        Presence presence;
        std::ranges::copy(replyOf(serial), presence.reply.begin());
        presence.reply[65] = 1;
        return presence.deviceKey();
    };
    // Without a text the number is the key, and a 1 in byte 65 is worth 256. Blanks around a text
    // are cut off and 16 characters are kept; a text of blanks gives an empty key, not the number.
    EXPECT_EQ(keyOf(""), "256");
    EXPECT_EQ(keyOf("  JW 6\t"), "JW 6");
    EXPECT_EQ(keyOf("0123456789ABCDEFGH"), "0123456789ABCDEF");
    EXPECT_EQ(keyOf("  "), "");
}
