#pragma once

#include "features/leds/led_states_picker.h"

class Properties;

/// The logic of an LED rule's condition, the states of its LEDs, and its pattern.
void defineConditionProperties(Properties& set, const quor::RCPtr<SetupItem>& condition,
                               const OpenStatesCallback& openStates = {});
/// The two terms that the older format has, as files hold them.
void defineLegacyConditionProperties(Properties& set, const quor::RCPtr<SetupItem>& condition);
