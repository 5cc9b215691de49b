#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "framework/base/can_id.h"
#include "framework/base/string.h"

class SetupItemAdaptor;

namespace qtr {

/// A value that a logger puts into one of its messages.
struct CanTxSubSignal {
    /// What a pattern of the signal's bits is called.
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
    uint16_t periodMs = 0; ///< from one sending to the next
    std::vector<CanTxSubSignal> signals;

    bool operator==(const CanTxMessage&) const = default;
};

/// What a logger sends on its CAN buses.
struct CanTransmitSetup {
    bool isEnabled = false;
    std::map<uint16_t, std::vector<CanTxMessage>> messagesByBus;

    /// Of a log's item; a log without one sends nothing.
    static CanTransmitSetup load(const SetupItemAdaptor& logItem);
    /// Leaves alone what the item holds already.
    void save(SetupItemAdaptor logItem) const;

    bool operator==(const CanTransmitSetup&) const = default;
};

} // namespace qtr
