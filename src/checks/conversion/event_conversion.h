#pragma once

struct ConversionContext;

/// Copies the events that can work on the target. Call this after the target has got its channels.
void convertEvents(const ConversionContext& context);
