#pragma once

#include <cstdint>

#include "setup/model/setup_item.h"

/// Returns the name of the channel that an input reads, even if the channel is missing. The owner is a gauge
/// or one of its entries.
quor::String inputDisplayName(const quor::RCPtr<SetupItem>& owner, uint16_t reference);
