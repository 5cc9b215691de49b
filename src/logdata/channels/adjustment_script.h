#pragma once

#include "logdata/channels/log_channel_fields.h"

namespace qtr {

/// The script that computes it; empty without a base channel.
quor::String scriptOfAdjustment(const Adjustment& adjustment);
/// Gives an adjustment its script. Other channels keep theirs.
void buildAdjustmentScript(LogChannelFields& info);
/// Takes over the settings of an adjustment, with their script. Answers whether they were others.
bool copyAdjustmentSettings(const LogChannelFields& from, LogChannelFields& to);

} // namespace qtr
