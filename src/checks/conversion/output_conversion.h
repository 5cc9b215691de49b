#pragma once

#include "checks/conversion/conversion_context.h"

class ColourMapConversion;

/// False for an item of the user, and for one that becomes the user's in the target.
bool belongsToDisplay(const ConversionContext& context, const SetupItemAdaptor& item);
/// Returns the names of the user's signals on a CAN port. Includes the user's sent messages if the target
/// lacks the port.
quor::StringList userFramesOnPort(const ConversionContext& context, uint32_t number);
/// Copies the received signals of all CAN ports that the target has.
void convertInputGroups(const ConversionContext& context);
/// Copies the user's channels with their sensors, and the settings of the display's own channels.
void convertOutputs(const ConversionContext& context, ColourMapConversion& colourMaps);
/// Copies the inputs of the event manager to the corresponding inputs of the target.
void convertEventManager(const ConversionContext& context);
