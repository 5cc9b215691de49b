#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <tuple>
#include <vector>

#include "setup/channels/can_signal_layout.h"

/// How a display logs what it receives by CAN.
enum class CanLogging : uint8_t {
    Signals, ///< each by itself
    Messages ///< the bytes of a frame that its logged signals use, at the rate of the fastest
};

/// Only the first buses can be logged by messages.
inline constexpr uint16_t loggedCanBusCount = 2;

/// The frame of a source that is logged, with that source as its only signal. Nothing for a source without a
/// rate, and for one that isn't received by CAN.
std::optional<CanDbcMessage> readLoggedCanMessage(const SetupItemAdaptor& source);

/// Whether all its signals lie in the first eight bytes: records have no room for others.
bool fitsIntoRecord(const CanDbcMessage& message);

/// The bytes of a frame that go into a log.
struct CanByteMask {
    uint32_t mask = 0; ///< bit n for byte n
    uint8_t count = 0; ///< of those among the first eight; always even
};

/// Those that the signals and the multiplexor touch. Logs are written in words: where that is an odd count,
/// the lowest byte that is missing comes with them.
CanByteMask canMessageByteMask(const CanDbcMessage& message);

/// The signals of one bus, grouped by the frames that hold them.
///
/// A message belongs to the first group with its identifier and its OBD-II PID. One that is multiplexed also
/// needs the same multiplexor, with the same value.
class CanMessageGroups {
  public:
    /// Its group takes its signals and the faster of both rates. Without one, it becomes the last group.
    void merge(CanDbcMessage message);
    /// Null when it has no group.
    const CanDbcMessage* find(const CanDbcMessage& message) const;
    const std::vector<CanDbcMessage>& messages() const { return groups; }

    /// A log holds a frame once, as its group's first source. This makes an output that reads a logged source
    /// read that one, and gives it the layout of its own signal. False, and nothing changes, for a source
    /// without a group or room in a record.
    bool relink(SetupItemAdaptor output, SetupItemAdaptor source) const;

  private:
    using Multiplexing = std::tuple<uint32_t, uint8_t, uint8_t>;
    using Key = std::tuple<quor::CanId, std::optional<uint8_t>, std::optional<Multiplexing>>;

    static Key keyOf(const CanDbcMessage& message);

    std::vector<CanDbcMessage> groups;
    std::map<Key, size_t> firstGroups;
};
