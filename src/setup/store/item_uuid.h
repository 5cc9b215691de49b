#pragma once

#include <map>
#include <optional>
#include <string>

#include "framework/base/uuid.h"
#include "store/velmora5.h"

// An item's identifier is stored in VID_UUID_STR, as 32 lower-case hexadecimal digits. Some references find
// their items by this text.

namespace Velmora5 {

/// Returns an item's identifier, or nothing if it has none. Also reads identifiers with dashes, which other
/// programs write.
std::optional<quor::Uuid> readUuid(ItemHandle item);

} // namespace Velmora5

std::string uuidText(const quor::Uuid& uuid);
/// Returns the text of a new random identifier.
std::string newUuidText();

/// Maps old identifiers to new ones.
using UuidRemap = std::map<std::string, std::string>;

/// Replaces an item's identifier. Items with the same old identifier get the same new identifier.
void updateItemUuid(Velmora5::ItemHandle item, UuidRemap& remap);
/// Replaces the identifiers of an item and of all items below it, and updates the references among them.
void refreshUuids(Velmora5::ItemHandle item, UuidRemap& remap);
