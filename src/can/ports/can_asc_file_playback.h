#pragma once

#include <condition_variable>
#include <memory>
#include <optional>

#include "can/ports/can_port.h"
#include "framework/services/thread.h"

class CanAscFileReader;
struct CanAscRecord;

/// Sends all frames of a trace, received and sent ones alike, at the time intervals of the trace. Works on a
/// thread of its own, until the trace ends or the playback fails.
class CanAscFilePlayback final : private quor::Thread {
  public:
    CanAscFilePlayback();
    ~CanAscFilePlayback() override;

    /// Plays a trace from its first line. If another trace is playing, that is stopped first.
    void start(std::unique_ptr<CanAscFileReader> trace, quor::CanPortPtr destination);
    /// Plays the trace again from its first line, even if it has ended. Does nothing if there is no trace.
    void restart();
    using Thread::isRunning;
    using Thread::stop;

    /// Sets whether the trace begins again when it has ended.
    void setLoop(bool isOn) { loops = isOn; }
    /// Sends only the frames of this channel from then on. Without a number, sends those of all channels,
    /// which is the default.
    void setChannel(std::optional<uint8_t> number) { channel = number; }
    /// Pauses or continues the playback. A pause skips no frames.
    void setPaused(bool isOn);
    /// Returns the line of the frame that waits to be sent, or of the last frame sent.
    uint64_t currentLine() const { return line; }
    /// Returns why the playback has failed; empty if it hasn't.
    quor::String failure() const;
    /// Returns a text about the frames that weren't sent because their lines can't be read; empty if there
    /// are none.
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
    Clock::time_point started; // the time of the first frame, moved on by each pause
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
