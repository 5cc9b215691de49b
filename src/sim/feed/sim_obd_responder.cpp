/*
 * Keeps simulated signals by PID and control unit, and turns requests for current values into CAN
 * frames. onRequest splits a request into its PIDs and passes them to respondSupported or
 * respondPid, which fill eight bytes and hand them to push. The answers then wait in a queue until
 * they are taken. Signals have to be added before a request comes, as a PID without an entry isn't
 * answered.
 */
#include "sim/feed/sim_obd_responder.h"

#include <algorithm>

#include "setup/channels/setup_channel.h"

using quor::CanId;

namespace {

constexpr uint8_t currentDataService = 0x01;
constexpr uint8_t currentDataAnswer = 0x41;
/// A PID that is a multiple of this number asks which of the next PIDs are supported.
constexpr int pidsInGroup = 0x20;
// The length, the answer code and the PID take three of a frame's eight bytes.
constexpr int longestSingleAnswer = 5;

/// The number of bytes in each PID's value.
constexpr uint8_t pidLengths[] = {
    4, 4,  2,  2, 1, 1, 1, 1, 1, 1, 1, 1, 2, 1, 1, 1,  // 0x00
    2, 1,  1,  1, 2, 2, 2, 2, 2, 2, 2, 2, 1, 1, 1, 2,  // 0x10
    4, 2,  2,  2, 4, 4, 4, 4, 4, 4, 4, 4, 1, 1, 1, 1,  // 0x20
    1, 2,  2,  1, 4, 4, 4, 4, 4, 4, 4, 4, 2, 2, 2, 2,  // 0x30
    4, 4,  2,  2, 2, 1, 1, 1, 1, 1, 1, 1, 1, 2, 2, 4,  // 0x40
    4, 1,  1,  2, 2, 2, 2, 2, 2, 2, 1, 1, 1, 2, 2, 1,  // 0x50
    4, 1,  1,  2, 5, 2, 5, 3, 7, 7, 5, 5, 5, 6, 5, 3,  // 0x60
    9, 5,  5,  5, 5, 7, 7, 5, 9, 9, 7, 7, 9, 1, 1, 13, // 0x70
    4, 21, 21, 5, 0, 0, 0, 0, 0, 0, 0, 0,              // 0x80
};

} // namespace

bool SimObdResponder::isFunctionalRequest(CanId id) {
    return id == CanId::standard(0x7DF) || id == CanId::extended(0x18DB33F1);
}

CanId SimObdResponder::responseId(CanId requestId) {
    const uint32_t number = requestId.number();
    if (!requestId.isExtended()) return CanId(number + 8);
    // Swaps the two low bytes, which are the target and source addresses: a request to 0x18DA10F1
    // is answered by 0x18DAF110. A standard identifier gets 8 added above, so 0x7E0 becomes 0x7E8.
    return CanId::extended((number & 0xFFFF0000) | (number & 0xFF) << 8 | (number >> 8 & 0xFF));
}

// The pointer is valid only until another entry is added for the same PID. A lookup leaves an
// empty list behind for an unknown PID, which the other methods treat like a missing one.
SimObdResponder::Entry* SimObdResponder::findEntry(uint8_t pid, CanId requestId) {
    std::vector<Entry>& entries = pids[pid];
    const auto found = std::ranges::find(entries, requestId, &Entry::requestId);
    return found == entries.end() ? nullptr : &*found;
}

void SimObdResponder::addSignal(uint8_t pid, CanId requestId, SimCanSignal signal) {
    if (Entry* const entry = findEntry(pid, requestId)) return entry->signals.push_back(std::move(signal));
    pids[pid].push_back({requestId, {std::move(signal)}});
    if (std::ranges::find(ecuIds, requestId) == ecuIds.end()) ecuIds.push_back(requestId);
}

void SimObdResponder::onRequest(const quor::CanFrame& frame) {
    const uint8_t length = frame.data[0];
    // The first byte counts the service and the PIDs, so 2 to 7 means one to six PIDs.
    if (length < 2 || length > 7 || frame.data[1] != currentDataService) return;
    const CanId id = frame.isExtended ? CanId::extended(frame.identifier) : CanId::standard(frame.identifier);
    const bool isForAll = isFunctionalRequest(id);
    for (const uint8_t pid : std::span(frame.data).subspan(2, length - 1)) {
        if (pid % pidsInGroup != 0) {
            for (const Entry& entry : pids[pid])
                if (isForAll || entry.requestId == id) respondPid(pid, entry);
        } else if (isForAll) {
            for (const CanId ecu : ecuIds) respondSupported(pid, ecu);
        } else {
            respondSupported(pid, id);
        }
    }
}

void SimObdResponder::respondSupported(uint8_t firstPid, CanId requestId) {
    // The last of the 32 bits stands for the next group's own PID. It is set even if that group is
    // empty.
    const bool areMoreGroups = firstPid < 0xC0;
    std::array<uint8_t, 8> data{6, currentDataAnswer, firstPid, 0, 0, 0, areMoreGroups, 0x55};
    // PID 0x0C in group 0x00 is bit 11, which sets 0x10 in data[4].
    for (int bit = 0; bit < pidsInGroup - 1; ++bit)
        if (findEntry(uint8_t(firstPid + 1 + bit), requestId)) data[3 + bit / 8] |= 0x80 >> bit % 8;
    push(requestId, data);
}

void SimObdResponder::respondPid(uint8_t pid, const Entry& entry) {
    if (pid >= std::size(pidLengths) || pidLengths[pid] > longestSingleAnswer) return;
    std::array<uint8_t, 8> data{uint8_t(pidLengths[pid] + 2), currentDataAnswer, pid};
    for (const SimCanSignal& signal : entry.signals) signal.encode(data);
    push(entry.requestId, data);
}

void SimObdResponder::push(CanId requestId, std::span<const uint8_t> data) {
    if (pending.size() == mostPending) pending.pop_front();
    pending.push_back(quor::CanFrame::of(responseId(requestId), data));
}
