#pragma once

#include <cstdint>
#include <vector>

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"

class InputModifierChain;
class UnifiedChannel;

/// Returns the item with a channel's settings. A search by name may find a companion's item instead.
quor::RCPtr<SetupItem> primaryChannelItem(const quor::RCPtr<SetupItem>& named);

/// Returns the primary item of the channel that a companion belongs to. Other items are returned unchanged.
quor::RCPtr<SetupItem> ownerOfCompanion(const quor::RCPtr<SetupItem>& member);

/// Updates the companions that the program creates for a channel, such as its value in the units that the
/// user wants. Changes belong to the open undo step. Throws a quor::Exception if a companion can't be
/// created.
void updateCompanions(UnifiedChannel& channel);

/// Returns the units in which the user sees the chain's source.
quor::units::UnitID sourceUnits(const InputModifierChain& chain);

// When a channel gets other display units, its readers still get values in the former units: a hidden stage
// converts them. Most readers store the former units as Input Units.

/// True if the reader has Input Units for this input.
bool hasInputUnits(const SetupItem& reader, uint16_t number);
/// Returns the units to which the stage converts the input. Empty if there is no stage.
quor::units::UnitID keptInputUnits(const quor::RCPtr<SetupItem>& reader, uint16_t number);
/// Gives a reader without Input Units those of its stage. Older programs stored them only there. Call it only
/// for what is being loaded or imported: otherwise it brings back Input Units that the user has cleared.
void showHiddenConversion(SetupItem& reader);
/// Adds or changes the stage that converts the source. Removes the stage if it isn't needed.
void convertInput(const quor::RCPtr<SetupItem>& reader, uint16_t number, const quor::units::UnitID& from,
                  const quor::units::UnitID& to);
