#pragma once

#include "checks/conversion/conversion_context.h"

/// Warns of what the user has set and no other display can take over: its LEDs, buttons and outputs, and what
/// its own channels read.
void reportLostWork(const ConversionContext& context);
