#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "framework/base/can_id.h"
#include "framework/base/string.h"

class SetupItemAdaptor;

namespace qtr {

/// A signal in a CAN message that a logger sends.
struct CanTxSubSignal {
    /// A name for one value of the signal's bits.
    struct Alias {
        quor::String name;
        uint64_t bits = 0;

        bool operator==(const Alias&) const = default;
    };

    quor::String name;
    int16_t loggerChannel = 0;
    uint8_t startBit = 0, length = 0;
    uint8_t valueType = 0; ///< 0 signed, 1 unsigned, 2 float, 3 double
    bool isLittleEndian = false;
    std::vector<Alias> aliases;

    bool operator==(const CanTxSubSignal&) const = default;
};

struct CanTxMessage {
    quor::String name;
    quor::CanId id;
    uint8_t length = 0;    ///< bytes
    uint16_t periodMs = 0; ///< from one message to the next
    std::vector<CanTxSubSignal> signals;

    bool operator==(const CanTxMessage&) const = default;
};

/// The messages that a logger sends on its CAN buses.
struct CanTransmitSetup {
    bool isEnabled = false;
    std::map<uint16_t, std::vector<CanTxMessage>> messagesByBus;

    /// Loads the setup from a log's item. If the item has none, returns a setup that sends nothing.
    static CanTransmitSetup load(const SetupItemAdaptor& logItem);
    /// Saves the setup to a log's item.
    void save(SetupItemAdaptor logItem) const;

    bool operator==(const CanTransmitSetup&) const = default;
};

} // namespace qtr
