#pragma once

#include <chrono>
#include <deque>
#include <map>
#include <mutex>
#include <optional>

#include "devices/links/presence_list.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/services/thread.h"
#include "platform/poll_set.h"

/// Finds the displays on all of this machine's networks. A search is four rounds of requests, a second apart.
/// It begins at the start, with each `refresh` and whenever the networks change. A display that has answered
/// none of four rounds is lost five seconds after the last of them.
///
/// A thread of its own does the asking, and hands over what has come a few times a second, however much that
/// is. All else, and all signals, belong to the UI thread.
class EthernetDiscoveryService final : public quor::Thread {
  public:
    using Presence = quor::EthernetPresenceInfo;

    static EthernetDiscoveryService& instance();

    /// All other times of a search are multiples of that between two rounds.
    explicit EthernetDiscoveryService(uint16_t displayPort = quor::discoveryPort,
                                      std::chrono::milliseconds roundTime = std::chrono::seconds(1));
    ~EthernetDiscoveryService() override { stop(); }

    /// Does nothing while it runs.
    EthernetDiscoveryService& start();
    void refresh();
    /// One for each different reply, in the order in which they first came.
    const std::vector<Presence>& devices() const { return known.all(); }

    /// A reply that is like none of the known ones.
    const quor::Signal<const Presence&> deviceAppeared;
    /// A listed display has answered, if only once for many equal replies.
    const quor::Signal<const Presence&> presenceReceived;
    /// A display with a serial number is new, or says something else than before.
    const quor::Signal<const Presence&> deviceChanged;
    const quor::Signal<const Presence&> deviceLost;
    /// It is in the log too. The search goes on where it can.
    const quor::Signal<const quor::String&> failed;

  private:
    using Time = std::chrono::milliseconds;
    class Networks;

    Time now() const;
    // On the service's thread
    void run() override;
    void wake() override { woken.signal(); }
    void search();
    bool takeRound();
    void addReplies(const std::vector<Presence>& replies);
    void handOverReplies();
    void report(const quor::String& error);
    void notify();
    // On the UI thread
    void handleNews();
    void learn(const Presence& reply);
    void loseDevicesBefore(Time oldest);

    const uint16_t displayPort;
    const Time roundTime;
    const std::chrono::steady_clock::time_point created = std::chrono::steady_clock::now();
    const platform::WakeEvent woken;

    std::mutex lock;
    size_t roundsLeft;
    Time nextRound{};
    std::deque<Time> rounds; // when the last ones were sent
    Time lastHandOver{};
    PresenceList newReplies;
    std::optional<Time> oldestAlive; // whose last reply is older is lost
    bool isNotified = false;

    PresenceList known;
    std::map<std::string, Presence> byKey;
};
