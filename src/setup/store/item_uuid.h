#pragma once

#include <map>
#include <optional>
#include <string>

#include "framework/base/uuid.h"
#include "store/velmora5.h"

// An item's identifier, VID_UUID_STR, is a text of 32 lower-case digits in the order of memory. References
// find items by this text.

namespace Velmora5 {

/// The identifier of an item, also one with dashes as other programs write it; nothing when there is none.
std::optional<quor::Uuid> readUuid(ItemHandle item);

} // namespace Velmora5

std::string uuidText(const quor::Uuid& uuid);
/// The text of an identifier that nobody else has.
std::string newUuidText();

/// New identifiers by the old ones.
using UuidRemap = std::map<std::string, std::string>;

/// Gives an item a new identifier, the same one for every item that shared the old one.
void updateItemUuid(Velmora5::ItemHandle item, UuidRemap& remap);
/// Gives an item and all below it new identifiers. References to items among them follow, others stay.
void refreshUuids(Velmora5::ItemHandle item, UuidRemap& remap);
