#pragma once

#include "checks/conversion/conversion_context.h"

/// Whether a channel is a message whose signals have any bits, and the target only sends whole bytes.
bool isLaidOutAnew(const DisplayTypeInfo& targetType, const SetupItemAdaptor& channel);
/// Converts the signals that have whole bytes, and names the others.
void convertSentMessage(const ConversionContext& context, const SetupItemAdaptor& message);
/// Of the signals that couldn't be converted. For the end, when all channels are there.
void removeUnusedConversionChannels(const ConversionContext& context);
