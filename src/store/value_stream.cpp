/*
 * Finds where a value's bytes lie once, when the reader is made, so that several reads can share
 * one opened file.
 */
#include "store/value_stream.h"

#include <cstring>

#include "store/text_encoding.h"
#include "store/tree_session.h"

namespace Velmora5 {

ValueReader::ValueReader(const Value& value) : memory(value.bytes()) {
    if (memory) return;
    if (const OutsideFile* file = value.outsideFile()) {
        outside = FileLink::open(file->utf16Name.empty() ? file->name : utf8FromUtf16(file->utf16Name));
        // The reader owns this link, unlike the session's file below.
        link = outside.get();
        start = file->offset;
        return;
    }
    link = value.item().session().file.get();
    start = value.fileOffset();
}

void ValueReader::read(uint64_t offset, void* destination, uint64_t length) const {
    // An empty read succeeds even without a file.
    if (length == 0) return;
    if (memory) {
        std::memcpy(destination, memory + offset, length);
        return;
    }
    // The session has no file to read from.
    if (!link) throw FileError();
    link->read(start + offset, destination, length);
}

uint32_t readRange(const Value& value, uint64_t offset, void* destination, uint64_t length) {
    if (offset + length > value.storedLength()) return VM5_ERROR_INVALID_COUNT;
    // With a length of 0 no reader is made, so another file isn't opened.
    if (length) ValueReader(value).read(offset, destination, length);
    return VM5_ERROR_NONE;
}

} // namespace Velmora5
