/*
 * Broadcasts requests on each local IPv4 network and tracks which displays answer. The service's
 * thread loops in `search`: it receives replies, checks for changed networks, sends a round if one
 * is due, and waits. Replies and the time limit for lost displays pass to the UI thread in members
 * guarded by `lock`. There `handleNews` takes them and emits the signals; `known` and `byKey` need
 * no lock, as they are used on that thread alone.
 */
#include "devices/links/ethernet_discovery_service.h"

#include <algorithm>
#include <set>

#include "framework/base/log.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/translate.h"
#include "platform/network_interfaces.h"
#include "platform/thread_name.h"
#include "platform/udp_socket.h"

using quor::String;
using quor::translate;
using quor::logging::Log;

namespace {

// `takeRound` also uses this as the number of rounds that a display may leave unanswered before it
// is lost.
constexpr size_t roundsOfASearch = 4;
/// For how many rounds to wait for a late reply.
constexpr int roundsOfPatience = 5;

} // namespace

/// The networks of this computer, with a socket for each.
class EthernetDiscoveryService::Networks {
  public:
    // Without a watch the search still works, but `update` then returns false and the list of
    // networks stays as it was read here.
    explicit Networks(EthernetDiscoveryService& service) : service(service) {
        try {
            watch.emplace();
        } catch (const std::system_error& error) {
            service.report(translate("Failed to notify address change: ") + String(error.code().message()));
        }
        networks = platform::listLocalIpv4Networks();
    }

    void sendRequests() {
        for (const platform::Ipv4Network& network : networks) {
            // The address is noted before the socket is opened, so a failure is reported once and
            // not again in each round. `update` clears the notes when the networks change.
            if (tried.insert(network.address).second) openSocket(network.address);
            const auto socket = sockets.find(network.address);
            if (socket == sockets.end()) continue;
            try {
                socket->second.sendTo(quor::discoveryRequest,
                                      {platform::broadcastAddress, service.displayPort});
            } catch (const std::system_error&) {
                // Some networks fail, such as tunnels. The others are still asked.
            }
        }
    }

    std::vector<Presence> receiveReplies() {
        constexpr int mostAtOnce = 64; // so that a flood of replies doesn't block everything else
        std::vector<Presence> replies;
        for (auto& [address, socket] : sockets) {
            for (int count = 0; count < mostAtOnce; ++count) {
                Presence presence;
                const auto datagram = socket.receiveFrom(presence.reply);
                if (!datagram) break;
                // A datagram of 99 bytes is dropped, as is one without the tag. Both still count
                // towards `mostAtOnce`.
                if (datagram->size < presence.reply.size() ||
                    !std::equal(quor::presenceTag.begin(), quor::presenceTag.end(), presence.reply.begin()))
                    continue;
                presence.address = platform::addressText(datagram->sender.address);
                presence.port = datagram->sender.port;
                presence.time = service.now();
                replies.push_back(std::move(presence));
            }
        }
        return replies;
    }

    /// Reads the networks again if the system announces a change. Returns true if they are different.
    bool update() {
        if (!watch || !watch->takeNews()) return false;
        // An announced change may leave the list equal. The sockets are then kept and no new
        // search begins.
        const auto before = std::exchange(networks, platform::listLocalIpv4Networks());
        if (before == networks) return false;
        Log::writeInfo("Device discovery service: detected change to list of network adaptors.");
        // The next `sendRequests` opens the sockets anew. `tried` must be cleared along with them,
        // or no known address would get a socket again.
        sockets.clear();
        tried.clear();
        return true;
    }

    void wait(Time timeout) const {
        platform::PollSet sources({&service.woken});
        if (watch) sources.add(*watch);
        for (const auto& [address, socket] : sockets) sources.add(socket);
        sources.poll(timeout);
        // A `refresh` that signals just before this reset isn't missed: it has already set
        // `nextRound`, which the loop reads before it waits again.
        service.woken.reset();
    }

  private:
    void openSocket(uint32_t address) {
        try {
            platform::UdpSocket socket;
            // Reuse has to be allowed before `bind` to have an effect. Port 0 lets the system pick
            // a free port, to which the displays then reply.
            socket.allowAddressReuse();
            socket.bind({address, 0});
            socket.allowBroadcast();
            Log::writeInfo("Device discovery service listening on ", platform::addressText(address), ':',
                           socket.localPort());
            sockets.emplace(address, std::move(socket));
        } catch (const std::system_error& error) {
            service.report(translate("Failed to bind device discovery network socket to %0: %1")
                               .arg(String(platform::addressText(address)))
                               .arg(String(platform::socketErrorText(error))));
        }
    }

    EthernetDiscoveryService& service;
    std::optional<platform::NetworkWatch> watch;
    std::vector<platform::Ipv4Network> networks;
    std::map<uint32_t, platform::UdpSocket> sockets;
    std::set<uint32_t> tried;
};

EthernetDiscoveryService& EthernetDiscoveryService::instance() {
    static EthernetDiscoveryService service;
    return service;
}

EthernetDiscoveryService::EthernetDiscoveryService(uint16_t displayPort, Time roundTime)
    : displayPort(displayPort), roundTime(roundTime), roundsLeft(roundsOfASearch) {}

