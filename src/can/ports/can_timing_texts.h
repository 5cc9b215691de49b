#pragma once

#include <array>
#include <variant>

#include "can/ports/can_bit_timing.h"
#include "framework/base/string.h"

/// A timing as the user types it: the nominal and the data bit rate, then their sample points.
using CanTimingTexts = std::array<quor::String, 4>;

struct CanTimingMistake {
    size_t field; ///< the index of the wrong text
    quor::String message;
};

CanTimingTexts formatCanTiming(const quor::CanBitTiming& timing);
/// Returns the timing, or else the first mistake in the texts. The manager may still refuse the timing.
std::variant<quor::CanBitTiming, CanTimingMistake> parseCanTiming(const CanTimingTexts& texts);
