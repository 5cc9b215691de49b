/*
 * Helpers for tests of ports and captures: frames and their records, a wait with a deadline, a
 * sink that keeps what it is given, and an adapter driven by the test. A test queues receptions in
 * the adapter with `deliver`, the worker of the port takes them with `receive`, and what the
 * worker transmits can be read with `sent`. Both threads share one mutex and one condition
 * variable. With `hold` and `release` the test can stop the worker at a known place and change
 * things meanwhile.
 */
#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <thread>

#include <gtest/gtest.h>

#include "can/ports/can_port_settings.h"
#include "can/ports/capture_file.h"
#include "can/ports/diagnosis/capture_logger.h"
#include "can/ports/diagnosis/monitored_port.h"
#include "framework/base/exception.h"
#include "support/thrown_message.h"

using ByteList = std::vector<uint8_t>;

inline quor::CanFrame frameOf(uint32_t idBits, const ByteList& data = {}) {
    return quor::CanFrame::of(quor::CanId(idBits), data);
}

/// Waits for something that another thread does. Returns false if it hasn't happened after twenty seconds.
inline bool eventually(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    // The condition is tested first, so one that already holds costs no sleep. It runs on the
    // calling thread, so it must read the other thread's state through atomics or a lock.
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return true;
}

inline ByteList frameRecord(const quor::CanFrame& frame, int64_t time = 0,
                            quor::qcap::RecordKind kind = quor::qcap::RecordKind::Received) {
    ByteList record;
    const quor::qcap::Bytes data = frame.bytes();
    // The identifier goes into the record's header, not into its data, which is just the frame's
    // bytes.
    quor::qcap::appendCaptureRecord(record, {time, kind, quor::qcap::frameTag, identifierWord(frame.id())},
                                    {&data, 1});
    return record;
}

/// Stores what a port reports.
struct RecordingSink final : quor::qcap::Sink {
    struct Entry {
        quor::qcap::RecordHead head;
        std::string data;
    };

    bool isRunning() const override { return true; }
    void write(const quor::qcap::RecordHead& head, std::span<const quor::qcap::Bytes> pieces) override {
        // The pieces are views of the caller's memory, so the bytes are copied. The first piece
        // alone is kept, and there must be at least one.
        entries.push_back({head, {pieces[0].begin(), pieces[0].end()}});
    }

    std::vector<Entry> entries;
};

/// An adapter whose frames are sent and received by the test.
class StandInAdapter final : public quor::CanPort {
  public:
    using CanStatus = quor::CanStatus;

    /// Returns settings with a channel that no real adapter has.
    static CanPortSettings settings(int channel = 0) {
        return {.interface = {"Stand-in", quor::PortType::DebugCan, channel}};
    }

    // These are atomic so that a test can change them while the worker runs, without taking the
    // lock.
    std::atomic<CanStatus> openAnswer = CanStatus::Ok, sendAnswer = CanStatus::Ok;
    std::atomic<bool> closingThrows = false;
    // Counts failed attempts to open as well.
    std::atomic<int> openings = 0;

    void deliver(const quor::CanFrame& frame, CanStatus status = CanStatus::Ok) {
        change([&] { incoming.push_back({status, frame}); });
    }
    /// Stops the worker in its next `open` or `receive`, until `release` is called. Waits until the worker is
    /// there, unless `waitsForWorker` is false.
    void hold(bool waitsForWorker = true) {
        change([&] { isHeld = true; });
        std::unique_lock locked(lock);
        // The worker may have arrived before this wait begins. The flag records that, so the
        // notification can't be missed. There is no deadline: the worker has to call `open` or
        // `receive` at some point.
        if (waitsForWorker) changed.wait(locked, [&] { return isWorkerHeld; });
    }
    void release() {
        change([&] { isHeld = false; });
    }
    std::vector<quor::CanFrame> sent() const {
        const std::scoped_lock locked(lock);
        return outgoing;
    }

    bool isOpen() const override { return opened; }
    quor::CanBitTiming bitTiming(const quor::CanBitTiming& wanted) const override { return wanted; }
    CanStatus open(const quor::CanBitTiming&) override {
        std::unique_lock locked(lock);
        stayWhileHeld(locked);
        // Read once, so that `opened` and the answer agree even if the test changes `openAnswer`
        // meanwhile.
        const CanStatus answer = openAnswer;
        opened = answer == CanStatus::Ok;
        ++openings;
        return answer;
    }
    void close() override {
        // Comes before the throw, so the adapter counts as closed even when closing fails.
        opened = false;
        if (closingThrows) throw std::runtime_error("stuck");
    }
    CanStatus flush() override { return CanStatus::Ok; }
    CanStatus busStatus() override { return CanStatus::Ok; }
    quor::CanReception receive(std::chrono::milliseconds timeout) override {
        std::unique_lock locked(lock);
        changed.wait_for(locked, timeout, [&] { return !incoming.empty() || isWoken || isHeld; });
        // One `wake` ends one `receive`. If it comes while none is running, the flag stays set and
        // ends the next one at once.
        isWoken = false;
        stayWhileHeld(locked);
        // Checked after the hold, so a frame delivered while the worker was held is returned by
        // this same call.
        if (incoming.empty()) return {CanStatus::NothingReceived};
        const quor::CanReception next = incoming.front();
        incoming.pop_front();
        return next;
    }
    CanStatus transmit(const quor::CanFrame& frame) override {
        // The frame is kept whatever `sendAnswer` says, so `sent` also lists those whose sending
        // was reported as failed.
        change([&] { outgoing.push_back(frame); });
        return sendAnswer;
    }
    void wake() override {
        change([&] { isWoken = true; });
    }

  private:
    // Edits shared state under the lock and wakes both sides, as the test and the worker wait on
    // the same condition variable. The mutex isn't recursive, so `edit` must not call a method
    // that locks it.
    void change(const std::function<void()>& edit) {
        const std::scoped_lock locked(lock);
        edit();
        changed.notify_all();
    }
    // The caller must own the lock, which the wait gives up so that `release` can get in. Without
    // a hold the condition is true at once and the worker passes straight through. The limit of 60
    // seconds frees a worker that is never released.
    void stayWhileHeld(std::unique_lock<std::mutex>& locked) {
        isWorkerHeld = isHeld;
        changed.notify_all();
        changed.wait_for(locked, std::chrono::seconds(60), [&] { return !isHeld; });
        isWorkerHeld = false;
    }

    // Mutable because `sent` locks it in a const method.
    mutable std::mutex lock;
    std::condition_variable changed;
    std::deque<quor::CanReception> incoming;
    std::vector<quor::CanFrame> outgoing;
    std::atomic<bool> opened = false;
    // Plain flags, unlike the atomics above, so they may be touched only while `lock` is held.
    bool isWoken = false, isHeld = false, isWorkerHeld = false;
};

using StandInAdapterPtr = quor::RefCountedGuardedPtr<StandInAdapter>;
