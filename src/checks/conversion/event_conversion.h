#pragma once

struct ConversionContext;

/// Copies what buttons and channels do on all pages, as far as the target has the button, and what it acts
/// on. It has its channels by then.
void convertEvents(const ConversionContext& context);
