#pragma once

struct ConversionContext;
class SetupItemAdaptor;

/// Converts the contents of the page that is never shown, except LEDs and events: monitored channels, the
/// logger, and outputs.
void convertCommonScreen(const ConversionContext& context, const SetupItemAdaptor& page,
                         const SetupItemAdaptor& targetPage);
