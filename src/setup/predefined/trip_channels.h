#pragma once

class PredefinedChannelBuilder;

// Create the channels that the display computes during a run: laps, distances, fuel and times.

void ensureLapTiming(const PredefinedChannelBuilder& builder);
/// Creates the co-driver's trip computer, or the timers of the KLX JW7.
void ensureTripComputer(const PredefinedChannelBuilder& builder);
/// Creates further items for the KLX JW7: events of its buttons, filters, and the states of its outputs.
void ensureEditionChannels(const PredefinedChannelBuilder& builder);
