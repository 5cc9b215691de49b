#pragma once

#include "can/transmit/can_transmit_signal.h"
#include "setup/channels/channel_flags.h"
#include "widgets/inputs/validator.h"
#include "widgets/properties/choice_policies.h"
#include "widgets/properties/string_policies.h"

class Properties;

/// Adds the properties of a sent signal to a form. If the signal is read-only, they can't be changed.
/// `isAlone` is false if the form shows several signals: the identifier is left out then.
void defineCanTransmitSignalProperties(Properties& set, const quor::RCPtr<SetupItem>& item, bool isAlone);

// Functions that the form shares with the table and the dialogs.

/// Selects the channels that a signal can send.
inline constexpr ChannelFilterWord canTransmitSourceFilter = ChannelFlag::Numeric | ChannelFlag::Alarm;

/// Returns the display's own values. For a DBC message, also returns counter and CRC.
quor::ChoiceList<CanTransmitType> specialTypeChoices(bool isDbc);
/// Returns all types that the user can choose. In a DBC message, all channels have the type "Channel".
quor::ChoicePolicy<CanTransmitType> canTransmitTypeChoices(bool isDbc);
/// Returns which of these choices stands for the signal's type.
CanTransmitType chosenTypeOf(const CanTransmitSignal& signal);
quor::ChoicePolicy<CanDataType> canTransmitEncodingChoices();
quor::ChoicePolicy<quor::CanEndian> canTransmitByteOrderChoices();

/// Accepts only an empty text, or one that can be a name in DBC files.
class CanTransmitIdentifierValidator final : public qwx::Validator {
  public:
    qwx::ValidationState validate(const quor::String& text) const override;
};

class CanTransmitIdentifierPolicy : public quor::StringPropertyPolicy {
  public:
    wxWindow* createEditor(quor::Property& property, const quor::PropertyEditorContext& context,
                           long style) const;
};
