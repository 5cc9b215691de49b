/*
 * Keeps a value's stored bytes in one of three places and moves them between these. Changes of
 * content end in memory: new bytes are gathered in a ValueBytes, adopt takes them over, and
 * writePrefix brings a text's length field up to date. Bytes that lie elsewhere are fetched
 * through ValueReader, which may throw; this happens before adopt, so a failed read leaves the
 * value as it was.
 */
#include "store/value.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "store/value_stream.h"

namespace Velmora5 {

ValueBytes::ValueBytes(uint64_t length) {
    // A heapLength of 0 means that the bytes lie inside, so 8 bytes need no block and 9 do.
    if (length <= sizeof inside) return;
    block = new uint8_t[length]();
    heapLength = length;
}

ValueBytes& ValueBytes::operator=(ValueBytes&& other) noexcept {
    // The temporary takes the other's bytes, then frees this object's old block when it goes.
    ValueBytes(std::move(other)).swap(*this);
    return *this;
}

ValueBytes::~ValueBytes() {
    if (heapLength) delete[] block;
}

void ValueBytes::swap(ValueBytes& other) noexcept {
    std::swap(heapLength, other.heapLength);
    uint8_t kept[sizeof inside];
    // Copies the union as raw bytes, which moves a block's pointer and short content alike.
    std::memcpy(kept, inside, sizeof inside);
    std::memcpy(inside, other.inside, sizeof inside);
    std::memcpy(other.inside, kept, sizeof inside);
}

std::string_view Value::content(std::string& buffer) const {
    if (const uint8_t* stored = bytes())
        return {reinterpret_cast<const char*>(stored) + contentOffset(), contentLength()};
    buffer.resize(contentLength());
    ValueReader(*this).read(contentOffset(), buffer.data(), buffer.size());
    return buffer;
}

void Value::store(const void* content, uint64_t contentLength) {
    const size_t prefix = prefixLength(number);
    const uint64_t needed = prefix + contentLength;
    if (needed <= memory.capacity()) {
        // Content may overlap its new position, hence memmove.
        if (contentLength) std::memmove(memory.data() + prefix, content, contentLength);
        becomeMemory(needed);
    } else {
        // The old buffer must live until the copy is done, as the content may lie in it.
        ValueBytes bytes(needed);
        std::memcpy(bytes.data() + prefix, content, contentLength);
        adopt(std::move(bytes), needed);
    }
    writePrefix();
}

void Value::resize(uint64_t contentLength) {
    const uint64_t needed = prefixLength(number) + contentLength;
    if (place == Place::memory && needed == length) return;
    ValueBytes bytes(needed);
    // Bytes past the old length keep the zeros of the new buffer.
    ValueReader(*this).read(0, bytes.data(), std::min(needed, length));
    adopt(std::move(bytes), needed);
    writePrefix();
}

// Copies the stored bytes with their length field and doesn't rewrite it, so both VIDs need a
// length field of the same size. A value in another file is copied as a reference, without reading
// it.
void Value::copy(const Value& other) {
    if (this == &other) return;
    if (other.outside) {
        refer(*other.outside);
    } else if (other.bytes() && other.length <= memory.capacity()) {
        std::memcpy(memory.data(), other.bytes(), other.length);
        becomeMemory(other.length);
    } else {
        ValueBytes bytes(other.length);
        ValueReader(other).read(0, bytes.data(), other.length);
        adopt(std::move(bytes), other.length);
    }
}

void Value::refer(OutsideFile file) {
    outside = std::make_unique<OutsideFile>(std::move(file));
    place = Place::outside;
    length = outside->length;
    memory = {};
}

void Value::leaveInFile(uint64_t fileOffset, uint64_t storedLength) {
    // Must come before the place is set, because it sets the place to memory. It also drops a
    // reference to another file.
    becomeMemory(storedLength);
    memory = {};
    place = Place::file;
    offset = fileOffset;
}

void Value::overwrite(uint64_t at, const void* bytes, uint64_t count) {
    // Reads only what lies before and after the range, which must end within the value.
    if (place != Place::memory) {
        ValueBytes all(length);
        const ValueReader reader(*this);
        reader.read(0, all.data(), at);
        reader.read(at + count, all.data() + at + count, length - at - count);
        adopt(std::move(all), length);
    }
    if (count) std::memmove(memory.data() + at, bytes, count);
    // The range may have covered the length field.
    writePrefix();
}

void Value::load() {
    // A value in another file stays there.
    if (!isInFile()) return;
    ValueBytes bytes(length);
    ValueReader(*this).read(0, bytes.data(), length);
    adopt(std::move(bytes), length);
}

void Value::adopt(ValueBytes bytes, uint64_t storedLength) noexcept {
    memory = std::move(bytes);
    becomeMemory(storedLength);
}

void Value::becomeMemory(uint64_t storedLength) noexcept {
    place = Place::memory;
    length = storedLength;
    outside.reset();
}

void Value::writePrefix() noexcept {
    const uint64_t content = contentLength();
    // Lowest byte first: 300 in a two-byte field becomes 2C 01. An empty value has no field, so
    // nothing is written.
    for (size_t at = 0; at < contentOffset(); ++at)
        memory.data()[at] = static_cast<uint8_t>(content >> 8 * at);
}

} // namespace Velmora5
