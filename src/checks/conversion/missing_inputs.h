#pragma once

#include <cstdint>

#include "framework/base/string.h"

class SetupItemAdaptor;
struct ConversionContext;

/// The channel that the user has chosen for an input, behind those that the program has put between.
quor::String nameOfInput(const SetupItemAdaptor& reader, uint16_t number);
/// Tells what reads channels that only the source has. It comes last, when the target is complete.
void reportMissingInputs(const ConversionContext& context);
