#pragma once

#include <cstdint>

#include "store/outcome.h"

namespace Velmora5 {

class Item;
class TreeSession;

/// What an item is looked for by: its TID and one of its values. VID 0 takes the first item of the TID.
struct SearchKey {
    uint16_t tid;
    uint16_t vid;
    const void* content; ///< of a text up to its NUL, else as many bytes as the VID has
    bool isUtf8;         ///< a stored text is converted to UTF-8 before it is compared
};

// Both give null when no item fits. The error then tells what kept the last one from being compared. They
// throw FileError.

/// Looks through an item's own children.
Outcome<Item*> findChild(const Item& item, const SearchKey& key);
/// The same, then below each child in turn.
Outcome<Item*> findBelow(const Item& item, const SearchKey& key);

/// Whether an item of the TID, or any item if it is 0, has the text that setUtf8 makes of this one. Throws
/// FileError.
bool containsText(TreeSession& session, uint16_t tid, uint16_t vid, const char* utf8);

/// Types that other programs look up by their names.
bool isQuickFind(uint16_t tid);

} // namespace Velmora5
