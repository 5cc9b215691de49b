#pragma once

#include <cstdint>
#include <vector>

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"

class InputModifierChain;
class UnifiedChannel;

/// Returns the item with a channel's settings, given the one with its name. These differ if the channel is
/// shown in converted units. Other items and null are returned unchanged.
quor::RCPtr<SetupItem> primaryChannelItem(const quor::RCPtr<SetupItem>& named);

/// Returns the primary item of the channel that a companion belongs to. Other items are returned unchanged.
quor::RCPtr<SetupItem> ownerOfCompanion(const quor::RCPtr<SetupItem>& member);

/// Updates the companions that the program creates for a channel: the raw number of a text channel, the value
/// in the units that the user wants, and the conversion of the source's units to the input units. Writes only
/// what has changed, as a part of the open undo step. Throws a quor::Exception if a companion can't be
/// created.
void updateCompanions(UnifiedChannel& channel);

/// Returns the units in which the user sees the chain's source.
quor::units::UnitID sourceUnits(const InputModifierChain& chain);

// When an input gets other display units, its reader continues to read it in the former units: a hidden stage
// converts the value. For the first input of most channels, the former units are stored as Input Units. For
// all other inputs, such as those of a formula, only the stage stores them.

/// True if the reader has Input Units for this input.
bool hasInputUnits(const SetupItem& reader, uint16_t number);
/// Returns the units to which the stage converts the input. Empty if the input is read as it is shown.
quor::units::UnitID keptInputUnits(const quor::RCPtr<SetupItem>& reader, uint16_t number);
/// Adds or changes the stage that converts the source. Removes the stage if it isn't needed.
void convertInput(const quor::RCPtr<SetupItem>& reader, uint16_t number, const quor::units::UnitID& from,
                  const quor::units::UnitID& to);
