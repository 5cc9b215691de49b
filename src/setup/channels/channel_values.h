#pragma once

#include <cstdint>

#include "framework/models/variant.h"
#include "setup/model/setup_item.h"

class SetupChannel;

/// The values between which editors let the user choose. The lower one comes first.
struct EditorRange {
    double low = 0;
    double high = 10;
};

/// The range that was set for the channel, or else that of its values.
EditorRange getEditorRange(const SetupItem& channel);
void setEditorRange(SetupItem& channel, const EditorRange& range);

// While a setup is simulated, what is measured or received has a value that was set, and all other channels
// are computed from that. Filters pass values on, within their limits.

/// Empty while an input that it needs has none, and for timers and all else that only the display can tell.
quor::Variant getCurrentValue(SetupChannel& channel);
/// Sets the input from which the channel is computed, so that the channel has the value; bits that aren't in
/// the mask stay. Does nothing unless the channel takes one.
void setCurrentValue(SetupChannel& channel, const quor::Variant& value, uint64_t mask = ~uint64_t{0});
/// Whether the channel is that input, or converted from it. Logic and maths channels are computed alone.
bool takesValue(const SetupChannel& channel);
/// What becomes of a value on its way to the input, which holds whole numbers or floats, and back. Nothing is
/// set.
double nearestPossibleValue(SetupChannel& channel, double value);
/// Whether the channel has a value while the setup is simulated.
bool isSimulatable(const SetupChannel& channel);
/// As the user reads it.
quor::String formatChannelValue(const SetupChannel& channel, const quor::Variant& value);

/// Both ends are empty where nothing is known.
struct ValueRange {
    quor::Variant low;
    quor::Variant high;
};
/// The values that a channel can have.
ValueRange getValueRange(SetupChannel& channel);
/// How many different ones it can have; 0 where they can't be counted.
uint64_t getValueCount(SetupChannel& channel);
/// The numbers that are measured or received, before any sensor converts them.
ValueRange inputRawRange(const quor::RCPtr<SetupItem>& input);
