/*
 * Computes XXH64 hashes from the bottom up: values feed an item's `valuesHash`, which feeds its
 * `treeHash` together with the hashes of its groups, and a group mixes its TID with the tree
 * hashes of its items. Results are cached in the objects, with 0 for unknown, so a later call
 * computes only what was cleared since. Detached groups and items don't count. Long values in a
 * file are hashed piece by piece.
 */
#include "store/hashes.h"

#include <xxhash.h>

#include <algorithm>
#include <boost/endian/conversion.hpp>
#include <memory>
#include <new>
#include <string>

#include "store/group.h"
#include "store/item.h"
#include "store/text_encoding.h"
#include "store/value.h"
#include "store/value_stream.h"

namespace Velmora5 {

namespace {

/// Values up to this length are kept in memory once they have been read for their hash.
constexpr uint64_t longestLoaded = 63;

// Replaces the hash 0, which stands for an unknown hash.
uint64_t neverZero(uint64_t hash) {
    return hash ? hash : 1;
}

/// Computes a hash of bytes and numbers that are added one after another.
class Digest {
  public:
    Digest() : state(XXH64_createState()) {
        if (!state) throw std::bad_alloc();
        // The seed is 0 as in `hashOf`, so bytes added in pieces give the same hash as the same
        // bytes in one block.
        XXH64_reset(state.get(), 0);
    }

    void add(const void* bytes, size_t length) { XXH64_update(state.get(), bytes, length); }

    template <typename Number>
    void add(Number number) {
        boost::endian::native_to_little_inplace(number);
        add(&number, sizeof number);
    }

    uint64_t result() const { return neverZero(XXH64_digest(state.get())); }

  private:
    struct Free {
        void operator()(XXH64_state_t* state) const { XXH64_freeState(state); }
    };
    std::unique_ptr<XXH64_state_t, Free> state;
};

// Leaves out the mark at the end of a text, so that a text has the same hash with and without it.
// `areEquivalent` makes the same exception.
uint64_t contentHash(uint16_t vid, std::string_view content) {
    if (endsWithMark(vid, content)) content.remove_suffix(1);
    return hashOf(content);
}

// Covers the reference itself, not the bytes in the other file, which isn't opened.
uint64_t outsideFileHash(const OutsideFile& file) {
    Digest digest;
    digest.add(file.length);
    digest.add(file.offset);
    digest.add(file.name.data(), file.name.size());
    for (const char16_t unit : file.utf16Name) digest.add(static_cast<uint16_t>(unit));
    return digest.result();
}

// Needs a value longer than `longestLoaded`, as `makeHash` ensures; `end - 2` would wrap around
// for a value of 0 or 1 bytes. A content of 10000 bytes is read as 4096, 4096 and 1808.
uint64_t hashInFile(const Value& value) {
    const ValueReader reader(value);
    char piece[4096];
    uint64_t next = value.contentOffset();
    uint64_t end = value.storedLength();
    reader.read(end - 2, piece, 2);
    if (endsWithMark(value.vid(), {piece, 2})) --end;
    Digest digest;
    while (next < end) {
        const uint64_t length = std::min<uint64_t>(sizeof piece, end - next);
        reader.read(next, piece, length);
        digest.add(piece, length);
        next += length;
    }
    return digest.result();
}

uint64_t makeHash(Value& value) {
    if (const OutsideFile* file = value.outsideFile()) return outsideFileHash(*file);
    if (value.storedLength() <= longestLoaded) value.load();
    if (value.isInFile()) return hashInFile(value);
    std::string unused;
    return contentHash(value.vid(), value.content(unused));
}

} // namespace

uint64_t valueHash(Value& value) {
    if (!value.hash) value.hash = makeHash(value);
    return value.hash;
}

uint64_t valuesHash(Item& item) {
    if (item.valuesHash) return item.valuesHash;
    Digest digest;
    for (Value* value : item.values()) {
        digest.add(value->vid());
        digest.add(valueHash(*value));
    }
    return item.valuesHash = digest.result();
}

uint64_t treeHash(Item& item) {
    if (item.treeHash) return item.treeHash;
    Digest digest;
    digest.add(valuesHash(item));
    for (Group* group : item.groups()) digest.add(groupHash(*group));
    return item.treeHash = digest.result();
}

uint64_t groupHash(Group& group) {
    if (group.hash) return group.hash;
    Digest digest;
    // The TID makes groups with equal items but different types differ.
    digest.add(group.tid());
    for (Item* item : group.items()) digest.add(treeHash(*item));
    return group.hash = digest.result();
}

uint64_t hashOf(std::string_view bytes) {
    return neverZero(XXH64(bytes.data(), bytes.size(), 0));
}

uint64_t textHash(uint16_t vid, std::string_view utf8) {
    if (!isText(vid)) return 0;
    std::string content(fittingText(vid, utf8));
    // Builds the same bytes as `setText` in item_values.cpp. If one of them changes, the other
    // must follow, or a text is no longer found by its hash.
    content.append({'\0', utf8Mark});
    return contentHash(vid, content);
}

} // namespace Velmora5
