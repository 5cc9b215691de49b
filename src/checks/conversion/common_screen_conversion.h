#pragma once

struct ConversionContext;
class SetupItemAdaptor;

/// Converts what stands on the page that is never shown, but for LEDs and events: monitored channels, the
/// logger, and outputs.
void convertCommonScreen(const ConversionContext& context, const SetupItemAdaptor& page,
                         const SetupItemAdaptor& targetPage);
