#include "can/ports/can_asc_file_playback.h"

#include "can/ports/can_asc_file_reader.h"
#include "framework/base/log.h"
#include "framework/base/translate.h"
#include "platform/thread_name.h"

namespace {

/// The shortest time for one pass of a looped trace, so that a trace of one frame doesn't flood the bus.
constexpr std::chrono::milliseconds shortestPass(10);

} // namespace

CanAscFilePlayback::CanAscFilePlayback() = default;

CanAscFilePlayback::~CanAscFilePlayback() {
    stop();
}

void CanAscFilePlayback::start(std::unique_ptr<CanAscFileReader> trace, quor::CanPortPtr destination) {
    stop();
    reader = std::move(trace);
    port = std::move(destination);
    restart();
}

void CanAscFilePlayback::restart() {
    if (reader && port) Thread::start();
}

quor::String CanAscFilePlayback::failure() const {
    const std::scoped_lock locked(lock);
    return reason;
}

quor::String CanAscFilePlayback::leftOut() const {
    const std::scoped_lock locked(lock);
    if (unreadCount == 0) return {};
    return quor::translate("%0 frame(s) can't be read and aren't sent, the first in line %1.")
        .arg(unreadCount)
        .arg(firstUnreadLine);
}

void CanAscFilePlayback::noteUnread(const CanAscRecord& record) {
    if (!isAscFrameLine(record.text)) return;
    const std::scoped_lock locked(lock);
    if (unreadCount++ == 0) firstUnreadLine = record.lineNumber;
}

bool CanAscFilePlayback::isWanted(const CanAscRecord& record) const {
    const std::optional<uint8_t> chosen = channel;
    return !chosen || record.frame->channel == chosen;
}

void CanAscFilePlayback::setPaused(bool isOn) {
    const std::scoped_lock locked(lock);
    isPaused = isOn;
    changed.notify_one();
}

void CanAscFilePlayback::wake() {
    const std::scoped_lock locked(lock);
    changed.notify_one();
}

void CanAscFilePlayback::run() {
    platform::setCurrentThreadName("ASC playback");
    setFailure({});
    try {
        while (playOnce() && loops) {
        }
    } catch (const std::exception& error) {
        quor::logging::Log::writeError("CanAscFilePlayback::threadproc: ", error.what());
        setFailure(quor::String(error.what()));
    }
}

void CanAscFilePlayback::setFailure(const quor::String& text) {
    const std::scoped_lock locked(lock);
    reason = text;
}

/// Returns false if the playback was stopped before the end of the trace.
bool CanAscFilePlayback::playOnce() {
    reader->rewind();
    {
        const std::scoped_lock locked(lock);
        unreadCount = 0;
    }
    std::optional<uint64_t> firstTime;
    while (isRunning()) {
        const auto record = reader->readLine();
        if (!record && !firstTime) throw quor::Exception(quor::translate("No CAN frames in this file."));
        if (!record) return !loops || waitFor(shortestPass);
        if (!record->frame) {
            noteUnread(*record);
            continue;
        }
        if (!isWanted(*record)) continue;
        line = record->lineNumber;
        if (!firstTime) {
            firstTime = record->frame->time;
            started = Clock::now();
        }
        if (waitFor(std::chrono::microseconds(int64_t(record->frame->time - *firstTime))) &&
            isWanted(*record))
            port->transmit(record->frame->frame);
    }
    return false;
}

/// Waits until this time has passed since the first frame. Returns false if the playback is stopped.
bool CanAscFilePlayback::waitFor(std::chrono::microseconds sinceStart) {
    std::unique_lock locked(lock);
    while (isRunning()) {
        const auto now = Clock::now();
        if (isPaused) {
            changed.wait(locked);
            started += Clock::now() - now;
        } else if (now >= started + sinceStart) {
            return true;
        } else {
            changed.wait_until(locked, started + sinceStart);
        }
    }
    return false;
}
