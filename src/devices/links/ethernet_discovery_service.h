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

/// Finds the displays on all networks of this computer. A search begins when the service starts, with each
/// `refresh`, and when the networks change. It has four rounds of requests. A display that answers none of
/// them is lost.
///
/// Requests and replies are handled on a thread of their own. Only the UI thread may call the public
/// functions, and it receives all signals.
class EthernetDiscoveryService final : public quor::Thread {
  public:
    using Presence = quor::EthernetPresenceInfo;

    static EthernetDiscoveryService& instance();

    /// `roundTime` is the time between two rounds.
    explicit EthernetDiscoveryService(uint16_t displayPort = quor::discoveryPort,
                                      std::chrono::milliseconds roundTime = std::chrono::seconds(1));
    ~EthernetDiscoveryService() override { stop(); }

    /// Starts the service, unless it is running.
    EthernetDiscoveryService& start();
    void refresh();
    /// The different replies, in the order in which they first came.
    const std::vector<Presence>& devices() const { return known.all(); }

    /// Emitted for a reply that differs from all known ones.
    const quor::Signal<const Presence&> deviceAppeared;
    /// Emitted when a listed display has answered.
    const quor::Signal<const Presence&> presenceReceived;
    /// Emitted when a display is new, or its reply has changed.
    const quor::Signal<const Presence&> deviceChanged;
    const quor::Signal<const Presence&> deviceLost;
    /// Emitted for errors, which are also logged. The search goes on where it can.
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
    std::deque<Time> rounds; // when the last rounds were sent
    Time lastHandOver{};
    PresenceList newReplies;
    std::optional<Time> oldestAlive; // displays whose last reply is older are lost
    bool isNotified = false;

    PresenceList known;
    std::map<std::string, Presence> byKey;
};
