#pragma once

#include "setup/predefined/predefined_channel_builder.h"

// The screens of a setup, and the gauges on page 0: that one is never shown, and keeps what the display needs
// besides pictures.

/// A new screen with its usual colours and texts. The screen editor makes them in the same way.
SetupItemAdaptor createScreen(const PredefinedChannelBuilder& builder, uint16_t number);
/// One with nothing but its number.
SetupItemAdaptor createBareScreen(const PredefinedChannelBuilder& builder, uint16_t number);
SetupItemAdaptor ensureScreen(const PredefinedChannelBuilder& builder, uint16_t number);
/// As many as the display shows, and those for special occasions.
void ensureScreens(const PredefinedChannelBuilder& builder);

/// The first one; empty when there is none.
SetupItemAdaptor findGaugeOfType(const SetupItemAdaptor& screen, uint16_t gaugeType);
SetupItemAdaptor appendGauge(const PredefinedChannelBuilder& builder, SetupItemAdaptor screen,
                             const std::string& name, uint16_t gaugeType);
SetupItemAdaptor ensureGauge(const PredefinedChannelBuilder& builder, const SetupItemAdaptor& screen,
                             const std::string& name, uint16_t gaugeType);

/// Has the display compute a channel that no other gauge shows.
void appendHolderGauge(const PredefinedChannelBuilder& builder, const SetupItemAdaptor& channel);
/// The same, if no gauge of page 0 refers to it yet.
void ensureHolderGauge(const PredefinedChannelBuilder& builder, const std::string& channel);
/// Gauges that are never drawn are named after their channels, also when these were renamed.
void nameHolderGauges(const SetupItemAdaptor& screen);
/// Does nothing to a gauge of another kind.
void nameHolderGauge(SetupItemAdaptor gauge);

void ensureLoggerGauge(const PredefinedChannelBuilder& builder);
void ensureLowSideDriverGauges(const PredefinedChannelBuilder& builder);
/// Displays read a gauge's type before its other values.
void orderGaugeValues(const PredefinedChannelBuilder& builder);
