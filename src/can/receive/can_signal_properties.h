#pragma once

#include "can/receive/can_setup_signal.h"
#include "widgets/properties/choice_policies.h"

class Properties;

// As forms and tables offer them.
quor::ChoicePolicy<CanDataType> canValueTypeChoices();
quor::ChoicePolicy<quor::CanEndian> canByteOrderChoices();

/// The form of a received signal, by its channel's item. A signal that is read-only takes no values. One that
/// is shown with others has no name, which only one can have.
void defineCanSignalProperties(Properties& set, const quor::RCPtr<SetupItem>& channel, bool isAlone);
