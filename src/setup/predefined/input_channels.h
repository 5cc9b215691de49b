#pragma once

class PredefinedChannelBuilder;

// Create the channels for values that the display itself measures.

void ensureAnalogueInputs(PredefinedChannelBuilder& builder);
void ensureSpeedInputs(PredefinedChannelBuilder& builder);
void ensureButtonInputs(PredefinedChannelBuilder& builder);
void ensureThermocouple(const PredefinedChannelBuilder& builder);
void ensureInternalTemperature(const PredefinedChannelBuilder& builder);
void ensureBatteryVoltage(const PredefinedChannelBuilder& builder);
/// Creates the logic channels that every setup for the display has.
void ensureLogicChannels(const PredefinedChannelBuilder& builder);
