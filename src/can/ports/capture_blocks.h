#pragma once

#include <functional>

#include "can/ports/capture_record.h"

/// A capture file consists of blocks of the same size. Each block has a head, followed by records without
/// gaps. A record that doesn't fit into its block continues after the head of the next one. The rest of the
/// last block is zeros.
namespace quor::qcap {

constexpr size_t blockSize = 0x40000;

/// The head of a block. In the file, it begins with the letters "QCP2".
struct BlockHead {
    static constexpr size_t size = 16;

    // The offset of the first record that begins in the block, and that record's index. If an earlier record
    // fills the whole block, the offset lies beyond the block.
    uint32_t firstOffset = size;
    uint64_t firstIndex = 0;

    /// Reads the head at the start of a block; empty if the bytes are no valid head.
    static std::optional<BlockHead> read(Bytes bytes);
};

/// The records found in a block, which may be damaged.
struct BlockContent {
    /// The offsets at which records begin. All damage between two sound records counts as one record.
    std::vector<uint32_t> offsets;
    bool isSound = true;
};
BlockContent findRecords(Bytes block);

/// Packs records into blocks.
class BlockWriter {
  public:
    /// Receives each full block, and the head of the next one. If the receiver throws, no more records may be
    /// appended.
    using Receiver = std::function<void(Bytes block, const BlockHead& next)>;

    explicit BlockWriter(Receiver receiver);

    void append(Bytes record);
    uint64_t recordCount() const { return count; }
    /// Returns the whole block that is being filled.
    Bytes block() const { return bytes; }
    size_t filledSize() const { return used; }
    /// Returns where records begin in the block that is being filled.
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
