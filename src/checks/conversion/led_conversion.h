#pragma once

struct ConversionContext;

/// True if the target keeps the CAN signals for the source's LEDs, as channels that the user can edit.
bool isLedConversion(const ConversionContext& context);

/// Copies rules, settings of single LEDs and brightness to the target's LEDs in the same positions. Call it
/// after the target has got its channels.
void convertLeds(const ConversionContext& context);
