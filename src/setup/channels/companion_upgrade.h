#pragma once

#include <vector>

#include "framework/services/file_version.h"
#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"

/// Links channels of older setups that only belong together by their names, such as the text "Gear_string"
/// and the number "Gear". Channels stay in the units in which they were shown. Call it before the setup's
/// channel objects are created.
void upgradeCompanions(Setup& setup);

// The same for the units of channels from any file:

/// Sets the output units that earlier versions left out where they were the input units.
void nameOutputUnits(const std::vector<quor::RCPtr<SetupItem>>& channels, const quor::FileVersion& savedBy);
/// Makes the units in which a file shows a channel its Display Units, if the preferences would give it
/// others. Earlier versions preferred kilometres for all distances.
void keepShownUnits(SetupItem& channel, const quor::units::UnitID& shown);
