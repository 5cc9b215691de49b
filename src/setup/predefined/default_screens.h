#pragma once

#include "setup/predefined/predefined_channel_builder.h"

// The screens of a setup, and the gauges on page 0. This page is never shown. It holds settings of the
// display that don't belong to a screen.

/// Creates a screen with the default colours and texts.
SetupItemAdaptor createScreen(const PredefinedChannelBuilder& builder, uint16_t number);
/// Creates a screen that has only its number.
SetupItemAdaptor createBareScreen(const PredefinedChannelBuilder& builder, uint16_t number);
SetupItemAdaptor ensureScreen(const PredefinedChannelBuilder& builder, uint16_t number);
/// Creates the missing screens: as many as the display can show, and those for special purposes.
void ensureScreens(const PredefinedChannelBuilder& builder);

/// Returns the first gauge of this type, or an empty adaptor.
SetupItemAdaptor findGaugeOfType(const SetupItemAdaptor& screen, uint16_t gaugeType);
SetupItemAdaptor appendGauge(const PredefinedChannelBuilder& builder, SetupItemAdaptor screen,
                             const std::string& name, uint16_t gaugeType);
SetupItemAdaptor ensureGauge(const PredefinedChannelBuilder& builder, const SetupItemAdaptor& screen,
                             const std::string& name, uint16_t gaugeType);

/// Adds a hidden gauge on page 0 for a channel, so that the display computes the channel even if no screen
/// shows it.
void appendHolderGauge(const PredefinedChannelBuilder& builder, const SetupItemAdaptor& channel);
/// Calls `appendHolderGauge` if no gauge on page 0 refers to the channel.
void ensureHolderGauge(const PredefinedChannelBuilder& builder, const std::string& channel);
/// Calls `nameHolderGauge` for all gauges of a screen.
void nameHolderGauges(const SetupItemAdaptor& screen);
/// Names a gauge after its channel if its type is GAUGE_HIDDEN or GAUGE_EVENT.
void nameHolderGauge(SetupItemAdaptor gauge);

void ensureLoggerGauge(const PredefinedChannelBuilder& builder);
void ensureLowSideDriverGauges(const PredefinedChannelBuilder& builder);
/// Moves the type of each gauge before its other values, as displays must read it first.
void orderGaugeValues(const PredefinedChannelBuilder& builder);
