#pragma once

#include <cstdint>

#include "setup/model/setup_item.h"

// The inputs of lap timing are connected to a hidden channel, the collator. It has the same sensor as the
// channels that show the laps.

/// What a channel of lap timing stands for. Setups store these numbers.
enum class LapValue : uint8_t {
    Collator = 6,
    PredictedTime,
    PredictedFastestDelta,
    PredictedLastDelta,
    LastAverageSpeed,
    FastestAverageSpeed
};

/// True for the channels that show the average speed of a lap.
bool isAverageLapSpeed(const SetupItem& channel);
/// Returns what lap timing reads as its speed, which may be a stage. Null if the channel isn't the average
/// speed of a lap.
quor::RCPtr<SetupItem> findAveragedSpeed(const SetupItem& channel);
/// Gives the average speeds of laps the units in which the collator gets the speed. Does nothing for other
/// channels than the collator.
void updateLapSpeedUnits(const quor::RCPtr<SetupItem>& collator);
