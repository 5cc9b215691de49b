#pragma once

class PredefinedChannelBuilder;

// Channels for what the display measures itself.

void ensureAnalogueInputs(PredefinedChannelBuilder& builder);
void ensureSpeedInputs(PredefinedChannelBuilder& builder);
void ensureButtonInputs(PredefinedChannelBuilder& builder);
void ensureThermocouple(const PredefinedChannelBuilder& builder);
void ensureInternalTemperature(const PredefinedChannelBuilder& builder);
void ensureBatteryVoltage(const PredefinedChannelBuilder& builder);
/// Logic channels that a display's setups have from the start.
void ensureLogicChannels(const PredefinedChannelBuilder& builder);
