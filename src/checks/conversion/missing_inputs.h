#pragma once

struct ConversionContext;

/// Tells what reads channels that only the source has. It comes last, when the target is complete.
void reportMissingInputs(const ConversionContext& context);
