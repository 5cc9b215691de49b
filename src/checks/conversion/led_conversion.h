#pragma once

struct ConversionContext;

/// Whether the LEDs that the source's display is told over CAN go on as channels of the user.
bool isLedConversion(const ConversionContext& context);

/// Gives the target's LEDs the rules and the single settings of those in the same places, and their
/// brightness. Both displays have their channels by then.
void convertLeds(const ConversionContext& context);
