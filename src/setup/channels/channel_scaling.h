#pragma once

#include <cstdint>
#include <optional>

#include "setup/sensors/bit_string_table.h"
#include "setup/sensors/function_table.h"

/// The conversion between the raw numbers of a sensor's input and its values.
struct ChannelScaling {
    /// Tells which bits of a raw number are used. 0 means the low 16 bits, and 1 to 9 mean 8 bits from this
    /// position on, counted from 1. From 10 on, all bits are used.
    uint8_t gainCode = 10;
    bool isSigned = false; ///< the used bits are a signed number
    double multiplier = 1;
    double offset = 0;
    bool isReciprocal = false;                  ///< the multiplier is divided by the raw number; 0 stays 0
    std::optional<FunctionTable> functionTable; ///< used instead of multiplier and offset
    std::optional<BitStringTable> bitStrings;   ///< texts for the numbers

    ChannelScaling() = default;
    /// Reads the settings of a sensor. Without a sensor, numbers stay unchanged.
    explicit ChannelScaling(const SetupItemAdaptor& sensor);

    /// True if numbers aren't changed.
    bool isIdentity() const;
    /// Converts a raw number to a value. Returns NaN if the function table has a text for it.
    double rawToValue(double raw) const;
    /// Converts a raw number without the function table.
    double rawToValueLinear(double raw) const;
    /// Converts a value back. A multiplier of 0 is taken as 1.
    double valueToRaw(double value) const;

    /// Returns the number that the used bits of a raw number represent.
    double rawFromCode(double raw) const;
    /// Reverses `rawFromCode` for the nearest number that fits the bits.
    double codeFromRaw(double number) const;
};
