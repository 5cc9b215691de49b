#pragma once

#include "can/transmit/can_transmit_signal.h"
#include "setup/channels/channel_flags.h"
#include "widgets/inputs/validator.h"
#include "widgets/properties/choice_policies.h"
#include "widgets/properties/string_policies.h"

class Properties;

/// The form of a signal that the display sends. Those of a read-only signal take no values. One that is shown
/// with others has no identifier, which only one can have.
void defineCanTransmitSignalProperties(Properties& set, const quor::RCPtr<SetupItem>& item, bool isAlone);

// What the form shares with the table and the dialogs.

/// The channels that can feed a signal.
inline constexpr ChannelFilterWord canTransmitSourceFilter = ChannelFlag::Numeric | ChannelFlag::Alarm;

/// The display's own values, with counter and CRC for a DBC message.
quor::ChoiceList<CanTransmitType> specialTypeChoices(bool isDbc);
/// Before those stand the types of numbers, which are all one "Channel" in a DBC message.
quor::ChoicePolicy<CanTransmitType> canTransmitTypeChoices(bool isDbc);
/// Which of them stands for a signal's type.
CanTransmitType chosenTypeOf(const CanTransmitSignal& signal);
quor::ChoicePolicy<CanDataType> canTransmitEncodingChoices();
quor::ChoicePolicy<quor::CanEndian> canTransmitByteOrderChoices();

/// Lets the user type only what DBC files can hold as a name, or nothing.
class CanTransmitIdentifierValidator final : public qwx::Validator {
  public:
    qwx::ValidationState validate(const quor::String& text) const override;
};

class CanTransmitIdentifierPolicy : public quor::StringPropertyPolicy {
  public:
    wxWindow* createEditor(quor::Property& property, const quor::PropertyEditorContext& context,
                           long style) const;
};
