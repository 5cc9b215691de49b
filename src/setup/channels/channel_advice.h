#pragma once

#include <functional>

#include "setup/channels/channel.h"

class SetupChannel;

// Advice for the user about unsuitable uses of a channel.

/// True if the range of the channel's values is known from what is measured or received. False for formulas
/// and timers.
bool hasValueRange(const SetupChannel& channel);
/// Returns the range of the channel, such as "0 ... 255", if no value in it meets a comparison with a limit.
/// Empty if a value may meet it, or if the range is unknown.
quor::String rangeThatNeverMeets(SetupChannel& channel, double limit,
                                 const std::function<bool(double value)>& isMet);
/// Returns the format of new gauges for the channel: "#", or a format for times.
const char* usualFormat(const quor::RCPtr<SetupItem>& channel);
