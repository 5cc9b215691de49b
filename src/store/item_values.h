#pragma once

#include <cstdint>

#include "store/outcome.h"
#include "store/velmora5.h"

namespace Velmora5 {

class Item;
class Value;

// The C interface's functions for an item's values, without undo and without recording the error code. Those
// that read a value may throw FileError.

uint32_t setValue(Item& item, uint16_t vid, const void* bytes, uint32_t length);
/// Returns VM5_ERROR_UNKNOWN_DATA_SIZE when the text was cut to fit.
uint32_t setUtf8(Item& item, uint16_t vid, const char* text);
uint32_t setUtf16(Item& item, uint16_t vid, const char16_t* text);
uint32_t insertData(Item& item, const VM5_FileParams& source, uint64_t offset);
uint32_t allocData(Item& item, uint32_t size);
uint32_t copyValue(uint16_t vid, const Item& source, Item& destination);
uint32_t copyValues(const Item& source, Item& destination);
/// Overwrites a range of a value's stored bytes. Returns VM5_ERROR_INSUFFICIENT_BUFFER when the range ends
/// past the value.
uint32_t writeRange(Value& value, uint64_t offset, const void* bytes, uint64_t length);

/// Returns the length of a value's content. For VID_DATA, this is the number in VID_DATA_SIZE, but never more
/// than the stored bytes.
Outcome<uint32_t> valueSize(const Item& item, uint16_t vid);
Outcome<uint32_t> getValue(const Item& item, uint16_t vid, void* buffer, uint32_t length);
/// Copies a text into the buffer. Lengths count units of the buffer's type, the NUL included.
Outcome<uint32_t> getUtf8(const Item& item, uint16_t vid, char* buffer, uint32_t length);
Outcome<uint32_t> getUtf16(const Item& item, uint16_t vid, char16_t* buffer, uint32_t length);
Outcome<VM5_TextView> viewUtf8(Item& item, uint16_t vid);

/// True if two values of one VID have the same stored bytes.
bool areEqual(const Value& value, const Value& other);
/// True if the values are equal, apart from the UTF-8 mark of a text.
bool areEquivalent(const Value& value, const Value& other);

using Comparison = bool (*)(const Value&, const Value&);
bool compareValue(uint16_t vid, const Item& item, const Item& other, Comparison areSame);
/// True if both items have the same values, in any order.
bool compareValues(const Item& item, const Item& other, Comparison areSame);

} // namespace Velmora5
