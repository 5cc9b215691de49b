#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "can/transmit/can_transmit_signal.h"

/// Bytes of a frame that a CRC covers. A negative start counts back from the frame's end, and so does an end
/// that isn't positive.
struct CanTransmitCrcRange {
    int32_t start = 0;
    int32_t end = 0; ///< the byte behind the last one

    /// Both counted from the beginning of a frame of so many bytes.
    CanTransmitCrcRange resolved(int dlc) const;
    /// An empty one may.
    bool liesIn(int dlc) const;
    bool operator==(const CanTransmitCrcRange&) const = default;
};

/// Those that the frame has.
std::vector<int> crcRangeBytes(const CanTransmitCrcRange& range, int dlc);
/// In the order in which the display takes them, some of them perhaps twice.
std::vector<int> crcRangesBytes(std::span<const CanTransmitCrcRange> ranges, int dlc);

/// How the display computes a CRC, in the terms of the published catalogues. The width is the length of the
/// signal. A signal's item holds one, and so does a preset that signals share.
struct CanTransmitCrcDefinition {
    uint64_t polynomial = 7; ///< without its highest term
    uint64_t initialValue = 0;
    uint64_t xorOut = 0;
    bool reflectInput = false;
    bool reflectOutput = false;
    uint8_t padByte = 0;
    std::vector<CanTransmitCrcRange> ranges{};

    static CanTransmitCrcDefinition read(const SetupItem& item);
    /// The one in force: that of the preset if the signal uses one, else its own.
    static CanTransmitCrcDefinition of(const CanTransmitSignal& signal);
    /// Both in the caller's undo step.
    void write(SetupItem& item) const;
    static void erase(SetupItem& item);

    /// Whether a CRC can have so many bits, and they hold the numbers.
    bool fitsWidth(int width) const;
    bool operator==(const CanTransmitCrcDefinition&) const = default;
};

/// The items of the shared definitions, in their order. Signals find them by their names.
std::vector<quor::RCPtr<SetupItem>> listCrcPresets(const Setup& setup);
quor::RCPtr<SetupItem> addCrcPreset(Setup& setup, const quor::String& name);
