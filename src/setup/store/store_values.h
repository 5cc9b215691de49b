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

// The values of a bare store item. Nothing here can be undone: for an item of an open setup, read and write
// through ValueInterface. An item that is null has no values and takes none.

namespace Velmora5 {

/// A value's content. All but texts and data fit into the object itself.
using StoredBytes = boost::container::small_vector<char, 8>;

/// What a value of fixed size can be read as. The store keeps numbers as they lie in memory here.
template <typename T>
concept StoredNumber = std::is_arithmetic_v<T> || std::is_enum_v<T>;
static_assert(std::endian::native == std::endian::little);

/// What a value holds. Unknown ones have no content.
enum class ValueKind : uint8_t { Unknown, Flag, Integer, Real, Text, Version, Data };
ValueKind valueKind(uint16_t vid);

/// The content of a value; nothing when the item lacks it.
std::optional<StoredBytes> findBytes(ItemHandle item, uint16_t vid);
/// Copies a value into as many bytes, and answers whether it has exactly that length.
bool readNumber(ItemHandle item, uint16_t vid, void* number, uint32_t length);
/// Writes a value's content. Where its VID has more bytes than these, the others are zeros.
bool writeBytes(ItemHandle item, uint16_t vid, const void* bytes, uint32_t length);

/// The number under a VID. Nothing when the item lacks it or holds another size.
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

/// These answer whether the value was written.
template <StoredNumber T>
bool setValueT(ItemHandle item, uint16_t vid, std::type_identity_t<T> value) {
    return writeBytes(item, vid, &value, sizeof value);
}
/// Writes only what the item doesn't hold yet. What is no number is always written.
template <StoredNumber T>
bool changeValue(ItemHandle item, uint16_t vid, std::type_identity_t<T> value) {
    return findValue<T>(item, vid) != value && setValueT<T>(item, vid, value);
}

/// A text; nothing when the item lacks it, which an empty text isn't. Throws std::domain_error for
/// VID_VERSION, which holds characters without an end.
std::optional<std::string> findUtf8String(ItemHandle item, uint16_t vid);
std::optional<quor::String> findString(ItemHandle item, uint16_t vid);
/// The same, with an empty text for a value that the item lacks.
std::string getUtf8String(ItemHandle item, uint16_t vid);
quor::String getString(ItemHandle item, uint16_t vid);
/// A text's bytes up to the first NUL, whatever their encoding.
std::optional<std::string> findRawString(ItemHandle item, uint16_t vid);

/// These answer whether the text was written. One that is too long is cut, which counts as written.
bool setUtf8(ItemHandle item, uint16_t vid, const std::string& text);
bool setString(ItemHandle item, uint16_t vid, const quor::String& text); ///< an empty one deletes the value
/// Writes a text without telling its encoding: Windows-1252.
bool setRawString(ItemHandle item, uint16_t vid, const std::string& text);

/// Makes the bytes the item's VID_DATA and their number its VID_DATA_SIZE.
bool insertData(ItemHandle item, std::span<const char> bytes);
/// The same with a file's bytes, which are read whenever the data are asked for.
bool insertFile(ItemHandle item, const quor::String& name);

/// Puts a value at an earlier place among the item's values.
void moveValueForward(ItemHandle item, uint16_t vid, size_t place);

} // namespace Velmora5
