#pragma once

#include <cstdint>
#include <functional>

#include "framework/models/variant.h"
#include "setup/model/setup_item.h"

class SetupChannel;

/// The range in which editors let the user choose values. `low` is never greater than `high`.
struct EditorRange {
    double low = 0;
    double high = 10;
};

/// Returns the range that was set for the channel, or else its stored limits, or 0 to 10.
EditorRange getEditorRange(const SetupItem& channel);
void setEditorRange(SetupItem& channel, const EditorRange& range);

// During a simulation, measured and received channels have values that the user has set. All other channels
// are computed from them. Of all filters, only limits are simulated.

/// Returns the channel's value. Empty if the value is unknown, such as for timers.
quor::Variant getCurrentValue(SetupChannel& channel);
/// Sets the input from which the channel is computed, so that the channel gets this value. Only the bits in
/// the mask are changed. Does nothing if `takesValue` is false.
void setCurrentValue(SetupChannel& channel, const quor::Variant& value, uint64_t mask = ~uint64_t{0});
/// True if the channel is an input, or is converted from one. False for logic and maths channels.
bool takesValue(const SetupChannel& channel);
/// Returns the value that the channel would get from `setCurrentValue`.
double nearestPossibleValue(SetupChannel& channel, double value);
/// True for logic channels, for inputs that can be simulated, and for channels that are computed from these.
bool isSimulatable(const SetupChannel& channel);
/// Returns the text that the user sees.
quor::String formatChannelValue(const SetupChannel& channel, const quor::Variant& value);

/// Both ends are empty if the range is unknown.
struct ValueRange {
    quor::Variant low;
    quor::Variant high;
};
/// Returns the range of the values that a channel can have.
ValueRange getValueRange(SetupChannel& channel);
/// True if the range of the channel's values is known. False for formulas and timers.
bool hasValueRange(const SetupChannel& channel);
/// Returns the range of the channel, such as "0 ... 255", if the comparison is never true. Otherwise empty.
quor::String rangeThatNeverMeets(SetupChannel& channel, double limit,
                                 const std::function<bool(double value)>& isMet);
/// Returns the number of different values. 0 if they can't be counted.
uint64_t getValueCount(SetupChannel& channel);
/// Returns the range of the measured or received numbers, before a sensor converts them.
ValueRange inputRawRange(const quor::RCPtr<SetupItem>& input);
