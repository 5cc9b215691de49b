#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "setup/store/setup_item_adaptor.h"

class Setup;

/// The serial numbers of the only displays that take the setup; empty when all of its type do.
std::vector<uint32_t> serialNumbers(const Setup& setup);
/// The same of the item that holds a setup's contents.
std::vector<uint32_t> serialNumbers(const SetupItemAdaptor& infoItem);
/// Writes them to that item.
void storeSerialRestriction(SetupItemAdaptor infoItem, std::span<const uint32_t> serials);
