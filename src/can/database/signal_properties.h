#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "framework/base/can_bit_field.h"

namespace sdb {

enum class SignalValueType : uint8_t { Integer, Float, Double };

/// Before a unit, it says that the factor is divided by the raw value.
inline constexpr std::string_view reciprocalMark = "__r_";

/// What a raw value stands for.
struct ValueDescription {
    int64_t value = 0;
    std::string text;

    bool operator==(const ValueDescription&) const = default;
};

/// A signal as DBC files tell it. Its value is `raw * factor + offset`.
struct SignalProperties {
    std::string name{};
    uint16_t startBit = 0; ///< of a big-endian signal, the most significant bit
    uint16_t length = 0;
    bool bigEndian = false;
    bool isSigned = false;
    bool isMultiplexor = false;
    bool isMultiplexed = false; ///< a multiplexor may be so too
    SignalValueType valueType = SignalValueType::Integer;
    double factor = 1;
    double offset = 0;
    double minimum = 0;
    double maximum = 0;
    uint32_t multiplexValue = 0;
    bool hasMoreMultiplexValues = false; ///< frames with others hold it too
    std::string multiplexor{};           ///< that has this value; empty for the only one of the message
    std::string unit{};
    std::string comment{};
    std::vector<std::string> receivers{};
    std::vector<ValueDescription> valueDescriptions{};

    quor::CanBitField bitField() const {
        return quor::CanBitField::fromDbcStartBit(startBit, length,
                                                  bigEndian ? quor::CanEndian::Big : quor::CanEndian::Little);
    }

    bool operator==(const SignalProperties&) const = default;
};

} // namespace sdb
