#pragma once

#include <functional>

#include "setup/channels/channel.h"

class SetupChannel;

// What to tell whoever uses a channel for something that it isn't made for.

/// Whether its values follow from what it measures or receives. Those of a formula or a timer don't.
bool hasValueRange(const SetupChannel& channel);
/// The values between which it stays, when none of them meets a comparison with a limit, such as "0 ... 255".
/// Empty where one does, or nobody knows.
quor::String rangeThatNeverMeets(SetupChannel& channel, double limit,
                                 const std::function<bool(double value)>& isMet);
/// The format in which a new gauge shows it: "#", or one for times.
const char* usualFormat(const quor::RCPtr<SetupItem>& channel);
