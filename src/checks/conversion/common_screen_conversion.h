#pragma once

struct ConversionContext;
class SetupItemAdaptor;

/// Converts PAGE_ALL_SCREENS, with the monitored channels, the logger and the low side drivers.
void convertCommonScreen(const ConversionContext& context, const SetupItemAdaptor& page,
                         const SetupItemAdaptor& targetPage);
