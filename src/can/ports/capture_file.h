#pragma once

#include <chrono>
#include <deque>
#include <mutex>

#include "can/ports/capture_blocks.h"
#include "framework/base/string.h"
#include "platform/file.h"

namespace quor::qcap {

/// Records that follow one another in a capture, as a copy of their own.
class Span {
  public:
    /// The index of its first record.
    uint64_t first() const { return firstIndex; }
    size_t size() const { return offsets.size(); }
    /// It lives no longer than the span.
    Record operator[](size_t position) const;

  private:
    friend class File;

    uint64_t firstIndex = 0;
    std::vector<uint8_t> bytes;
    std::vector<size_t> offsets;
};

struct FileOptions {
    enum class Mode {
        Write, ///< a new scratch file, which goes with the object unless `leave` was called
        Read,
    };

    Mode mode;
    String path;
    /// In bytes. With 0, it is a sixteenth of the free space, and 256 MiB at most.
    uint64_t maximumSize = 0;
};

/// A capture, whose records are found by their index. One that is written is a ring: at its maximum size,
/// each new block takes the place of the oldest. The disk has the records soon, so that a crash costs none
/// but the last moment's. Two blocks are in memory. Any thread may use it.
class File {
  public:
    /// Throws an Exception when the file can't be opened or is no capture. Waits up to a second for one that
    /// somebody else holds. One to be read is read through once.
    explicit File(const FileOptions& options);

    /// Takes records that stand back to back, up to the first that is cut. Throws an Exception when the file
    /// is only read, and when the disk takes no more: what was written stays then, and later records are
    /// dropped without a word until `reset`.
    void append(Bytes records);
    /// Empties a file that is written, and reads any other anew.
    void reset();

    /// Of all that were ever appended.
    uint64_t recordCount() const;
    /// The index of the oldest one that is still there.
    uint64_t firstRecord() const;
    /// Of a file that is read. What is sound in them is there, and counts on without a gap.
    uint64_t damagedBlockCount() const;
    /// Changes with each `reset`, after which the same indices are other records.
    uint64_t generation() const;

    /// Has the disk get the last records too, while no others come: within a moment, or at once.
    void flush(bool atOnce);
    /// Whether there are records since the last `noteSaved` and the last `reset`.
    bool hasUnsavedRecords() const;
    /// Somebody has saved all records before `end` of this generation. Of an earlier one, it tells nothing.
    void noteSaved(uint64_t ofGeneration, uint64_t end);
    /// Keeps a written file on the disk for the program's next start.
    void leave();

    /// The records from `first` to before `end`, or to the capture's end, and no more than fill 16 blocks. A
    /// lost one stands for each that is overwritten or damaged. Throws an InternalException when `first` lies
    /// behind either end, and an Exception when the file can't be read.
    Span read(uint64_t first, uint64_t end) const;

  private:
    /// Deletes a file, unless its path is cleared before.
    struct Scratch {
        ~Scratch();
        String path;
    };
    struct Block {
        uint64_t place; ///< in the file, counted in blocks
        uint64_t firstIndex;
    };
    struct BlockView {
        Bytes bytes;
        const std::vector<uint32_t>& offsets;
    };
    struct LoadedBlock {
        std::optional<uint64_t> place;
        std::vector<uint8_t> bytes;
        BlockContent content;
    };

    void beginWriting();
    void storeBlock(Bytes block, const BlockHead& next);
    void writeAt(uint64_t place, Bytes block);
    void writeBegunBlock();
    void writeWhenDue();
    /// After a crash, the user is only asked about a file that has its own name.
    void setSaved(bool isWhole);
    void loadIndex();
    void readAt(uint64_t place, std::span<uint8_t> buffer) const;
    LoadedBlock loadBlock(uint64_t place) const;
    BlockView view(size_t block) const;
    bool copyRecord(uint64_t index, std::vector<uint8_t>& target) const;

    const FileOptions options;
    mutable std::mutex lock;
    Scratch scratch;
    platform::File file;
    uint64_t maximumBlocks = 0;
    std::deque<Block> blocks;          // from the oldest to the newest
    std::optional<BlockWriter> writer; // has the newest
    size_t writtenOfBlock = 0;         // of the newest; the rest of it is zeros in the file
    std::chrono::steady_clock::time_point nextWrite;
    mutable LoadedBlock loaded;
    uint64_t count = 0;
    uint64_t savedCount = 0;
    bool isSaved = false; // all of it
    uint64_t damagedBlocks = 0;
    uint64_t resets = 0;
    bool hasWriteFailed = false;
};

} // namespace quor::qcap
