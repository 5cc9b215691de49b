#pragma once

#include <cstdint>

#include "setup/model/setup_item.h"

/// The name of the channel that an input reads through its filters, be it missing. Empty when there is none.
/// The owner is a gauge or one of its entries.
quor::String inputDisplayName(const quor::RCPtr<SetupItem>& owner, uint16_t reference);
