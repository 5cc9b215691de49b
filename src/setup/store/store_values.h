#pragma once

#include <bit>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <type_traits>

#include <boost/container/small_vector.hpp>

#include "framework/base/string.h"
#include "store/velmora5.h"

// Functions for the values of a bare store's item. Their changes can't be undone: use ValueInterface for an
// item of an open setup. A null item has no values, and writing to it fails.

namespace Velmora5 {

/// The bytes of a value.
using StoredBytes = boost::container::small_vector<char, 8>;

/// The types that a value of fixed size can be read as.
template <typename T>
concept StoredNumber = std::is_arithmetic_v<T> || std::is_enum_v<T>;
static_assert(std::endian::native == std::endian::little);

/// The kinds of values. Values of an unknown kind are always empty.
enum class ValueKind : uint8_t { Unknown, Flag, Integer, Real, Text, Version, Data };
ValueKind valueKind(uint16_t vid);

/// Returns the bytes of a value, or nothing if the item lacks it.
std::optional<StoredBytes> findBytes(ItemHandle item, uint16_t vid);
/// Copies a value to `number`. False if the value doesn't have exactly this length.
bool readNumber(ItemHandle item, uint16_t vid, void* number, uint32_t length);
/// Writes the bytes of a value. Missing bytes become 0.
bool writeBytes(ItemHandle item, uint16_t vid, const void* bytes, uint32_t length);

/// Returns the number, or nothing if the item lacks it or its size differs.
template <StoredNumber T>
std::optional<T> findValue(ItemHandle item, uint16_t vid) {
    std::conditional_t<std::is_same_v<T, bool>, uint8_t, T> number{};
    if (!readNumber(item, vid, &number, sizeof number)) return std::nullopt;
    return static_cast<T>(number); // any byte but 0 is true
}

template <StoredNumber T>
T getValueOr(ItemHandle item, uint16_t vid, std::type_identity_t<T> fallback) {
    return findValue<T>(item, vid).value_or(fallback);
}

/// The functions that write return true if the value was written.
template <StoredNumber T>
bool setValueT(ItemHandle item, uint16_t vid, std::type_identity_t<T> value) {
    return writeBytes(item, vid, &value, sizeof value);
}
/// Writes the value if it differs from the item's.
template <StoredNumber T>
bool changeValue(ItemHandle item, uint16_t vid, std::type_identity_t<T> value) {
    return findValue<T>(item, vid) != value && setValueT<T>(item, vid, value);
}

/// Returns a text, or nothing if the item lacks it. Throws std::domain_error for VID_VERSION.
std::optional<std::string> findUtf8String(ItemHandle item, uint16_t vid);
std::optional<quor::String> findString(ItemHandle item, uint16_t vid);
/// Return an empty text if the item lacks the value.
std::string getUtf8String(ItemHandle item, uint16_t vid);
quor::String getString(ItemHandle item, uint16_t vid);
/// Returns the bytes of a text up to the first NUL, in any encoding.
std::optional<std::string> findRawString(ItemHandle item, uint16_t vid);

/// The functions that write return true if the text was written, even if it had to be cut.
bool setUtf8(ItemHandle item, uint16_t vid, const std::string& text);
bool setString(ItemHandle item, uint16_t vid, const quor::String& text); ///< an empty text deletes the value
/// Writes a text without a mark for its encoding. Readers take it as Windows-1252.
bool setRawString(ItemHandle item, uint16_t vid, const std::string& text);

/// Writes the bytes to VID_DATA, and their number to VID_DATA_SIZE.
bool insertData(ItemHandle item, std::span<const char> bytes);
/// Uses a file as the item's data, and reads it each time the data are needed.
bool insertFile(ItemHandle item, const quor::String& name);

/// Moves a value to an earlier position among the item's values.
void moveValueForward(ItemHandle item, uint16_t vid, size_t place);

} // namespace Velmora5
