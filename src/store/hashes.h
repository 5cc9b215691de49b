#pragma once

#include <cstdint>
#include <string_view>

namespace Velmora5 {

class Group;
class Item;
class Value;

// 64-bit hashes (XXH64) of values, items and groups. Each hash is kept until the value, item or group
// changes. No hash is ever 0. The functions for values, items and groups may throw FileError.

/// Returns the hash of a value. Equivalent values have the same hash.
uint64_t valueHash(Value& value);
/// Returns the hash of an item's values, which depends on their order.
uint64_t valuesHash(Item& item);
/// Returns the hash of an item with all that is attached below it.
uint64_t treeHash(Item& item);
uint64_t groupHash(Group& group);

uint64_t hashOf(std::string_view bytes);
/// Returns the hash that a value would have after setUtf8 with this text; 0 for a VID that holds no texts.
uint64_t textHash(uint16_t vid, std::string_view utf8);

} // namespace Velmora5
