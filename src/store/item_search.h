#pragma once

#include <cstdint>

#include "store/outcome.h"

namespace Velmora5 {

class Item;
class TreeSession;

/// Describes the item to look for: its TID and one of its values. With VID 0, the first item of the TID fits.
struct SearchKey {
    uint16_t tid;
    uint16_t vid;
    const void* content; ///< a text that ends with a NUL, or as many bytes as the VID's type has
    bool isUtf8;         ///< true if stored texts are converted to UTF-8 before they are compared
};

// `findChild` and `findBelow` return null when no item fits. Both functions may throw FileError.

/// Looks through an item's own children.
Outcome<Item*> findChild(const Item& item, const SearchKey& key);
/// Looks through an item's own children, then below each child in turn.
Outcome<Item*> findBelow(const Item& item, const SearchKey& key);

/// True if an item of the TID has this text. TID 0 stands for any TID. Throws FileError.
bool containsText(TreeSession& session, uint16_t tid, uint16_t vid, const char* utf8);

/// True for the types of items that other programs look up by their names.
bool isQuickFind(uint16_t tid);

} // namespace Velmora5
