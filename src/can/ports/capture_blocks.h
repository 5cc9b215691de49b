#pragma once

#include <functional>

#include "can/ports/capture_record.h"

/// A capture file is made of blocks of one size. Behind its head each holds records back to back, and one
/// that doesn't fit goes on behind the head of the next block. The rest of the last block is zeros.
namespace quor::qcap {

constexpr size_t blockSize = 0x40000;

/// In the file it follows the letters "QCP2".
struct BlockHead {
    static constexpr size_t size = 16;

    // Of the first record that begins in the block or behind it.
    uint32_t firstOffset = size;
    uint64_t firstIndex = 0;

    /// Nothing for bytes that don't begin like a block.
    static std::optional<BlockHead> read(Bytes bytes);
};

/// What a block holds, whatever has become of it.
struct BlockContent {
    /// Where records begin. One place stands for all that is damaged between two sound records.
    std::vector<uint32_t> offsets;
    bool isSound = true;
};
BlockContent findRecords(Bytes block);

/// Packs records into blocks.
class BlockWriter {
  public:
    /// Gets each full block, and the head that the next will have. When it throws, the block stays as it is,
    /// its last record isn't counted, and nothing more may be appended.
    using Receiver = std::function<void(Bytes block, const BlockHead& next)>;

    explicit BlockWriter(Receiver receiver);

    void append(Bytes record);
    uint64_t recordCount() const { return count; }
    /// The one that is being filled, whole.
    Bytes block() const { return bytes; }
    size_t filledSize() const { return used; }
    /// As `findRecords` would find them.
    const std::vector<uint32_t>& offsets() const { return begun; }

  private:
    void begin(const BlockHead& head);

    Receiver receiver;
    std::vector<uint8_t> bytes;
    std::vector<uint32_t> begun;
    size_t used = 0;
    uint64_t count = 0;
};

} // namespace quor::qcap
