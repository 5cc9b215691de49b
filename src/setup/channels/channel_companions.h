#pragma once

#include <cstdint>
#include <vector>

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"

class InputModifierChain;
class UnifiedChannel;

/// The item that holds the settings of a channel that was found by its name: a companion in other units takes
/// that name. Any other item, and null, come back as they are.
quor::RCPtr<SetupItem> primaryChannelItem(const quor::RCPtr<SetupItem>& named);

/// The primary item of the channel that any companion belongs to; any other item itself.
quor::RCPtr<SetupItem> ownerOfCompanion(const quor::RCPtr<SetupItem>& member);

/// Makes what the program keeps for a channel fit it: the number behind a text, the value in the units that
/// the user wants, and the stage that converts the source's units to those that the channel takes. Only what
/// has to change is written, as a part of the step that is open. Throws a quor::Exception for a channel that
/// can't have what it needs: no name leads to it, or the setup is full.
void updateCompanions(UnifiedChannel& channel);

/// In which units the source comes to the owner of a chain: those in which it is shown, or those that it has
/// lost.
quor::units::UnitID sourceUnits(const InputModifierChain& chain);

/// The inputs whose values a channel, or an output of the display, uses as they come, as a script does. It
/// has no place for the units that these should have: only a conversion before an input tells them.
std::vector<uint16_t> plainInputs(const SetupItem& reader);
bool isPlainInput(const SetupItem& reader, uint16_t number);
/// Such a reader goes on to take an input in these units, also while that is shown in others. False where no
/// conversion leads there.
bool keepInput(SetupItem& reader, uint16_t number, const quor::units::UnitID& units);
/// Nothing for an input that is taken as it is shown.
quor::units::UnitID keptInputUnits(const quor::RCPtr<SetupItem>& reader, uint16_t number);
/// Makes the conversions fit the units in which the inputs are shown by now.
void updateKeptInputs(SetupItem& reader);
/// For a channel that gets another one's script: its inputs come in the same units.
void keepInputsLike(SetupItem& channel, const SetupItem& other);
/// For a channel whose script has come back: as other conversions do, it tells in which units it took the
/// first input.
void returnScriptInput(SetupItem& channel);
