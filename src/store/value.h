#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "store/value_types.h"
#include "store/velmora5.h"

struct VM5_Value {};

namespace Velmora5 {

class Item;

/// The part of another file that holds a value's bytes. The bytes are read whenever they are needed. One of
/// the two names is empty.
struct OutsideFile {
    std::string name;
    std::u16string utf16Name;
    uint64_t offset;
    uint64_t length;
};

/// A buffer that is filled with zeros at first. Up to 8 bytes lie in the object itself, as a large setup has
/// millions of short values.
class ValueBytes {
  public:
    ValueBytes() = default;
    explicit ValueBytes(uint64_t length);
    ValueBytes(ValueBytes&& other) noexcept { swap(other); }
    ValueBytes& operator=(ValueBytes&& other) noexcept;
    ~ValueBytes();

    uint64_t capacity() const { return heapLength ? heapLength : sizeof inside; }
    uint8_t* data() { return heapLength ? block : inside; }
    const uint8_t* data() const { return heapLength ? block : inside; }

  private:
    void swap(ValueBytes& other) noexcept;

    uint64_t heapLength = 0;
    union {
        uint8_t inside[8] = {};
        uint8_t* block;
    };
};

/// One of an item's values. In a text, a length field stands before the content. The stored bytes are in
/// memory, in the session's file, or in another file. ValueReader reads them from any of these places. Change
/// a value only within Item::changeValue, which keeps hashes and the index up to date.
class Value : public VM5_Value {
  public:
    Value(Item& item, uint16_t vid) : owner(item), number(vid) {}

    Item& item() const { return owner; }
    uint16_t vid() const { return number; }
    uint64_t storedLength() const { return length; }
    uint64_t contentLength() const { return length - contentOffset(); }
    size_t contentOffset() const { return length ? prefixLength(number) : 0; }

    /// The stored bytes; null unless they are in memory.
    const uint8_t* bytes() const { return place == Place::memory ? memory.data() : nullptr; }
    bool isInFile() const { return place == Place::file; }
    /// Where the stored bytes begin in the session's file.
    uint64_t fileOffset() const { return offset; }
    /// The other file that holds the bytes; null unless the value refers to one.
    const OutsideFile* outsideFile() const { return outside.get(); }
    /// Returns the content. Content that isn't in memory is read into the buffer. Throws FileError.
    std::string_view content(std::string& buffer) const;

    /// Sets the content. The given bytes may lie in the present content. A text's length must fit its length
    /// field.
    void store(const void* content, uint64_t contentLength);
    /// Changes the content's length: cuts its end, or appends zeros.
    void resize(uint64_t contentLength);
    void copy(const Value& other);
    void refer(OutsideFile file);
    void leaveInFile(uint64_t fileOffset, uint64_t storedLength);
    /// Overwrites a range within the stored bytes. A text keeps its length field.
    void overwrite(uint64_t at, const void* bytes, uint64_t count);
    /// Reads the bytes into memory if they are still in the session's file.
    void load();

    uint64_t hash = 0;       ///< 0 while it isn't known
    uint32_t shelfPlace = 0; ///< the value's place in a shelf of the index, from 1; 0 if it isn't indexed

  private:
    enum class Place : uint8_t { memory, file, outside };

    void adopt(ValueBytes bytes, uint64_t storedLength) noexcept;
    void becomeMemory(uint64_t storedLength) noexcept;
    void writePrefix() noexcept;

    Item& owner;
    uint16_t number;
    Place place = Place::memory;
    uint64_t length = 0;
    ValueBytes memory;
    uint64_t offset = 0;
    std::unique_ptr<OutsideFile> outside;
};

} // namespace Velmora5
