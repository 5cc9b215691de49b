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

/// In which units the source comes to the owner of a chain.
quor::units::UnitID sourceUnits(const InputModifierChain& chain);

// A reader goes on to take an input in the same units while that is shown in others: a hidden stage converts
// it. Most channels have a field for the units of their first input, their Input Units. For all other inputs,
// such as those of a formula, the stage alone tells them.

/// Whether the reader has Input Units for this input.
bool hasInputUnits(const SetupItem& reader, uint16_t number);
/// Those of the stage. Nothing for an input that is taken as it is shown.
quor::units::UnitID keptInputUnits(const quor::RCPtr<SetupItem>& reader, uint16_t number);
/// Makes the stage convert the source from one unit to the other, or removes it where it isn't needed.
void convertInput(const quor::RCPtr<SetupItem>& reader, uint16_t number, const quor::units::UnitID& from,
                  const quor::units::UnitID& to);
