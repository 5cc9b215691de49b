#pragma once

#include "framework/base/string_list.h"
#include "setup/model/setup_item.h"
#include "setup/store/setup_item_adaptor.h"

// Copied gauges, LED rules and conditions find their channels by name. A logic channel of that name may have
// other conditions in another setup, where an alarm would then mean something else.

/// Adds the logic channels that an item reads to an item of a store, with their conditions.
void storeLogicChannels(const quor::RCPtr<SetupItem>& reader, const SetupItemAdaptor& copies);

/// Tells the user which of them mean something else in a setup, with the names of the readers. Those that it
/// lacks are told by its check.
quor::StringList changedLogicChannels(const SetupItemAdaptor& copies, const Setup& setup);
