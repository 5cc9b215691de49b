#pragma once

class PredefinedChannelBuilder;

// Create the channels that the display computes during a run: laps, distances, fuel and times.

void ensureLapTiming(const PredefinedChannelBuilder& builder);
/// Creates the co-driver's trip computer, or the timers of the KLX JW7.
void ensureTripComputer(const PredefinedChannelBuilder& builder);
/// Creates further items for the KLX JW7, such as filters and the events of its buttons.
void ensureEditionChannels(const PredefinedChannelBuilder& builder);
