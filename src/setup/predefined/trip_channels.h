#pragma once

class PredefinedChannelBuilder;

// Channels for what the display computes on the way: laps, distances, fuel and times.

void ensureLapTiming(const PredefinedChannelBuilder& builder);
/// The co-driver's, or the timers of a display that has these instead.
void ensureTripComputer(const PredefinedChannelBuilder& builder);
/// What the KLX JW7 has besides: events of its buttons, filters, and the state of its outputs.
void ensureEditionChannels(const PredefinedChannelBuilder& builder);
