#pragma once

#include <condition_variable>
#include <memory>
#include <optional>

#include "can/ports/can_port.h"
#include "framework/services/thread.h"

class CanAscFileReader;
struct CanAscRecord;

/// Sends the frames of a trace, at the time intervals of the trace. Works on a thread of its own.
class CanAscFilePlayback final : private quor::Thread {
  public:
    CanAscFilePlayback();
    ~CanAscFilePlayback() override;

    /// Plays a trace from its first line.
    void start(std::unique_ptr<CanAscFileReader> trace, quor::CanPortPtr destination);
    /// Plays the trace again from its first line.
    void restart();
    using Thread::isRunning;
    using Thread::stop;

    /// Sets whether the trace begins again when it has ended.
    void setLoop(bool isOn) { loops = isOn; }
    /// Sets the channel whose frames are sent. Without a number, all frames are sent.
    void setChannel(std::optional<uint8_t> number) { channel = number; }
    /// Pauses or continues the playback. A pause skips no frames.
    void setPaused(bool isOn);
    /// Returns the number of the line that is being played.
    uint64_t currentLine() const { return line; }
    /// Returns why the playback has failed; empty if it hasn't.
    quor::String failure() const;
    /// Returns a text about the frames that can't be read and aren't sent; empty if there are none.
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
