#pragma once

struct ConversionContext;

/// True if the CAN signals for the source's LEDs become channels that the user can edit.
bool isLedConversion(const ConversionContext& context);

/// Gives the channels that the program has made for the source's LEDs the names that they need in the target,
/// and removes those that nothing reads there. The others are then converted like channels of the user.
void prepareLedChannels(const ConversionContext& context);
/// Copies the settings of the LEDs to the target's LEDs in the same positions. Call this after the target has
/// got its channels.
void convertLeds(const ConversionContext& context);
