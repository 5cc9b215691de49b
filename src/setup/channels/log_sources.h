#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "setup/model/setup_item.h"

/// The rate code of a source that isn't logged. Greater codes mean slower rates.
constexpr uint8_t notLoggedRate = 255;

/// The measured or received items from which a reader of the log can compute a channel.
struct LogSources {
    std::vector<quor::RCPtr<SetupItem>> items;
    bool isComplete = true; ///< true if the display can log everything that the channel needs
};

LogSources findLogSources(const quor::RCPtr<SetupItem>& channel);
bool canBeLogged(const SetupItem& source);

/// Returns the rate of the slowest source, or `notLoggedRate` if the log lacks a source.
uint8_t logRateOf(const quor::RCPtr<SetupItem>& channel);
/// Changes the inputs of a channel. If the channel was logged, its new sources are logged too.
void keepLogged(const quor::RCPtr<SetupItem>& channel, const std::function<void()>& changeInputs);
