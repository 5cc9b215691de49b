#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "setup/store/setup_item_adaptor.h"

class Setup;

/// Returns the serial numbers of the displays that accept the setup. Empty if all displays of its type accept
/// it.
std::vector<uint32_t> serialNumbers(const Setup& setup);
/// Returns the serial numbers from the item that holds a setup's contents.
std::vector<uint32_t> serialNumbers(const SetupItemAdaptor& infoItem);
/// Stores the serial numbers in the item that holds a setup's contents.
void storeSerialRestriction(SetupItemAdaptor infoItem, std::span<const uint32_t> serials);
