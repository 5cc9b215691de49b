#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "setup/model/setup_item.h"

/// Used instead of a rate's code if a source isn't logged. For codes, a greater number means a slower rate.
constexpr uint8_t notLoggedRate = 255;

/// The measured or received items from which a reader of the log can compute a channel. Each is listed once.
struct LogSources {
    std::vector<quor::RCPtr<SetupItem>> items;
    bool isComplete = true; ///< true if the display can log everything that the channel needs
};

LogSources findLogSources(const quor::RCPtr<SetupItem>& channel);
/// True if the display can log the source. It can't log some of its additional analogue inputs.
bool canBeLogged(const SetupItem& source);

/// Returns the rate of the slowest source, or `notLoggedRate` if the log lacks a source.
uint8_t logRateOf(const quor::RCPtr<SetupItem>& channel);
/// Changes the inputs of a channel. If the channel was logged, the new sources that aren't logged yet get its
/// rate.
void keepLogged(const quor::RCPtr<SetupItem>& channel, const std::function<void()>& changeInputs);
