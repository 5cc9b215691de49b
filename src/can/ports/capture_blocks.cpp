#include "can/ports/capture_blocks.h"

#include <algorithm>
#include <cstring>

#include <boost/endian/conversion.hpp>

namespace quor::qcap {

namespace {

constexpr std::array<uint8_t, 4> blockMagic = {'Q', 'C', 'P', '2'};
constexpr size_t firstOffsetAt = 4, firstIndexAt = 8;

} // namespace

std::optional<BlockHead> BlockHead::read(Bytes bytes) {
    if (bytes.size() < size || !std::ranges::equal(bytes.first(blockMagic.size()), blockMagic))
        return std::nullopt;
    const BlockHead head{boost::endian::load_little_u32(&bytes[firstOffsetAt]),
                         boost::endian::load_little_u64(&bytes[firstIndexAt])};
    // No capture gets that far, and counting on from there must not overflow.
    if (head.firstOffset < size || head.firstIndex > uint64_t(1) << 62) return std::nullopt;
    return head;
}

std::vector<uint32_t> recordOffsets(Bytes block) {
    const auto head = BlockHead::read(block);
    if (!head) return {};
    std::vector<uint32_t> offsets;
    for (size_t offset = head->firstOffset; offset < block.size();) {
        const auto length = Record::lengthOf(block.subspan(offset));
        if (!length) break;
        offsets.push_back(uint32_t(offset));
        offset += *length;
    }
    return offsets;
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
        const BlockHead next{uint32_t(BlockHead::size + record.size()), count + 1};
        receiver(bytes, next);
        begin(next);
    }
    ++count;
}

void BlockWriter::begin(const BlockHead& head) {
    std::memset(bytes.data(), 0, bytes.size());
    std::ranges::copy(blockMagic, bytes.begin());
    boost::endian::store_little_u32(&bytes[firstOffsetAt], head.firstOffset);
    boost::endian::store_little_u64(&bytes[firstIndexAt], head.firstIndex);
    used = BlockHead::size;
    begun.clear();
}

} // namespace quor::qcap
