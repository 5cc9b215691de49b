#pragma once

#include <cstdint>
#include <optional>

#include "setup/sensors/bit_string_table.h"
#include "setup/sensors/function_table.h"

/// The conversion between the raw numbers of a sensor's input and its values.
struct ChannelScaling {
    /// Tells which bits of a raw number are used. 0: the low 16 bits. 1 to 9: 8 bits, starting at bit 0 to 8.
    /// From 10 on: all bits.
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

    bool isIdentity() const;
    /// Converts a raw number to a value. Returns NaN if the function table has a text for it.
    double rawToValue(double raw) const;
    /// Converts a raw number without the function table.
    double rawToValueLinear(double raw) const;
    double valueToRaw(double value) const;

    /// Returns the number that the used bits of a raw number represent.
    double rawFromCode(double raw) const;
    /// Reverses `rawFromCode`.
    double codeFromRaw(double number) const;
};
