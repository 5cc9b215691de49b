#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "setup/store/setup_item_adaptor.h"

class Setup;

/// The serial numbers of the only displays that take the setup; empty when all of its type do.
std::vector<uint32_t> serialNumbers(const Setup& setup);
/// Writes them to the item that holds a setup's contents.
void storeSerialRestriction(SetupItemAdaptor infoItem, std::span<const uint32_t> serials);
