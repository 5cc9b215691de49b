/*
 * Reads, writes and compares the values of items in the forms that callers use: raw bytes, UTF-8,
 * UTF-16 and data in outside files. Writing goes through `Item::changeValue`, which keeps hashes,
 * lengths and the index right. Reading begins with `valueSize`, which settles how many bytes
 * count, and then uses memory or a `ValueReader`. VID_DATA is special throughout: its size is a
 * value of its own, VID_DATA_SIZE, and without it the data can't be read through these functions.
 */
#include "store/item_values.h"

#include <algorithm>
#include <boost/endian/conversion.hpp>
#include <cstring>
#include <limits>
#include <string>
#include <string_view>

#include "store/text_encoding.h"
#include "store/tree_session.h"
#include "store/value_stream.h"

namespace Velmora5 {

namespace {

constexpr size_t pieceLength = 4096;

// Stores the size as 4 little-endian bytes on every platform, as `valueSize` reads it.
uint32_t setSize(Item& item, uint32_t size) {
    uint8_t bytes[4];
    boost::endian::store_little_u32(bytes, size);
    return setValue(item, VID_DATA_SIZE, bytes, sizeof bytes);
}

// True for values that hold a short text in a fixed size, filled up with zeros.
bool isPaddedText(uint16_t vid) {
    return vid == VID_VERSION || vid == VID_RECADDR;
}

// Stores a text that is too long in its cut form and then returns VM5_ERROR_UNKNOWN_DATA_SIZE.
// This code thus tells of a shortened text, not of an unchanged item.
uint32_t setText(Item& item, uint16_t vid, std::string_view utf8) {
    if (!isText(vid) && !isPaddedText(vid)) return VM5_ERROR_INVALID_PARAMETER;
    const std::string_view fitting =
        isText(vid) ? fittingText(vid, utf8) : cutUtf8(utf8, valueType(vid).size);
    std::string content(fitting);
    if (isText(vid))
        content.append({'\0', utf8Mark});
    else
        content.resize(valueType(vid).size);
    item.changeValue(vid, [&](Value& value) { value.store(content.data(), content.size()); });
    return fitting.size() == utf8.size() ? VM5_ERROR_NONE : VM5_ERROR_UNKNOWN_DATA_SIZE;
}

// Returns a value's content, cut to its valueSize. Content that isn't in memory is read into the buffer.
Outcome<std::string_view> readContent(const Item& item, uint16_t vid, std::string& buffer) {
    const Outcome<uint32_t> size = valueSize(item, vid);
    if (size.error || size.answer == 0) return {size.error};
    return {VM5_ERROR_NONE, item.findValue(vid)->content(buffer).substr(0, size.answer)};
}

// Lengths count characters with the final NUL, so "abc" needs 4. If the buffer is too small,
// nothing is written and the needed length is returned.
template <typename Text, typename Character>
Outcome<uint32_t> copyText(const Text& text, Character* buffer, uint32_t length) {
    const auto needed = static_cast<uint32_t>(text.size() + 1);
    if (length < needed) return {VM5_ERROR_INSUFFICIENT_BUFFER, needed};
    std::copy(text.begin(), text.end(), buffer);
    buffer[text.size()] = 0;
    return {VM5_ERROR_NONE, needed};
}

} // namespace

uint32_t setValue(Item& item, uint16_t vid, const void* bytes, uint32_t length) {
    if (!isVid(vid)) return VM5_ERROR_INVALID_PARAMETER;
    const ValueType type = valueType(vid);
    if (isText(vid)) {
        // A null pointer can't create a text. If the text exists, it stays unchanged and the call
        // succeeds.
        if (!bytes && !item.findValue(vid)) return VM5_ERROR_INVALID_PARAMETER;
        if (!bytes) return VM5_ERROR_NONE;
        // Length 0 means that the text ends with a NUL, which is stored too: "abc" gives 4 bytes.
        const size_t content = length ? length : std::strlen(static_cast<const char*>(bytes)) + 1;
        item.changeValue(vid,
                         [&](Value& value) { value.store(bytes, std::min(content, longestContent(vid))); });
        return VM5_ERROR_NONE;
    }
    // For a fixed type the caller's length is ignored, so `bytes` must hold as many bytes as the
    // type has.
    const uint32_t size = type.storage == Storage::fixed ? type.size : length;
    item.changeValue(vid, [&](Value& value) {
        if (bytes)
            value.store(bytes, size);
        else
            value.resize(size);
    });
    return VM5_ERROR_NONE;
}

uint32_t setUtf8(Item& item, uint16_t vid, const char* text) {
    return setText(item, vid, text);
}

uint32_t setUtf16(Item& item, uint16_t vid, const char16_t* text) {
    const uint32_t result = setText(item, vid, utf8FromUtf16(text));
    // A cut text counts as success here, while `setUtf8` reports it.
    if (result == VM5_ERROR_UNKNOWN_DATA_SIZE) return VM5_ERROR_NONE;
    return result;
}

// Data from memory is copied into the item, while a named file is only noted with its offset and
// size and not read. If both kinds of flags are set, memory wins.
uint32_t insertData(Item& item, const VM5_FileParams& source, uint64_t offset) {
    constexpr uint32_t known = VM5_FILE_MEMORY | VM5_FILE_NAME | VM5_FILE_NAME_UTF16;
    if (!(source.flags & known)) return VM5_ERROR_REFERENCE_NOT_FOUND;
    // The size has to fit into the 4 bytes of VID_DATA_SIZE.
    if (source.size > std::numeric_limits<uint32_t>::max()) return VM5_ERROR_INVALID_COUNT;
    const auto size = static_cast<uint32_t>(source.size);
    if (source.flags & VM5_FILE_MEMORY) {
        setSize(item, size);
        return setValue(item, VID_DATA, source.source, size);
    }
    OutsideFile file{{}, {}, offset, size};
    if (source.flags & VM5_FILE_NAME)
        file.name = static_cast<const char*>(source.source);
    else
        file.utf16Name = static_cast<const char16_t*>(source.source);
    setSize(item, size);
    // Moving `file` is right because `changeValue` calls the function only once.
    item.changeValue(VID_DATA, [&](Value& value) { value.refer(std::move(file)); });
    return VM5_ERROR_NONE;
}

uint32_t allocData(Item& item, uint32_t size) {
    // Both values are removed and added again, so nothing of the old data remains, and the size
    // comes before the data at the end of the list. A missing value is no error here.
    item.removeValue(VID_DATA);
    item.removeValue(VID_DATA_SIZE);
    setSize(item, size);
    return setValue(item, VID_DATA, nullptr, size);
}

uint32_t copyValue(uint16_t vid, const Item& source, Item& destination) {
    const Value* value = source.findValue(vid);
    if (!value) return VM5_ERROR_VALUE_NOT_FOUND;
    destination.changeValue(vid, [&](Value& own) { own.copy(*value); });
    return VM5_ERROR_NONE;
}

// Replaces values with the same VID and keeps those that only the destination has.
uint32_t copyValues(const Item& source, Item& destination) {
    for (const Value* value : source.values()) copyValue(value->vid(), source, destination);
    return VM5_ERROR_NONE;
}

// Overwrites in place and can't make the value longer: offset 10 with length 5 needs at least 15
// stored bytes. It goes through `changeValue` although the length stays, as the hashes and the
// index depend on the content.
uint32_t writeRange(Value& value, uint64_t offset, const void* bytes, uint64_t length) {
    if (offset + length > value.storedLength()) return VM5_ERROR_INSUFFICIENT_BUFFER;
    value.item().changeValue(value.vid(), [&](Value& own) { own.overwrite(offset, bytes, length); });
    return VM5_ERROR_NONE;
}

Outcome<uint32_t> valueSize(const Item& item, uint16_t vid) {
    const Value* value = item.findValue(vid);
    if (!value) return {VM5_ERROR_VALUE_NOT_FOUND};
    if (vid != VID_DATA) return {VM5_ERROR_NONE, static_cast<uint32_t>(value->contentLength())};
    const Value* announced = item.findValue(VID_DATA_SIZE);
    if (!announced) return {VM5_ERROR_UNKNOWN_DATA_SIZE};
    uint8_t bytes[4];
    ValueReader(*announced).read(0, bytes, sizeof bytes);
    // In a damaged file, VID_DATA_SIZE may be far too large.
    const uint64_t size = std::min<uint64_t>(boost::endian::load_little_u32(bytes), value->contentLength());
    return {VM5_ERROR_NONE, static_cast<uint32_t>(size)};
}

Outcome<uint32_t> getValue(const Item& item, uint16_t vid, void* buffer, uint32_t length) {
    const Outcome<uint32_t> size = valueSize(item, vid);
    if (size.error) return size;
    // Returns the needed size with the error and copies nothing, so a caller can ask with length 0
    // first.
    if (length < size.answer) return {VM5_ERROR_INSUFFICIENT_BUFFER, size.answer};
    // The buffer isn't touched for an empty value, so it may be null then.
    if (size.answer == 0) return size;
    const Value& value = *item.findValue(vid);
    ValueReader(value).read(value.contentOffset(), buffer, size.answer);
    return size;
}

Outcome<uint32_t> getUtf8(const Item& item, uint16_t vid, char* buffer, uint32_t length) {
    std::string read;
    const Outcome<std::string_view> content = readContent(item, vid, read);
    // Leaves the buffer as it is, without even a NUL. For an empty value, the result is length 0
    // without an error.
    if (content.answer.empty()) return {content.error};
    const StoredText text = readStoredText(content.answer);
    if (text.isUtf8) return copyText(text.characters, buffer, length);
    return copyText(utf8FromWindows1252(text.characters), buffer, length);
}

// Here `length` counts UTF-16 units, not bytes.
Outcome<uint32_t> getUtf16(const Item& item, uint16_t vid, char16_t* buffer, uint32_t length) {
    std::string read;
    const Outcome<std::string_view> content = readContent(item, vid, read);
    if (content.answer.empty()) return {content.error};
    const StoredText text = readStoredText(content.answer);
    return copyText(text.isUtf8 ? utf16FromUtf8(text.characters) : utf16FromWindows1252(text.characters),
                    buffer, length);
}

// Gives pointers into the value's own memory instead of a copy, so the value is loaded first, and
// the view holds only until the value changes or goes away.
Outcome<VM5_TextView> viewUtf8(Item& item, uint16_t vid) {
    Value* value = item.findValue(vid);
    if (!value) return {VM5_ERROR_VALUE_NOT_FOUND};
    value->load();
    if (!value->bytes() || value->storedLength() == 0) return {VM5_ERROR_INSUFFICIENT_BUFFER};
    if (!isText(vid)) return {VM5_ERROR_INVALID_COUNT};
    std::string unused;
    const std::string_view content = value->content(unused);
    const StoredText text = readStoredText(content);
    // A text in Windows-1252 would need a converted copy, so the view is empty and the error tells
    // the caller to get the text in another way, such as `getUtf8`.
    if (!text.isUtf8) return {VM5_ERROR_WRONG_EXPORT_TYPE, {content.data(), content.data()}};
    return {VM5_ERROR_NONE, {text.characters.data(), text.characters.data() + text.characters.size()}};
}

// Compares in memory if both values are there, otherwise in pieces, which keeps large values out
// of memory: 5000 bytes take a piece of 4096 and one of 904.
bool areEqual(const Value& value, const Value& other) {
    const uint64_t length = value.storedLength();
    if (length != other.storedLength()) return false;
    if (value.bytes() && other.bytes()) return std::memcmp(value.bytes(), other.bytes(), length) == 0;
    const ValueReader reader(value), otherReader(other);
    uint8_t piece[pieceLength], otherPiece[pieceLength];
    for (uint64_t at = 0; at < length; at += pieceLength) {
        const uint64_t count = std::min<uint64_t>(pieceLength, length - at);
        reader.read(at, piece, count);
        otherReader.read(at, otherPiece, count);
        if (std::memcmp(piece, otherPiece, count) != 0) return false;
    }
    return true;
}

bool areEquivalent(const Value& value, const Value& other) {
    // Swaps the two at most once, so that below `value` is never the shorter one.
    if (value.storedLength() < other.storedLength()) return areEquivalent(other, value);
    if (value.storedLength() != other.storedLength() + 1 || !isText(value.vid()))
        return areEqual(value, other);
    std::string buffer, otherBuffer;
    const std::string_view longer = value.content(buffer);
    // The lengths differ by one, so if the longer text starts with the other, the mark is the only
    // difference.
    return endsWithMark(value.vid(), longer) && longer.starts_with(other.content(otherBuffer));
}

// A value that is missing on either side makes the result false, even if both items lack it.
bool compareValue(uint16_t vid, const Item& item, const Item& other, Comparison areSame) {
    const Value* value = item.findValue(vid);
    const Value* otherValue = other.findValue(vid);
    return value && otherValue && areSame(*value, *otherValue);
}

// An item has each VID only once, so equal counts and a partner for each value are enough. The
// order doesn't matter, unlike in `valuesHash`.
bool compareValues(const Item& item, const Item& other, Comparison areSame) {
    return item.values().size() == other.values().size() &&
           std::all_of(item.values().begin(), item.values().end(),
                       [&](const Value* value) { return compareValue(value->vid(), item, other, areSame); });
}

} // namespace Velmora5
