#include "store/block_compression.h"

#include <algorithm>
#include <array>
#include <boost/endian/conversion.hpp>
#include <cstring>

namespace Velmora5 {

namespace {

constexpr uint8_t compressed = 0x40, verbatim = 0x80;
constexpr size_t groupSize = 16;
constexpr size_t shortestCopy = 3, longestCopy = 18, farthestCopy = 4095;
constexpr size_t shortestRun = 16, longestRun = 4095;

/// Writes a compressed block's items.
class ItemWriter {
  public:
    explicit ItemWriter(uint8_t* block) : block(block) { block[0] = compressed; }

    size_t length() const { return next; }

    void addByte(uint8_t byte) {
        beginItem(false);
        block[next++] = byte;
    }

    void addCopy(size_t distance, size_t length) {
        beginItem(true);
        addWord(distance << 4 | (length - shortestCopy));
    }

    void addRun(size_t length, uint8_t byte) {
        beginItem(true);
        block[next++] = 0;
        addWord(length - shortestRun);
        block[next++] = byte;
    }

    void finish() { writeKinds(); }

  private:
    void addWord(size_t word) {
        boost::endian::store_big_u16(block + next, static_cast<uint16_t>(word));
        next += 2;
    }

    void beginItem(bool isPacked) {
        if (items == groupSize) {
            writeKinds();
            kindsAt = next;
            next += 2;
            kinds = 0;
            items = 0;
        }
        kinds = static_cast<uint16_t>(kinds | isPacked << (groupSize - 1 - items++));
    }

    void writeKinds() { boost::endian::store_big_u16(block + kindsAt, kinds); }

    uint8_t* const block;
    size_t kindsAt = 1;
    size_t next = 3;
    size_t items = 0; ///< the number of items in the present group
    uint16_t kinds = 0;
};

/// Remembers where each sequence of three bytes was last seen.
class Matches {
  public:
    explicit Matches(std::span<const uint8_t> source) : source(source) { positions.fill(none); }

    struct Match {
        size_t distance;
        size_t length; ///< 0 for no match
    };

    /// Returns the distance and the length of an earlier copy of the bytes at a position.
    Match find(size_t at) {
        if (source.size() - at < shortestCopy) return {};
        int16_t& position = positions[slot(at)];
        const size_t distance = at - position;
        const bool isNear = position != none && distance <= farthestCopy;
        position = at <= farthestKept ? static_cast<int16_t>(at) : none;
        if (!isNear) return {};
        const auto here = source.subspan(at, std::min(longestCopy, source.size() - at));
        const auto difference = std::mismatch(here.begin(), here.end(), here.begin() - distance).first;
        const size_t length = difference - here.begin();
        return length < shortestCopy ? Match{} : Match{distance, length};
    }

  private:
    static constexpr int16_t none = -1;
    // Later positions aren't remembered, so that all writers of this format give equal blocks.
    static constexpr size_t farthestKept = 0x7FFF;

    size_t slot(size_t at) const {
        const uint32_t bytes = (source[at] << 4 ^ source[at + 1]) << 4 ^ source[at + 2];
        return bytes * 40543 >> 4 & 0xFFF;
    }

    std::span<const uint8_t> source;
    std::array<int16_t, 4096> positions;
};

size_t runLength(std::span<const uint8_t> source) {
    const auto run = source.first(std::min(longestRun, source.size()));
    return std::find_if(run.begin(), run.end(), [&](uint8_t byte) { return byte != run[0]; }) - run.begin();
}

uint64_t storeVerbatim(std::span<const uint8_t> source, uint8_t* destination) {
    destination[0] = verbatim;
    if (!source.empty()) std::memcpy(destination + 1, source.data(), source.size());
    return source.size() + 1;
}

/// Reads a compressed block, and throws before it would read past its end.
class ItemReader {
  public:
    explicit ItemReader(std::span<const uint8_t> items) : left(items) {}

    bool isAtEnd() const { return left.empty(); }

    /// True if the next item is a copy or a run, and not a plain byte.
    bool isPacked() {
        if (kindsLeft == 0) {
            kinds = readWord();
            kindsLeft = groupSize;
        }
        return kinds >> --kindsLeft & 1;
    }

    uint8_t readByte() {
        if (left.empty()) throw quor::LZRW1Exception();
        const uint8_t byte = left.front();
        left = left.subspan(1);
        return byte;
    }

    uint16_t readWord() {
        const uint8_t high = readByte();
        return static_cast<uint16_t>(high << 8 | readByte());
    }

  private:
    std::span<const uint8_t> left;
    uint16_t kinds = 0;
    size_t kindsLeft = 0;
};

/// Appends restored bytes to the destination, and throws when its capacity is exceeded.
class RestoredBytes {
  public:
    RestoredBytes(uint8_t* bytes, uint64_t capacity) : bytes(bytes), capacity(capacity) {}

    uint64_t length() const { return next; }

    void add(uint8_t byte) {
        if (next >= capacity) throw quor::LZRW1Exception();
        bytes[next++] = byte;
    }

    void addRun(size_t length, uint8_t byte) {
        while (length-- > 0) add(byte);
    }

    // Copies byte by byte, as the copied range may overlap the copy.
    void addCopy(size_t distance, size_t length) {
        if (distance > next) throw quor::LZRW1Exception();
        while (length-- > 0) add(bytes[next - distance]);
    }

  private:
    uint8_t* const bytes;
    const uint64_t capacity;
    uint64_t next = 0;
};

void restorePacked(ItemReader& reader, RestoredBytes& output) {
    const uint16_t item = reader.readWord();
    if (const size_t distance = item >> 4) return output.addCopy(distance, (item & 0xF) + shortestCopy);
    const size_t length = (item << 8 | reader.readByte()) + shortestRun;
    output.addRun(length, reader.readByte());
}

} // namespace

uint64_t compress(std::span<const uint8_t> source, uint8_t* destination) {
    ItemWriter writer(destination);
    Matches matches(source);
    size_t at = 0;
    while (at < source.size() && writer.length() <= source.size()) {
        if (const size_t run = runLength(source.subspan(at)); run >= shortestRun) {
            writer.addRun(run, source[at]);
            at += run;
        } else if (const auto [distance, length] = matches.find(at); length) {
            writer.addCopy(distance, length);
            at += length;
        } else {
            writer.addByte(source[at++]);
        }
    }
    if (writer.length() > source.size()) return storeVerbatim(source, destination);
    writer.finish();
    return writer.length();
}

uint64_t decompress(std::span<const uint8_t> block, uint8_t* destination, uint64_t capacity) {
    RestoredBytes output(destination, capacity);
    if (block.empty()) return 0;
    if (block[0] == verbatim) {
        for (const uint8_t byte : block.subspan(1)) output.add(byte);
        return output.length();
    }
    if (block.size() <= 3) return 0;
    ItemReader reader(block.subspan(1));
    while (!reader.isAtEnd()) {
        if (reader.isPacked())
            restorePacked(reader, output);
        else
            output.add(reader.readByte());
    }
    return output.length();
}

} // namespace Velmora5
