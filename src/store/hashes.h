#pragma once

#include <cstdint>
#include <string_view>

namespace Velmora5 {

class Group;
class Item;
class Value;

// 64-bit hashes (XXH64) of what the tree holds, whether it is in memory or still in the file. Whatever a hash
// was made of keeps it until it changes. No hash is ever 0. All may throw FileError.

/// Leaves out the UTF-8 mark of a text, so that equivalent values have the same hash.
uint64_t valueHash(Value& value);
/// Of all values of an item with their VIDs, in their order.
uint64_t valuesHash(Item& item);
/// Of an item with all that is attached below it.
uint64_t treeHash(Item& item);
uint64_t groupHash(Group& group);

uint64_t hashOf(std::string_view bytes);
/// What the value would have that setUtf8 makes of the text; 0 for a VID that holds no texts.
uint64_t textHash(uint16_t vid, std::string_view utf8);

} // namespace Velmora5
