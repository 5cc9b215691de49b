#pragma once

#include "checks/conversion/conversion_context.h"

class ColourMapConversion;

/// What the user receives and sends on a CAN port of the source that the target lacks, by name.
quor::StringList userFramesOnPort(const ConversionContext& context, uint32_t number);
/// Copies what the CAN ports receive, as far as the target has such ports.
void convertInputGroups(const ConversionContext& context);
/// Copies the user's channels with their sensors, and the settings of the display's own.
void convertOutputs(const ConversionContext& context, ColourMapConversion& colourMaps);
/// Whether the program keeps this logic channel of the source for an LED.
bool isKeptForLed(const ConversionContext& context, const SetupItemAdaptor& channel);
/// Copies such a channel. It belongs to the user then, unless the target's LED keeps it under that name.
SetupItemAdaptor convertKeptChannel(const ConversionContext& context, const SetupItemAdaptor& channel,
                                    const quor::String& name, bool isKept);
/// Copies what the event manager reads. The channel that selects pages gets the target's place for it.
void convertEventManager(const ConversionContext& context);
