#pragma once

#include "can/receive/can_setup_signal.h"
#include "widgets/properties/choice_policies.h"

class Properties;

// The choices that forms and tables offer.
quor::ChoicePolicy<CanDataType> canValueTypeChoices();
quor::ChoicePolicy<quor::CanEndian> canByteOrderChoices();

/// Adds the properties of a received signal to a form. If the signal is read-only, they can't be changed.
/// `isAlone` is false if the form shows several signals: the name is left out then.
void defineCanSignalProperties(Properties& set, const quor::RCPtr<SetupItem>& channel, bool isAlone);
