#pragma once

#include <deque>
#include <map>
#include <vector>

#include "can/ports/can_frame.h"
#include "sim/feed/sim_can_signal.h"

/// Plays the control units that a display asks for the current values of OBD-II (SAE J1979, service 01). It
/// answers what fits a single frame.
class SimObdResponder {
  public:
    static constexpr size_t mostPending = 1024;

    /// Whether all control units are asked.
    static bool isFunctionalRequest(quor::CanId id);
    static quor::CanId responseId(quor::CanId requestId);

    /// A control unit is known by the identifier of the requests to it.
    void addSignal(uint8_t pid, quor::CanId requestId, SimCanSignal signal);

    /// Takes any frame.
    void onRequest(const quor::CanFrame& frame);
    /// The oldest first. Of too many, the oldest are lost.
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
