#pragma once

class PredefinedChannelBuilder;

// Create the channels for states of the display itself.

void ensureGps(PredefinedChannelBuilder& builder);
void ensureStatusChannels(const PredefinedChannelBuilder& builder);
void ensureLogStatus(PredefinedChannelBuilder& builder);
void ensureSmsAlert(const PredefinedChannelBuilder& builder);
/// Creates the channel of the switch that selects the page.
void ensureScreenSelector(const PredefinedChannelBuilder& builder);
void ensureDisplayInfoChannels(PredefinedChannelBuilder& builder);
void ensureMenuControl(const PredefinedChannelBuilder& builder);
void ensureAudioVolume(const PredefinedChannelBuilder& builder);
