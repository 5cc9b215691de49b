#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "framework/base/can_bit_field.h"

namespace sdb {

enum class SignalValueType : uint8_t { Integer, Float, Double };

/// If a unit begins with this mark, the signal's value is `factor / raw + offset`.
inline constexpr std::string_view reciprocalMark = "__r_";

/// The text for a raw value.
struct ValueDescription {
    int64_t value = 0;
    std::string text;

    bool operator==(const ValueDescription&) const = default;
};

/// A signal as DBC files describe it. Its value is `raw * factor + offset`.
struct SignalProperties {
    std::string name{};
    /// The most significant bit of a big-endian signal, or the least significant one of others.
    uint16_t startBit = 0;
    uint16_t length = 0;
    bool bigEndian = false;
    bool isSigned = false;
    bool isMultiplexor = false;
    bool isMultiplexed = false; ///< a multiplexor can be multiplexed, too
    SignalValueType valueType = SignalValueType::Integer;
    double factor = 1;
    double offset = 0;
    double minimum = 0;
    double maximum = 0;
    uint32_t multiplexValue = 0;
    /// The signal is also in frames with other values of the multiplexor.
    bool hasMoreMultiplexValues = false;
    /// The name of the multiplexor that has `multiplexValue`; empty if the file doesn't tell it.
    std::string multiplexor{};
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
