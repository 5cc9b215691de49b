#pragma once

class SetupItemAdaptor;
struct ConversionContext;

/// True if both displays have this channel or input of their own, but measure something else with it: what
/// is free for a sensor on one display may be the supply voltage on the other.
bool measuresSomethingElse(const ConversionContext& context, const SetupItemAdaptor& item);
/// Copies what the user has set on the inputs of the display itself, such as their log rates. Call this
/// first, as it also detaches the user's channels, gauges and rules from inputs that measure something else
/// on the target.
void convertOwnInputs(const ConversionContext& context);
