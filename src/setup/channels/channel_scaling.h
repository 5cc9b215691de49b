#pragma once

#include <cstdint>
#include <optional>

#include "setup/sensors/bit_string_table.h"
#include "setup/sensors/function_table.h"

/// How a sensor turns the raw numbers of its input into values, and back.
struct ChannelScaling {
    /// Which bits of a raw number count: 0 for the low 16, 1 to 9 for 8 bits from that position on, counted
    /// from 1. From 10 on all do.
    uint8_t gainCode = 10;
    bool isSigned = false; ///< the bits that count
    double multiplier = 1;
    double offset = 0;
    bool isReciprocal = false;                  ///< 1 is divided by the raw number; 0 stays 0
    std::optional<FunctionTable> functionTable; ///< takes the place of multiplier and offset
    std::optional<BitStringTable> bitStrings;   ///< texts for the numbers

    ChannelScaling() = default;
    /// No sensor changes no number.
    explicit ChannelScaling(const SetupItemAdaptor& sensor);

    /// Whether numbers stay as they are.
    bool isIdentity() const;
    /// NaN for numbers for which a function table has a text instead.
    double rawToValue(double raw) const;
    /// The same without the function table.
    double rawToValueLinear(double raw) const;
    /// A multiplier of 0 counts as 1.
    double valueToRaw(double value) const;

    /// The bits that count, as the number that they stand for.
    double rawFromCode(double raw) const;
    /// Of the nearest number that they can hold.
    double codeFromRaw(double number) const;
};
