#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "can/transmit/can_transmit_signal.h"

/// A range of a frame's bytes that a CRC covers. A negative start, or an end of 0 or less, counts from the
/// frame's end.
struct CanTransmitCrcRange {
    int32_t start = 0;
    int32_t end = 0; ///< the byte after the last one

    /// Returns the range with both numbers counted from the beginning of a frame of `dlc` bytes.
    CanTransmitCrcRange resolved(int dlc) const;
    /// True if the range lies in the frame.
    bool liesIn(int dlc) const;
    bool operator==(const CanTransmitCrcRange&) const = default;
};

/// Returns the indexes of the range's bytes that lie in the frame.
std::vector<int> crcRangeBytes(const CanTransmitCrcRange& range, int dlc);
/// Returns the bytes of all ranges, in the order in which the display uses them. A byte may occur more than
/// once.
std::vector<int> crcRangesBytes(std::span<const CanTransmitCrcRange> ranges, int dlc);

/// How the display computes a CRC, in the terms of the published catalogues. The CRC has as many bits as its
/// signal. A definition is stored in the signal's own item, or in a preset that several signals share.
struct CanTransmitCrcDefinition {
    uint64_t polynomial = 7; ///< without its highest term
    uint64_t initialValue = 0;
    uint64_t xorOut = 0;
    bool reflectInput = false;
    bool reflectOutput = false;
    uint8_t padByte = 0;
    std::vector<CanTransmitCrcRange> ranges{};

    static CanTransmitCrcDefinition read(const SetupItem& item);
    /// Returns the definition that a signal uses: its preset's, or else its own.
    static CanTransmitCrcDefinition of(const CanTransmitSignal& signal);
    /// The caller of these two functions makes the undo step.
    void write(SetupItem& item) const;
    static void erase(SetupItem& item);

    /// True if a CRC can have this number of bits, and if the definition's numbers fit into them.
    bool fitsWidth(int width) const;
    bool operator==(const CanTransmitCrcDefinition&) const = default;
};

/// Returns the items of the shared definitions.
std::vector<quor::RCPtr<SetupItem>> listCrcPresets(const Setup& setup);
quor::RCPtr<SetupItem> addCrcPreset(Setup& setup, const quor::String& name);
