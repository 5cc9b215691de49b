#pragma once

#include "logdata/channels/log_channel_fields.h"

namespace qtr {

/// Returns the script that computes the adjustment; empty if it has no base channel.
quor::String scriptOfAdjustment(const Adjustment& adjustment);
/// Sets the script of a channel that is an adjustment. Other channels keep theirs.
void buildAdjustmentScript(LogChannelFields& info);
/// Copies the settings of an adjustment, and builds its script. Returns true if anything changed.
bool copyAdjustmentSettings(const LogChannelFields& from, LogChannelFields& to);

} // namespace qtr
