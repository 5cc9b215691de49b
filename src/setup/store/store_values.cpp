/*
 * Reads and writes single values of store items as bytes, numbers or texts, and reports a missing
 * value apart from an empty one where the result is optional. The text getters share one UTF-8
 * reader, and those that return a plain text replace a missing value by an empty one. Writers turn
 * the store's error codes into a bool. A null item is checked before the store is called with it.
 */
#include "setup/store/store_values.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>
#include <system_error>

#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/store_items.h"

namespace Velmora5 {

namespace {

// Most texts fit into this length, and can be read with a single call.
constexpr uint32_t usualLength = 256;

std::optional<std::string> readUtf8(ItemHandle item, uint16_t vid) {
    if (!item) return std::nullopt;
    char usual[usualLength];
    const uint32_t needed = VM5_getUtf8(item, vid, usual, sizeof usual);
    // The store returns 0 for a missing value as well as for one without text, so the handle
    // decides between nothing and an empty text.
    if (needed == 0) return VM5_valueHandle(item, vid) ? std::optional<std::string>("") : std::nullopt;
    // `needed` includes the final NUL. A text of 255 bytes needs 256 and fits, while one of 256
    // bytes needs 257 and is read again into a buffer of that size.
    if (needed <= sizeof usual) return std::string(usual, needed - 1);
    std::string text(needed, '\0');
    VM5_getUtf8(item, vid, text.data(), needed);
    text.pop_back();
    return text;
}

bool isWritten(uint32_t error) {
    // The second code comes with a text that was cut but stored, so it counts as written.
    return error == VM5_ERROR_NONE || error == VM5_ERROR_UNKNOWN_DATA_SIZE;
}

} // namespace

ValueKind valueKind(uint16_t vid) {
    // The order of the entries matters: result 1 gives Flag, 9 gives Data and 11 gives Version.
    constexpr ValueKind kinds[] = {
        // indexed by the results of VM5_vidType
        ValueKind::Unknown, ValueKind::Flag,    ValueKind::Integer, ValueKind::Integer, ValueKind::Integer,
        ValueKind::Real,    ValueKind::Real,    ValueKind::Text,    ValueKind::Text,    ValueKind::Data,
        ValueKind::Integer, ValueKind::Version, ValueKind::Integer};
    // VM5_vidType returns an integer type for some VIDs that hold texts.
    if (VM5_isVariableSize(vid) || VM5_isLongVariableSize(vid)) return ValueKind::Text;
    return kinds[VM5_vidType(vid)];
}

std::optional<StoredBytes> findBytes(ItemHandle item, uint16_t vid) {
    if (!item || !VM5_valueHandle(item, vid)) return std::nullopt;
    // The buffer gets its full size before the store fills it. A value of size 0 gives an empty
    // buffer, not `nullopt`.
    std::optional<StoredBytes> bytes(std::in_place, VM5_getValueSize(item, vid));
    if (!bytes->empty()) VM5_getValue(item, vid, bytes->data(), static_cast<uint32_t>(bytes->size()));
    return bytes;
}

bool readNumber(ItemHandle item, uint16_t vid, void* number, uint32_t length) {
    // A value of 2 bytes read as a `uint32_t` fails here, so `findValue` returns nothing rather
    // than a half-filled number.
    return item && VM5_getValue(item, vid, number, length) == length;
}

bool writeBytes(ItemHandle item, uint16_t vid, const void* bytes, uint32_t length) {
    // The store may read more bytes than `length`, so missing bytes become zeros.
    char padded[8] = {};
    const bool isShort = length == 0 || length < VM5_vidSize(vid, 0);
    // For 2 bytes written to a VID of 4, the store finds two zeros behind them. With length 0
    // nothing is read from `bytes`, and the store gets the zeros instead.
    if (isShort) std::copy_n(static_cast<const char*>(bytes), length, padded);
    return item && VM5_setValue(item, vid, isShort ? padded : bytes, length) == VM5_ERROR_NONE;
}

std::optional<std::string> findUtf8String(ItemHandle item, uint16_t vid) {
    if (vid == VID_VERSION) throw std::domain_error("getUtf8(VID_VERSION) not allowed");
    return readUtf8(item, vid);
}

std::optional<quor::String> findString(ItemHandle item, uint16_t vid) {
    if (vid == VID_VERSION) throw std::domain_error("getUtf16(VID_VERSION) not allowed");
    const std::optional<std::string> text = readUtf8(item, vid);
    return text ? std::optional<quor::String>(*text) : std::nullopt;
}

std::string getUtf8String(ItemHandle item, uint16_t vid) {
    return findUtf8String(item, vid).value_or(std::string());
}

quor::String getString(ItemHandle item, uint16_t vid) {
    return findString(item, vid).value_or(quor::String());
}

std::optional<std::string> findRawString(ItemHandle item, uint16_t vid) {
    const std::optional<StoredBytes> bytes = findBytes(item, vid);
    if (!bytes) return std::nullopt;
    const std::string_view content(bytes->data(), bytes->size());
    // Without a NUL, `find` returns `npos` and the whole content is kept. The bytes "ab", NUL,
    // "cd" give "ab".
    return std::string(content.substr(0, content.find('\0')));
}

bool setUtf8(ItemHandle item, uint16_t vid, const std::string& text) {
    return item && isWritten(VM5_setUtf8(item, vid, text.c_str()));
}

bool setString(ItemHandle item, uint16_t vid, const quor::String& text) {
    // Differs from `setUtf8`, which passes an empty text on to the store.
    if (text.empty()) return item && VM5_deleteValue(item, vid) == VM5_ERROR_NONE;
    return setUtf8(item, vid, text.toUtf8());
}

bool setRawString(ItemHandle item, uint16_t vid, const std::string& text) {
    // Length 0 leaves it to the store to find the end of the text by its NUL.
    return item && VM5_setValue(item, vid, text.c_str(), 0) == VM5_ERROR_NONE;
}

void moveValueForward(ItemHandle item, uint16_t vid, size_t place) {
    std::vector<uint16_t> vids = getValueList(item);
    const auto moved = std::ranges::find(vids, vid);
    if (moved == vids.end() || size_t(moved - vids.begin()) <= place) return;
    vids.erase(moved);
    // The store can only append values. So all later values are removed and appended again.
    const Session scratch;
    // With values A, B, C, D, moving D to place 1 leaves A, B, C in `vids`. B and C are then
    // appended again in turn, which gives A, D, B, C. The scratch item holds a value while it is
    // missing from the item.
    for (const uint16_t later : std::span(vids).subspan(place)) {
        VM5_copyValue(later, item, scratch.root());
        VM5_deleteValue(item, later);
        VM5_copyValue(later, scratch.root(), item);
    }
}

bool insertData(ItemHandle item, std::span<const char> bytes) {
    VM5_FileParams memory{};
    memory.flags = VM5_FILE_MEMORY;
    memory.size = bytes.size();
    memory.source = bytes.data();
    return item && VM5_insertData(item, &memory, 0) == VM5_ERROR_NONE;
}

bool insertFile(ItemHandle item, const quor::String& name) {
    const std::string utf8 = name.toUtf8();
    std::error_code failed;
    VM5_FileParams file{};
    file.flags = VM5_FILE_NAME;
    // The error code keeps a missing file from throwing; the function returns false instead.
    // `utf8` must live until the insertion is done, as `source` points into it.
    file.size = std::filesystem::file_size(utf8, failed);
    file.source = utf8.c_str();
    return item && !failed && VM5_insertData(item, &file, 0) == VM5_ERROR_NONE;
}

} // namespace Velmora5
