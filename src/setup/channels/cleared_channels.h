#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <utility>

#include "framework/base/string.h"
#include "setup/model/setup_item.h"

// Who clears a CAN port to import its database anew finds his gauges and conditions again, which know their
// channels by name. What would go with the channels is kept by the settings of the port: their log rates, and
// what the numbers meant that conditions are compared with.

/// What the numbers of a received channel mean, which may show texts for them.
struct ReceivedNumbers {
    std::pair<double, double> scaling{1, 0}; ///< factor and offset
    std::map<uint64_t, quor::String> texts;

    static ReceivedNumbers of(const quor::RCPtr<SetupItem>& channel);
    bool operator==(const ReceivedNumbers&) const = default;
};

struct ClearedChannel {
    std::optional<uint8_t> logRate;
    std::optional<ReceivedNumbers> numbers; ///< of one that shows texts

    bool operator==(const ClearedChannel&) const = default;
};

/// By the names of channels.
using ClearedChannels = std::map<quor::String, ClearedChannel>;

/// All that a port receives. Belongs to the caller's step, like the others.
void keepChannels(Setup& setup, uint32_t port);
/// Of all ports.
ClearedChannels clearedChannels(const Setup& setup);
void forgetChannels(Setup& setup, const std::function<bool(const quor::String& channel)>& isOver);
/// Of all of them.
void forgetLogRates(Setup& setup);
