/*
 * Packs capture records into blocks of a fixed size, and finds them again in blocks that may be
 * damaged. BlockWriter fills one block in memory, hands it to the receiver when it is full and
 * starts the next. findRecords goes from record to record by their lengths, and where that fails,
 * searches for the next sound one.
 */
#include "can/ports/capture_blocks.h"

#include <algorithm>
#include <cstring>

#include <boost/endian/conversion.hpp>

namespace quor::qcap {

namespace {

constexpr std::array<uint8_t, 4> blockMagic = {'Q', 'C', 'P', '2'};
constexpr size_t firstOffsetAt = 4, firstIndexAt = 8;
constexpr size_t recordAlignment = 4;

/// Returns the offset of the first sound record that begins in the range, or `end`.
size_t findRecord(Bytes block, size_t begin, size_t end) {
    // The inner minimum keeps the subtraction from wrapping around in a block shorter than the
    // shortest record.
    const size_t last = std::min(end, block.size() - std::min(block.size(), shortestRecord));
    for (size_t offset = begin; offset < last; offset += recordAlignment)
        if (Record::lengthOf(block.subspan(offset))) return offset;
    return end;
}

} // namespace

std::optional<BlockHead> BlockHead::read(Bytes bytes) {
    if (bytes.size() < size || !std::ranges::equal(bytes.first(blockMagic.size()), blockMagic))
        return std::nullopt;
    const BlockHead head{boost::endian::load_little_u32(&bytes[firstOffsetAt]),
                         boost::endian::load_little_u64(&bytes[firstIndexAt])};
    if (head.firstOffset < size || head.firstOffset % recordAlignment != 0) return std::nullopt;
    // No capture has so many records, and later indices must not overflow.
    return head.firstIndex > uint64_t(1) << 62 ? std::nullopt : std::optional(head);
}

BlockContent findRecords(Bytes block) {
    const auto head = BlockHead::read(block);
    const size_t toldOffset = head ? head->firstOffset : BlockHead::size;
    // A sound record before the told offset means that the head is wrong, so reading starts there.
    // If the told offset lies beyond the block, no record begins here and the loop is skipped.
    size_t offset = findRecord(block, BlockHead::size, toldOffset);
    BlockContent content{{}, head && offset == toldOffset};
    while (offset < block.size()) {
        const auto length = Record::lengthOf(block.subspan(offset));
        const size_t next =
            length ? offset + *length : findRecord(block, offset + recordAlignment, block.size());
        if (!length) {
            const auto isZero = [](uint8_t byte) { return byte == 0; };
            // Zeros up to the end are the unfilled rest of the last block, not damage.
            if (next == block.size() && std::ranges::all_of(block.subspan(offset), isZero)) break;
            content.isSound = false;
        }
        content.offsets.push_back(uint32_t(offset));
        offset = next;
    }
    return content;
}

BlockWriter::BlockWriter(Receiver receiver) : receiver(std::move(receiver)), bytes(blockSize) {
    begin({});
}

void BlockWriter::append(Bytes record) {
    begun.push_back(uint32_t(used));
    while (!record.empty()) {
        const size_t fitting = std::min(record.size(), blockSize - used);
        std::memcpy(bytes.data() + used, record.data(), fitting);
        used += fitting;
        record = record.subspan(fitting);
        if (used < blockSize) break;
        // The head of the next block skips the rest of this record. If 8 bytes of a 24-byte record
        // fit, 16 remain, so the next record begins at 16 + 16 = 32. `count` is still the index of
        // the split record, hence the + 1.
        const BlockHead next{uint32_t(BlockHead::size + record.size()), count + 1};
        receiver(bytes, next);
        begin(next);
    }
    ++count;
}

void BlockWriter::begin(const BlockHead& head) {
    // findRecords recognises the end of the records by these zeros.
    std::memset(bytes.data(), 0, bytes.size());
    std::ranges::copy(blockMagic, bytes.begin());
    boost::endian::store_little_u32(&bytes[firstOffsetAt], head.firstOffset);
    boost::endian::store_little_u64(&bytes[firstIndexAt], head.firstIndex);
    used = BlockHead::size;
    begun.clear();
}

} // namespace quor::qcap
