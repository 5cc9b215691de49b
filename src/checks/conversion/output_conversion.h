#pragma once

class ColourMapConversion;
struct ConversionContext;

/// Whether the LEDs that the source's display is told over CAN go on as channels of the user.
bool isLedConversion(const ConversionContext& context);

/// Copies what the CAN ports receive, as far as the target has such ports.
void convertInputGroups(const ConversionContext& context);
/// Copies the user's channels with their sensors, and the settings of the display's own.
void convertOutputs(const ConversionContext& context, ColourMapConversion& colourMaps);
/// Copies what the event manager reads. The channel that selects pages gets the target's place for it.
void convertEventManager(const ConversionContext& context);
