#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "setup/model/setup_item.h"

/// In place of a rate's code. Of the others, the larger one is the slower rate.
constexpr uint8_t notLoggedRate = 255;

/// What is measured or received, from which a reader of the log computes a channel. Each is there once.
struct LogSources {
    std::vector<quor::RCPtr<SetupItem>> items;
    bool isComplete = true; ///< the display can log all that the channel reads
};

LogSources findLogSources(const quor::RCPtr<SetupItem>& channel);
/// The display's further inputs have no place in a log.
bool canBeLogged(const SetupItem& source);

/// That of its slowest source.
uint8_t logRateOf(const quor::RCPtr<SetupItem>& channel);
/// Has a logged channel stay so with other inputs: those that aren't logged yet get its rate.
void keepLogged(const quor::RCPtr<SetupItem>& channel, const std::function<void()>& changeInputs);