EthernetDiscoveryService& EthernetDiscoveryService::start() {
    if (isRunning()) return *this;
    {
        // A call that an earlier run posted may have been lost.
        const std::scoped_lock locked(lock);
        isNotified = false;
        roundsLeft = roundsOfASearch;
        // With the old times left in, displays could be declared lost before they had a chance to
        // answer the new rounds.
        rounds.clear();
    }
    Thread::start();
    return *this;
}

void EthernetDiscoveryService::refresh() {
    const std::scoped_lock locked(lock);
    roundsLeft = roundsOfASearch;
    nextRound = now(); // at once, as the caller may not wait for long
    woken.signal();
}

// Times count from the creation of the service on a steady clock, so setting the computer's clock
// doesn't disturb them. As `nextRound` begins at zero, the first round is due at once.
EthernetDiscoveryService::Time EthernetDiscoveryService::now() const {
    return std::chrono::duration_cast<Time>(std::chrono::steady_clock::now() - created);
}

void EthernetDiscoveryService::run() {
    platform::setCurrentThreadName("discovery");
    try {
        search();
    } catch (const std::exception& error) {
        report(translate("Exception in device discovery service thread: %0").arg(error.what()));
    } catch (...) {
        report(translate("Unknown exception in device discovery service thread"));
    }
}

void EthernetDiscoveryService::search() {
    Networks networks(*this);
    while (isRunning()) {
        // Replies are collected before `takeRound` sets a limit for lost displays, so one that has
        // just answered isn't dropped.
        addReplies(networks.receiveReplies());
        if (networks.update()) refresh();
        if (takeRound()) networks.sendRequests();
        handOverReplies();
        // With rounds of 1 s this waits at most 100 ms, which bounds how late a round can start.
        networks.wait(roundTime / 10);
    }
}

/// Forgets old rounds. Returns true if a new round is due.
bool EthernetDiscoveryService::takeRound() {
    const std::scoped_lock locked(lock);
    const Time time = now();
    while (rounds.size() >= roundsOfASearch &&
           time > rounds[roundsOfASearch - 1] + roundsOfPatience * roundTime) {
        // For rounds sent at 20, 21, 22 and 23 s, 1 s apart, this happens after 23 + 5 = 28 s.
        // Displays whose last reply came before 20 s are then lost. The three later times stay
        // until further rounds follow them.
        oldestAlive = rounds.front();
        rounds.pop_front();
        notify();
    }
    if (roundsLeft == 0 || time < nextRound) return false;
    --roundsLeft;
    rounds.push_back(time);
    // This counts from the actual sending time, so rounds that were delayed don't follow each
    // other in a burst.
    nextRound = time + roundTime;
    return true;
}

void EthernetDiscoveryService::addReplies(const std::vector<Presence>& replies) {
    const std::scoped_lock locked(lock);
    for (const Presence& reply : replies) newReplies.add(reply);
}

void EthernetDiscoveryService::handOverReplies() {
    const std::scoped_lock locked(lock);
    // Replies are handed over at most once in a tenth of a round. Those held back stay in
    // `newReplies` for a later pass of the loop.
    if (newReplies.all().empty() || now() < lastHandOver + roundTime / 10) return;
    lastHandOver = now();
    notify();
}

void EthernetDiscoveryService::report(const String& error) {
    Log::writeError(error);
    // The service may be destroyed before the posted call runs, hence the guarded pointer.
    quor::MessageDelegateServer::instance().post([self = quor::GuardedPtr(this), error] {
        if (self) self->failed.emit(error);
    });
}

/// The caller must hold the lock.
void EthernetDiscoveryService::notify() {
    // One posted call is enough for all news gathered until `handleNews` runs.
    if (std::exchange(isNotified, true)) return;
    quor::MessageDelegateServer::instance().post([self = quor::GuardedPtr(this)] {
        if (self) self->handleNews();
    });
}

void EthernetDiscoveryService::handleNews() {
    std::unique_lock locked(lock);
    // Cleared under the same lock that guards the news, so whatever is added after this posts a
    // new call.
    isNotified = false;
    const PresenceList replies = std::exchange(newReplies, {});
    const std::optional<Time> oldest = std::exchange(oldestAlive, std::nullopt);
    // Slots run without the lock, because one that calls `refresh` would otherwise block on it
    // forever.
    locked.unlock();

    // Replies are learned first, so that a waiting answer renews a display before the old ones are
    // removed.
    for (const Presence& reply : replies.all()) learn(reply);
    if (oldest) loseDevicesBefore(*oldest);
}

void EthernetDiscoveryService::learn(const Presence& reply) {
    const PresenceList::Outcome outcome = known.add(reply);
    if (outcome == PresenceList::Outcome::Refused) return;
    if (outcome == PresenceList::Outcome::New) deviceAppeared.emit(reply);
    presenceReceived.emit(reply);

    const std::string key = reply.deviceKey();
    if (key.empty()) return;
    // A new key starts with an empty entry, which differs from any tagged reply, so a new display
    // is also announced as changed.
    if (!std::exchange(byKey[key], reply).isSameReply(reply)) deviceChanged.emit(reply);
}

void EthernetDiscoveryService::loseDevicesBefore(Time oldest) {
    const std::vector<Presence> lost = known.removeBefore(oldest);
    // A display that comes back later is new again.
    std::erase_if(byKey, [&](const auto& entry) { return entry.second.time < oldest; });
    // Both lists are up to date before the first signal, so slots no longer find the lost displays
    // in `devices`.
    for (const Presence& each : lost) deviceLost.emit(each);
}
