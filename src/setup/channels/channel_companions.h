#pragma once

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"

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

/// The numbers in a script fit the units for which it was written: it goes on to take an input in these, also
/// while that is shown in others. False for another channel, and where no conversion leads there.
bool keepScriptInput(SetupItem& channel, uint16_t number, const quor::units::UnitID& units);
