#pragma once

struct ConversionContext;

/// True if the CAN signals for the source's LEDs become channels that the user can edit.
bool isLedConversion(const ConversionContext& context);

/// Copies the settings of the LEDs to the target's LEDs in the same positions. Call this after the target has
/// got its channels.
void convertLeds(const ConversionContext& context);
