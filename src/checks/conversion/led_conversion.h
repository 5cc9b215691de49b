#pragma once

struct ConversionContext;

/// True if the CAN signals for the LEDs of the source's display become channels of the user.
bool isLedConversion(const ConversionContext& context);

/// Copies rules, single settings and brightness to the target's LEDs in the same positions. Call it after
/// both setups have their channels.
void convertLeds(const ConversionContext& context);
