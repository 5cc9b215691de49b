#pragma once

struct ConversionContext;

/// Copies the events of buttons and channels on all pages, if the target has the button and the item on which
/// the event acts. Call it after the target has got its channels.
void convertEvents(const ConversionContext& context);
