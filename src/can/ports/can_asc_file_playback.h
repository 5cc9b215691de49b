#pragma once

#include <condition_variable>
#include <memory>
#include <optional>

#include "can/ports/can_port.h"
#include "framework/services/thread.h"

class CanAscFileReader;
struct CanAscRecord;

/// Sends the frames of a trace, whatever their direction, as far apart in time as the trace has them. It does
/// so on a thread of its own, until the trace ends or the port throws.
class CanAscFilePlayback final : private quor::Thread {
  public:
    CanAscFilePlayback();
    ~CanAscFilePlayback() override;

    /// Ends what was playing.
    void start(std::unique_ptr<CanAscFileReader> trace, quor::CanPortPtr destination);
    /// From the first line, also after the end. Nothing happens without a trace.
    void restart();
    using Thread::isRunning;
    using Thread::stop;

    /// Whether the trace begins again when it has ended.
    void setLoop(bool isOn) { loops = isOn; }
    /// Whose frames are sent from now on; nothing for those of all channels, as at first.
    void setChannel(std::optional<uint8_t> number) { channel = number; }
    /// The trace's time stands still meanwhile.
    void setPaused(bool isOn);
    /// Of the frame that is waited for, or was sent last.
    uint64_t currentLine() const { return line; }
    /// Why it has ended before the trace did; empty when it hasn't.
    quor::String failure() const;
    /// Which frames it has passed over, since it can't read them; empty for none.
    quor::String leftOut() const;

  private:
    using Clock = std::chrono::steady_clock;

    void run() override;
    void wake() override;
    bool playOnce();
    void setFailure(const quor::String& text);
    void noteUnread(const CanAscRecord& record);
    bool isWanted(const CanAscRecord& record) const;
    bool waitFor(std::chrono::microseconds sinceStart);

    std::unique_ptr<CanAscFileReader> reader;
    quor::CanPortPtr port;
    Clock::time_point started; // later by each pause
    std::atomic<bool> loops = false;
    std::atomic<std::optional<uint8_t>> channel;
    std::atomic<uint64_t> line = 0;
    mutable std::mutex lock;
    std::condition_variable changed;
    bool isPaused = false;
    quor::String reason;
    uint64_t unreadCount = 0;
    uint64_t firstUnreadLine = 0;
};
