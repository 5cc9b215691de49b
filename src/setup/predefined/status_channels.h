#pragma once

class PredefinedChannelBuilder;

// Channels for what the display tells of itself.

void ensureGps(PredefinedChannelBuilder& builder);
void ensureStatusChannels(const PredefinedChannelBuilder& builder);
void ensureLogStatus(PredefinedChannelBuilder& builder);
void ensureSmsAlert(const PredefinedChannelBuilder& builder);
/// The switch that selects the page.
void ensureScreenSelector(const PredefinedChannelBuilder& builder);
void ensureDisplayInfoChannels(PredefinedChannelBuilder& builder);
void ensureMenuControl(const PredefinedChannelBuilder& builder);
void ensureAudioVolume(const PredefinedChannelBuilder& builder);
