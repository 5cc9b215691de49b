#pragma once

#include "setup/model/setup_item.h"

/// Whether the channel has what the display measures at an analogue pin, as it is: what a sensor of the car
/// gives there is calibrated by channels that read it.
bool isAnaloguePin(const quor::RCPtr<SetupItem>& channel);
