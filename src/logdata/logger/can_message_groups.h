#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <tuple>
#include <vector>

#include "setup/channels/can_signal_layout.h"

/// How a display logs the CAN signals that it receives.
enum class CanLogging : uint8_t {
    Signals, ///< each signal by itself
    Messages ///< the bytes of each frame that contain logged signals, at the highest rate of these signals
};

/// How many buses, from the first on, can be logged as `Messages`.
inline constexpr uint16_t loggedCanBusCount = 2;

/// Returns the frame of a logged source, with that source as its only signal. Returns nothing for a source
/// that has no rate, or isn't received by CAN.
std::optional<CanDbcMessage> readLoggedCanMessage(const SetupItemAdaptor& source);

/// True if all signals are in the first eight bytes. Records have no room for others.
bool fitsIntoRecord(const CanDbcMessage& message);

/// The bytes of a frame that are logged.
struct CanByteMask {
    uint32_t mask = 0; ///< bit n for byte n
    uint8_t count = 0; ///< how many of the first eight bytes are logged; always even
};

/// Returns the bytes with the message's signals and its multiplexor. Logs consist of words, so if the count
/// is odd, the lowest unused byte is added.
CanByteMask canMessageByteMask(const CanDbcMessage& message);

/// The signals of one bus, grouped by the frames that hold them.
///
/// A message belongs to the first group with its identifier and its OBD-II parameter. If the message is
/// multiplexed, the multiplexor and its value must be the same, too.
class CanMessageGroups {
  public:
    /// Adds the message's signals to its group, which gets the faster of both rates. Makes a missing group.
    void merge(CanDbcMessage message);
    /// Returns the message's group, or null if there is none.
    const CanDbcMessage* find(const CanDbcMessage& message) const;
    const std::vector<CanDbcMessage>& messages() const { return groups; }

    /// Makes an output of `source` read the first source in the same group, since a log has each frame only
    /// once. Returns false if `source` has no group, or doesn't fit into a record.
    bool relink(SetupItemAdaptor output, SetupItemAdaptor source) const;

  private:
    using Multiplexing = std::tuple<uint32_t, uint8_t, uint8_t>;
    using Key = std::tuple<quor::CanId, std::optional<ObdiiParameter>, std::optional<Multiplexing>>;

    static Key keyOf(const CanDbcMessage& message);

    std::vector<CanDbcMessage> groups;
    std::map<Key, size_t> firstGroups;
};
