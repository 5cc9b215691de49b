#pragma once

#include "checks/conversion/conversion_context.h"

class ColourMapConversion;

/// Returns the names of the user's signals on a CAN port. Includes the user's sent messages if the target
/// lacks the port.
quor::StringList userFramesOnPort(const ConversionContext& context, uint32_t number);
/// Copies the received signals of all CAN ports that the target has.
void convertInputGroups(const ConversionContext& context);
/// Copies the user's channels with their sensors, and the settings of the display's own channels.
void convertOutputs(const ConversionContext& context, ColourMapConversion& colourMaps);
/// True if the program has created this logic channel of the source for an LED.
bool isKeptForLed(const ConversionContext& context, const SetupItemAdaptor& channel);
/// Copies a channel that was created for an LED. With `isKept`, the program manages the copy, else the user.
SetupItemAdaptor convertKeptChannel(const ConversionContext& context, const SetupItemAdaptor& channel,
                                    const quor::String& name, bool isKept);
/// Copies the inputs of the event manager to the corresponding inputs of the target.
void convertEventManager(const ConversionContext& context);
