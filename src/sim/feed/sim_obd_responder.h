#pragma once

#include <deque>
#include <map>
#include <vector>

#include "can/ports/can_frame.h"
#include "sim/feed/sim_can_signal.h"

/// Simulates the control units that a display asks for current OBD-II values (SAE J1979, service 01). Answers
/// that don't fit into a single frame aren't sent.
class SimObdResponder {
  public:
    static constexpr size_t mostPending = 1024;

    /// True if a request with this identifier is for all control units.
    static bool isFunctionalRequest(quor::CanId id);
    static quor::CanId responseId(quor::CanId requestId);

    /// Adds a signal to the answers of a control unit. `requestId` is the identifier of the requests to that
    /// unit.
    void addSignal(uint8_t pid, quor::CanId requestId, SimCanSignal signal);

    /// Answers a frame if it is a request. All other frames are ignored.
    void onRequest(const quor::CanFrame& frame);
    /// Removes and returns the last `mostPending` answers, the oldest first.
    std::deque<quor::CanFrame> takeResponses() { return std::exchange(pending, {}); }

  private:
    struct Entry {
        quor::CanId requestId;
        std::vector<SimCanSignal> signals;
    };

    Entry* findEntry(uint8_t pid, quor::CanId requestId);
    void respondSupported(uint8_t firstPid, quor::CanId requestId);
    void respondPid(uint8_t pid, const Entry& entry);
    void push(quor::CanId requestId, std::span<const uint8_t> data);

    std::map<uint8_t, std::vector<Entry>> pids;
    std::vector<quor::CanId> ecuIds;
    std::deque<quor::CanFrame> pending;
};
