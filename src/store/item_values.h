#pragma once

#include <cstdint>

#include "store/outcome.h"
#include "store/velmora5.h"

namespace Velmora5 {

class Item;
class Value;

// What the interface does with an item's values, but for undo and for keeping the error code. All that read a
// value may throw FileError.

uint32_t setValue(Item& item, uint16_t vid, const void* bytes, uint32_t length);
/// VM5_ERROR_UNKNOWN_DATA_SIZE when the text was cut to fit.
uint32_t setUtf8(Item& item, uint16_t vid, const char* text);
uint32_t setUtf16(Item& item, uint16_t vid, const char16_t* text);
uint32_t insertData(Item& item, const VM5_FileParams& source, uint64_t offset);
uint32_t allocData(Item& item, uint32_t size);
uint32_t copyValue(uint16_t vid, const Item& source, Item& destination);
uint32_t copyValues(const Item& source, Item& destination);
/// Puts bytes over some of a value's stored ones; VM5_ERROR_INSUFFICIENT_BUFFER when they reach past its end.
uint32_t writeRange(Value& value, uint64_t offset, const void* bytes, uint64_t length);

/// The length of a value's content; for VID_DATA what VID_DATA_SIZE tells, as far as there is so much.
Outcome<uint32_t> valueSize(const Item& item, uint16_t vid);
Outcome<uint32_t> getValue(const Item& item, uint16_t vid, void* buffer, uint32_t length);
/// Lengths are in characters of the buffer and count the NUL.
Outcome<uint32_t> getUtf8(const Item& item, uint16_t vid, char* buffer, uint32_t length);
Outcome<uint32_t> getUtf16(const Item& item, uint16_t vid, char16_t* buffer, uint32_t length);
Outcome<VM5_TextView> viewUtf8(Item& item, uint16_t vid);

/// Whether two values of one VID have the same stored bytes.
bool areEqual(const Value& value, const Value& other);
/// The same, but one of two texts may lack the UTF-8 mark.
bool areEquivalent(const Value& value, const Value& other);

using Comparison = bool (*)(const Value&, const Value&);
bool compareValue(uint16_t vid, const Item& item, const Item& other, Comparison areSame);
/// Whether both items have the same values, in whatever order.
bool compareValues(const Item& item, const Item& other, Comparison areSame);

} // namespace Velmora5
