#pragma once

#include "features/leds/led_states_picker.h"

class Properties;

/// Adds the properties of an LED rule's condition: its logic, the states of its LEDs, and its pattern.
void defineConditionProperties(Properties& set, const quor::RCPtr<SetupItem>& condition,
                               const OpenStatesCallback& openStates = {});
/// Adds the properties that XML files need for terms in the older format.
void defineLegacyConditionProperties(Properties& set, const quor::RCPtr<SetupItem>& condition);
